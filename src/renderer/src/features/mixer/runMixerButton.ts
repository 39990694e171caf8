import { isOn, type ParamKey } from '../../../../shared/domain/params'
import { TapTempo, tappedTime, tapTarget } from '../../../../shared/fx/tapTempo'
import type { StreamDeckAction } from '../../../../shared/schemas/streamDeck'
import { watchedKey } from '../../../../shared/streamdeck/keyFace'
import { confirmForShow } from '../../components/scenes/confirmForShow'
import { consoleService } from '../../services/consoleService'
import { notify } from '../../services/notices'
import { sceneService } from '../../services/sceneService'
import { getParam } from '../../state/consoleStore'
import { useSceneStore } from '../../state/sceneStore'
import { confirmRecall } from './confirmRecall'

/** What a press of a mixer button does. One that acts while it is held has no press of this kind. */
export async function runMixerButton(action: StreamDeckAction): Promise<void> {
  switch (action.kind) {
    case 'mute':
    case 'solo':
    case 'muteGroup':
    case 'toggle':
      return toggle(watchedKey(action))
    case 'set':
      return void (await consoleService.set(action.key, action.value))
    case 'tap':
      return tap(action.slot)
    case 'scene':
      return action.command === 'go' ? reloadScene() : stepScene(action.command)
  }
}

async function toggle(key: ParamKey | undefined): Promise<void> {
  if (key) await consoleService.set(key, !isOn(getParam(key)))
}

/** Two buttons for one slot count together. */
const tempos = new Map<number, TapTempo>()

async function tap(slot: number): Promise<void> {
  const target = tapTarget({ get: getParam }, slot)
  if (!target) return
  const tempo = tempos.get(slot) ?? new TapTempo()
  tempos.set(slot, tempo)
  const ms = tempo.tap(performance.now())
  if (ms !== undefined) await consoleService.set(target.key, tappedTime(ms, target))
}

async function reloadScene(): Promise<void> {
  const { scenes, activeIndex } = useSceneStore.getState().library
  const scene = scenes.find(({ index }) => index === activeIndex)
  if (!scene) return notify('info', 'No scene is loaded on the console, so there is nothing to load again.')
  const { index, name } = scene
  const message = `Load "${name}" (scene ${index}) on the console again now?`
  if (!(await confirmRecall({ title: 'Reload the current scene', message, confirmLabel: 'GO' }))) return
  await sceneService.console.recall(index, true, name)
}

async function stepScene(direction: 'next' | 'prev'): Promise<void> {
  const { scenes, activeIndex, listUncertain } = useSceneStore.getState().library
  const word = direction === 'next' ? 'next' : 'previous'
  const index = activeIndex + (direction === 'next' ? 1 : -1)
  const scene = listUncertain ? undefined : scenes.find((each) => each.index === index)
  const message = scene
    ? `Load "${scene.name}" (scene ${index}) on the console now?`
    : `Load the ${word} scene on the console now?`
  const question = { title: `Go to ${word} scene`, message, confirmLabel: `GO ${word}` }
  if (!(await confirmRecall(question, confirmForShow))) return
  await sceneService.console.step(direction, true)
}
