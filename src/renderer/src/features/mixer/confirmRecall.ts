import { type ConfirmRequest, confirm } from '../../components/controls/confirm'
import { useSessionStore } from '../../state/sessionStore'

/** Asks before a scene is loaded from the mixer, unless the preferences do without the question. */
export async function confirmRecall(request: ConfirmRequest, ask = confirm): Promise<boolean> {
  const isAsked = useSessionStore.getState().profile?.preferences.confirmSceneRecall ?? true
  return !isAsked || ask(request)
}
