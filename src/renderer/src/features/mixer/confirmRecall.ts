import { type ConfirmRequest, confirm } from '../../components/controls/confirm'
import { useSessionStore } from '../../state/sessionStore'

/** The preferences can do without the question before a scene is loaded from the mixer. */
export const asksBeforeRecall = (): boolean =>
  useSessionStore.getState().profile?.preferences.confirmSceneRecall ?? true

export const confirmRecall = async (request: ConfirmRequest): Promise<boolean> =>
  !asksBeforeRecall() || confirm(request)
