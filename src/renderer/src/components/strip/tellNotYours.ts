import type { PointerEvent } from 'react'
import { isStripId, type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { type ParamKey, splitParamKey } from '../../../../shared/domain/params'
import { notify } from '../../services/notices'
import { useConsoleStore } from '../../state/consoleStore'
import { shownName } from '../../state/identitySelectors'
import { signedInAs, useSessionStore } from '../../state/sessionStore'
import { sendTarget } from '../pickers/paramLabels'

let told = { user: undefined as string | undefined, at: 0 }
/** Whoever taps around must not be told at every strip; who is asked for another one a little later must. */
const TOLD_MS = 10_000

/**
 * A control that doesn't move looks broken. For the element round a strip's controls: keys that are off let a press
 * through to it.
 */
export function tellNotYours(param: ParamKey, label: string) {
  return ({ target }: PointerEvent): void => {
    const session = useSessionStore.getState()
    const user = signedInAs(session)
    const isKey = target instanceof Element && target.closest('button:enabled')
    const at = performance.now()
    if (isKey || session.canWrite(param) || (user === told.user && at - told.at < TOLD_MS)) return
    told = { user, at }
    notify('info', `${sendName(param) ?? label} isn’t yours to set.`)
  }
}

/** The channel itself may well be his. */
function sendName(param: ParamKey): string | undefined {
  const { entity, path } = splitParamKey(param)
  const mix = sendTarget(path)
  if (!mix || !isStripId(entity)) return undefined
  const { values } = useConsoleStore.getState()
  const nameOf = (strip: StripId) => shownName(values, strip) || stripDefaultLabel(strip)
  return `${nameOf(entity)}’s send to ${nameOf(mix)}`
}
