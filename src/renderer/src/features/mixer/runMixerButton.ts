/*
 * Hands a button's action to pressKey together with the functions that carry it out on the
 * console. Parameters go through consoleService and scenes through sceneService, the latter only
 * once the question before them is answered with yes.
 */
import { SlotTaps } from '../../../../shared/fx/tapTempo'
import type { StreamDeckAction } from '../../../../shared/schemas/streamDeck'
import { type KeyHands, pressKey } from '../../../../shared/streamdeck/keyKinds'
import { agreedReload, confirmGo } from '../../components/scenes/confirmRecall'
import { consoleService } from '../../services/consoleService'
import { sceneService } from '../../services/sceneService'
import { getParam } from '../../state/consoleStore'

/** What a press of a mixer button does. */
export const runMixerButton = (action: StreamDeckAction) => pressKey(action, hands)

/**
 * One for the whole module, as a tempo needs the taps before: made anew with each press, it would
 * know only one.
 */
const taps = new SlotTaps()

const hands: KeyHands = {
  toggle: async (key) => void (await consoleService.toggle(key)),
  write: async (key, value) => void (await consoleService.set(key, value)),
  async tap(slot) {
    const change = taps.tap(slot, performance.now(), { get: getParam })
    // A tap that yields no change writes nothing.
    if (change) await consoleService.set(change.key, change.value)
  },
  changeScene: (command) => (command === 'go' ? reloadScene() : stepScene(command)),
  // The button itself holds, since it knows when the hand lets go.
  hold: () => {},
  // The mixer has no pages of buttons.
  turnPage: () => {},
}

async function reloadScene(): Promise<void> {
  const scene = await agreedReload()
  // Index and name both come from the scene that agreedReload returned; without one nothing is
  // recalled.
  if (scene) await sceneService.console.recall(scene.index, true, scene.name)
}

async function stepScene(direction: 'next' | 'prev'): Promise<void> {
  if (await confirmGo(direction)) await sceneService.console.step(direction, true)
}
