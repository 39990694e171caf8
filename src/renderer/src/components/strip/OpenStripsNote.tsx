import Alert from '@mui/material/Alert'
import type { ReactNode } from 'react'
import type { StripId } from '../../../../shared/domain/entities'
import { isStripHeard } from '../../../../shared/domain/outlets'
import { P, type ParamValues, paramKey } from '../../../../shared/domain/params'
import { useConsoleStore } from '../../state/consoleStore'
import { numberedName } from '../../state/identitySelectors'
import { someNames } from '../../utils/someNames'
import { fedBy } from '../routing/patching'

interface OpenStripsNoteProps {
  strips: readonly StripId[]
  /** It happens at their inputs, which other strips may play too. */
  atInputs?: boolean
  /** What the audience would hear. */
  children: ReactNode
}

/** Names those strips that are open, also to a wedge alone: whatever happens to them is heard. */
export function OpenStripsNote({ strips, atInputs = false, children }: OpenStripsNoteProps) {
  const open = useConsoleStore(({ values }) => {
    const open = (atInputs ? playingInputsOf(strips, values) : strips).filter((strip) => isStripHeard(values, strip))
    return someNames(open.map((strip) => numberedName(values, strip)))
  })
  if (!open) return null
  return (
    <Alert severity="warning" sx={{ my: 1 }}>
      Open now: {open}. {children}
    </Alert>
  )
}

function playingInputsOf(strips: readonly StripId[], values: Readonly<ParamValues>): readonly StripId[] {
  const groupOf = (strip: StripId) => `${values[paramKey(strip, P.inputSourceGroup)]}`
  const inputsIn = (group: string) =>
    strips
      .filter((strip) => groupOf(strip) === group)
      .map((strip) => Number(values[paramKey(strip, P.inputSourceIndex)]))
  const groups = [...new Set(strips.map(groupOf))]
  // One may play an input of each, by its alt source.
  return [...new Set(groups.flatMap((group) => fedBy(values, group, inputsIn(group))))]
}
