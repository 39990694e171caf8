import { SlotTaps } from '../../../../shared/fx/tapTempo'
import type { StreamDeckAction } from '../../../../shared/schemas/streamDeck'
import { type KeyHands, pressKey } from '../../../../shared/streamdeck/keyKinds'
import { consoleService } from '../../services/consoleService'
import { notify } from '../../services/notices'
import { sceneService } from '../../services/sceneService'
import { getParam } from '../../state/consoleStore'
import { useSceneStore } from '../../state/sceneStore'
import { confirmGo, confirmRecall } from './confirmRecall'

/** What a press of a mixer button does. */
export const runMixerButton = (action: StreamDeckAction) => pressKey(action, hands)

const taps = new SlotTaps()

const hands: KeyHands = {
  valueOf: getParam,
  write: async (key, value) => void (await consoleService.set(key, value)),
  async tap(slot) {
    const change = taps.tap(slot, performance.now(), { get: getParam })
    if (change) await consoleService.set(change.key, change.value)
  },
  changeScene: (command) => (command === 'go' ? reloadScene() : stepScene(command)),
  // The button itself holds, since it knows when the hand lets go.
  hold: () => {},
  // The mixer has no pages of buttons.
  turnPage: () => {},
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
  if (await confirmGo(direction)) await sceneService.console.step(direction, true)
}
