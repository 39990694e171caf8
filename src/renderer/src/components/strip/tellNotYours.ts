import { notify } from '../../services/notices'
import { useSessionStore } from '../../state/sessionStore'

let toldUser: string | undefined

/** A control that doesn't move looks broken. Once is enough: whoever taps around must not be told at every strip. */
export function tellNotYours(label: string): void {
  const userId = useSessionStore.getState().user?.id
  if (userId === toldUser) return
  toldUser = userId
  notify('info', `${label} isn’t yours to set.`)
}
