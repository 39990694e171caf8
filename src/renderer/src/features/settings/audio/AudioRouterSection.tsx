/*
 * Shows the controls of the audio router where it is available, and a note where it isn't. The
 * state is read once and then follows `onState`; `RouterCard` gets it together with the right to
 * edit.
 */
import Alert from '@mui/material/Alert'
import { useEffect, useState } from 'react'
import type { AudioRouterState } from '../../../../../shared/domain/audioRouter'
import { api } from '../../../services/api'
import { useCan } from '../../../state/selectors'
import { RouterCard } from './RouterCard'

/** Sets up the audio router of this computer. What it shows is always the router's own state. */
export function AudioRouterSection() {
  const [state, setState] = useState<AudioRouterState>()
  const canEdit = useCan({ capability: 'routing.edit' })
  useEffect(() => {
    let isLeft = false
    // Listening starts before the state is asked for, so that no change falls in between.
    const stop = api().audioRouter.onState(setState)
    void api()
      .audioRouter.getState()
      .then((answer) => {
        // Once the section is left, a late answer neither sets state nor starts a refresh of the
        // devices.
        if (isLeft || !answer.ok) return
        setState(answer.value)
        if (answer.value.available) void api().audioRouter.refreshDevices()
      })
    return () => {
      isLeft = true
      stop()
    }
  }, [])

  if (!state) return null
  if (state.available) return <RouterCard state={state} canEdit={canEdit} />
  return (
    <Alert severity="info">
      The audio router runs on a Mac: it passes audio between two interfaces (e.g. a Scarlett and a MADI interface
      feeding the WING) without a DAW.
    </Alert>
  )
}

export default AudioRouterSection
