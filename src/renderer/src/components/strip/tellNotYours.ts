import type { PointerEvent } from 'react'
import type { ParamKey } from '../../../../shared/domain/params'
import { notify } from '../../services/notices'
import { signedInAs, useSessionStore } from '../../state/sessionStore'

let toldUser: string | undefined

/**
 * A control that doesn't move looks broken. For the element round a strip's controls: keys that are off let a press
 * through to it.
 */
export function tellNotYours(param: ParamKey, label: string) {
  return ({ target }: PointerEvent): void => {
    const session = useSessionStore.getState()
    const user = signedInAs(session)
    const isKey = target instanceof Element && target.closest('button:enabled')
    // Once is enough: whoever taps around must not be told at every strip.
    if (isKey || session.canWrite(param) || user === toldUser) return
    toldUser = user
    notify('info', `${label} isn’t yours to set.`)
  }
}
