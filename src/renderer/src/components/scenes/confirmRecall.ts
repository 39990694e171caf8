import type { ConsoleLibraryScene } from '../../../../shared/domain/consoleLibrary'
import type { SceneSummary } from '../../../../shared/domain/scenes'
import { isReachable } from '../../services/consoleService'
import { notify } from '../../services/notices'
import { storedScene, useSceneStore } from '../../state/sceneStore'
import { useSessionStore } from '../../state/sessionStore'
import { type ConfirmRequest, confirm } from '../controls/confirm'
import { isAsShown } from '../controls/isAsShown'
import { confirmStep, isStillAt, type StepDirection } from './confirmStep'
import { elsewhereNote, recallQuestion } from './recallQuestion'

/**
 * Asks before a scene is loaded beside other work, unless the preferences, or the button, do without the question. A scene
 * of the other desk is always asked about: its mix would silence the wedges here. False without a yes.
 */
export async function confirmRecall(
  request: ConfirmRequest,
  scene?: SceneSummary,
  isWanted = isAsked(),
): Promise<false | { comparedAt: number | undefined }> {
  // The question would say which microphones it opens, on a console that isn't there.
  if (!isReachable()) return false
  const isNeeded = isWanted || (scene && elsewhereNote(scene))
  const question = isNeeded && scene ? await recallQuestion(request.message, scene) : undefined
  if (isNeeded && !(await confirm({ ...request, ...question, onDesk: true }))) return false
  return (!scene || isStillCalled(scene)) && { comparedAt: question?.comparedAt?.() }
}

/** A colleague may keep the song under another name and save a new one under its own, while the console is told its id. */
export const isStillCalled = ({ id, name }: SceneSummary): boolean => isAsShown(name, name, storedScene(id)?.name)

export const confirmGo = async (direction: StepDirection): Promise<boolean> => !isGoAsked() || confirmStep(direction)

/** The scene that the console is to load once more; nothing without one, or without a yes. */
export async function agreedReload(): Promise<ConsoleLibraryScene | undefined> {
  const { library } = useSceneStore.getState()
  const { scenes, activeIndex } = library
  const scene = scenes.find(({ index }) => index === activeIndex)
  if (!scene) {
    notify('info', 'No scene is loaded on the console, so there is nothing to load again.')
    return undefined
  }
  const message = `Load "${scene.name}" (scene ${scene.index}) on the console again now?`
  const agreed =
    !isGoAsked() || (await confirm({ title: 'Reload the current scene', message, confirmLabel: 'GO', onDesk: true }))
  return agreed && (await isStillAt(library)) ? scene : undefined
}

const isAsked = () => useSessionStore.getState().profile?.preferences.confirmSceneRecall ?? true

/** After a scene of this computer, or with the place in the show lost, the next one is another song: that is always asked. */
function isGoAsked(): boolean {
  const { localScene, placeLost } = useSceneStore.getState().library
  return isAsked() || localScene !== undefined || placeLost !== undefined
}
