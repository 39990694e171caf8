import { type ConfirmRequest, confirm } from '../../components/controls/confirm'
import { confirmStep, type StepDirection } from '../../components/scenes/confirmStep'
import { useSceneStore } from '../../state/sceneStore'
import { useSessionStore } from '../../state/sessionStore'

/** Asks before a scene is loaded from the mixer, unless the preferences do without the question. */
export const confirmRecall = async (request: ConfirmRequest): Promise<boolean> =>
  !isAsked() || confirm({ ...request, onDesk: true })

/** After a scene of this computer the console's show goes on somewhere else: that is always asked. */
export const confirmGo = async (direction: StepDirection): Promise<boolean> =>
  (!isAsked() && !useSceneStore.getState().library.localScene) || confirmStep(direction)

const isAsked = () => useSessionStore.getState().profile?.preferences.confirmSceneRecall ?? true
