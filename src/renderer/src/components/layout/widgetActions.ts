import { useNavigate } from 'react-router'
import { isOn, type ParamValue } from '../../../../shared/domain/params'
import type { WidgetAction } from '../../../../shared/schemas/layout'
import { sameValue } from '../../../../shared/utils/sameValue'
import { consoleService } from '../../services/consoleService'
import { notify } from '../../services/notices'
import { sceneService } from '../../services/sceneService'
import { useConsoleStore } from '../../state/consoleStore'
import { storedScene, useSceneStore } from '../../state/sceneStore'
import { useSessionStore } from '../../state/sessionStore'
import { isRoute } from '../../utils/screens'
import { confirmRecall } from '../scenes/confirmRecall'
import { useLayoutRuntime } from './layoutRuntime'

/** Whether a button that does this is lit. */
export function useActionActive(action: WidgetAction): boolean {
  const showsValue = useConsoleStore(({ values }) => 'key' in action && matches(action, values[action.key]))
  const isRecalled = useSceneStore((scenes) => action.kind === 'recallScene' && isLastRecalled(scenes, action.sceneId))
  const { pageId } = useLayoutRuntime()
  return showsValue || isRecalled || (action.kind === 'navigatePage' && action.pageId === pageId)
}

type ParamAction = Extract<WidgetAction, { key: unknown }>

function matches(action: ParamAction, value: ParamValue | undefined): boolean {
  switch (action.kind) {
    case 'toggleParam':
      return isOn(value)
    case 'setParam':
      return sameValue(value, action.value)
    case 'momentaryParam':
      return sameValue(value, action.down) && !sameValue(value, action.up)
  }
}

/** Recalled here, or else by whoever set the whole console last: a tablet that has just signed in knows of the latter only. */
const isLastRecalled = (scenes: Scenes, sceneId: string): boolean =>
  sceneId === (scenes.lastRecalledId ?? scenes.library.localScene?.id) && !isGone(scenes, sceneId)

/** Deleted, or never here: a guest's layout comes without the scenes of his own computer. */
const isGone = ({ scenes, listed }: Scenes, sceneId: string): boolean =>
  sceneId === '' || (listed && !scenes.some(({ id }) => id === sceneId))

type Scenes = ReturnType<typeof useSceneStore.getState>

/** Such a button looks off, but can be pressed: it says why. */
export const useIsSceneGone = (action: WidgetAction): boolean =>
  useSceneStore((scenes) => action.kind === 'recallScene' && isGone(scenes, action.sceneId))

/** Whether the signed-in user may press a button that does this. */
export const useActionAllowed = (action: WidgetAction): boolean =>
  useSessionStore(({ can, canWrite }) => {
    if ('key' in action) return canWrite(action.key)
    if (action.kind === 'recallScene') return action.sceneId !== '' && can({ capability: 'scenes.recall' })
    return action.kind !== 'none'
  })

/** Does what a click on the button stands for. A momentary action has no click: it is held. */
export function useActionRunner(): (action: WidgetAction) => void {
  const { navigatePage } = useLayoutRuntime()
  const openRoute = useOpenRoute()
  return (action) => {
    switch (action.kind) {
      case 'toggleParam':
        return void consoleService.toggle(action.key)
      case 'setParam':
        return void consoleService.set(action.key, action.value)
      case 'recallScene':
        return void recallSceneWithConfirm(action.sceneId, action.confirm)
      case 'navigatePage':
        return navigatePage(action.pageId)
      case 'navigateRoute':
        return openRoute(action.route)
    }
  }
}

/** Layouts are imported from files: an address goes to the window's own router and never into a link. */
export function useOpenRoute(): (route: string) => void {
  const navigate = useNavigate()
  return (route) => {
    if (isRoute(route)) void navigate(route)
  }
}

/** False when there is no scene, the engineer declines or the recall fails. */
export async function recallSceneWithConfirm(sceneId: string, needsConfirm: boolean, label?: string): Promise<boolean> {
  if (sceneId === '') return false
  if (!storedScene(sceneId)) await sceneService.refresh()
  const scene = storedScene(sceneId)
  if (!scene) {
    notify('warning', 'The scene of this button has been deleted, or is on another computer.')
    return false
  }
  const message = `Recall "${label ?? scene.name}"? This will change the console state immediately.`
  const request = { title: 'Recall scene?', message, confirmLabel: 'Recall' }
  const agreed = await confirmRecall(request, scene, needsConfirm)
  return agreed && sceneService.recall(sceneId, true, undefined, agreed.comparedAt)
}
