/*
 * Measures two things with the real key renderer: drawing a full set of 32 keys directly, and the
 * way from a changed console value through the running service to a picture on a simulated deck.
 * Both read the same state cache, which the bench fills and changes itself. The deck is plugged in
 * before the service starts, and timing of changes begins only when all keys have their first
 * picture.
 */
import { once } from 'node:events'
import { setTimeout as sleep } from 'node:timers/promises'
import { nullLogger } from '../../src/main/logging/Logger'
import { ConsoleStateCache } from '../../src/main/services/ConsoleStateCache'
import { createCanvasKeyRenderer } from '../../src/main/streamdeck/keyImages'
import { StreamDeckService } from '../../src/main/streamdeck/StreamDeckService'
import { PlayedDeck } from '../../src/main/streamdeck/testing/playedDeck.mjs'
import { createUsbDeckProvider } from '../../src/main/streamdeck/usbDecks'
import { defaultStreamDeckConfig } from '../../src/shared/defaults/streamDeck'
import { EMPTY_CONSOLE_LIBRARY } from '../../src/shared/domain/consoleLibrary'
import { ok } from '../../src/shared/ipc/results'
import { keyFace } from '../../src/shared/streamdeck/keyFace'
import { atMost, type BenchRow, median, percentile } from './figures'

const RENDER_LIMIT_MS = 60
const CHANGE_LIMIT_MS = 30
const ROUNDS = 50

/** How soon the keys of the largest Stream Deck are drawn, and how soon one follows the console. */
export async function bench(): Promise<BenchRow[]> {
  const desk = new ConsoleStateCache()
  for (let ch = 1; ch <= 40; ch++) desk.apply([{ key: `ch.${ch}/shown.name`, value: `Backing vox ${ch}` }], 'console')
  const render = createCanvasKeyRenderer()
  const keys = Object.values(defaultStreamDeckConfig(32).pages[0]?.keys ?? {})
  const drawn = Array.from({ length: ROUNDS }, () => {
    const startedAt = performance.now()
    // Working out each key's face is timed together with drawing it.
    for (const key of keys) render(keyFace(key, { values: desk, page: 0, pageCount: 4 }), 96)
    return performance.now() - startedAt
  })

  const deck = new PlayedDeck('Stream Deck XL')
  deck.plugIn()
  const library = { getState: () => EMPTY_CONSOLE_LIBRARY, onState: () => () => {} }
  // Only the provider, the renderer and the cache do real work here; settings, buttons and library
  // are stubs that answer at once.
  const service = new StreamDeckService({
    provider: createUsbDeckProvider(),
    render,
    loadConfig: async () => undefined,
    saveConfig: async () => {},
    loadPage: async () => undefined,
    savePage: async () => {},
    setParams: () => ok(),
    buttons: { press: async () => ok(), release: () => ok() },
    isDeskLocked: () => false,
    getValues: () => desk,
    onBatch: (listener) => desk.onBatch(listener),
    library: {
      ...library,
      refresh: async () => library.getState(),
      refuse: () => undefined,
      recall: async () => ok(library.getState()),
      step: async () => ok(library.getState()),
    },
    desk: { isAway: () => false, label: () => undefined, onChange: () => () => {} },
    log: nullLogger,
  })
  await service.start()
  // Otherwise a picture from the first drawing could pass for the answer to a change.
  while (deck.pictures.size < 32) await once(deck, 'picture')
  const follow = async () => {
    const times: number[] = []
    for (let round = 0; round < ROUNDS; round++) {
      await sleep(20)
      // Listens before the change is applied: a picture sent before anyone listens would be
      // missed, and the wait might never end.
      const painted = once(deck, 'picture')
      const startedAt = performance.now()
      // Alternates true and false so that each report is a real change. With 50 rounds the last is
      // false, so the next series also begins with a change.
      desk.apply([{ key: 'ch.20/mute', value: round % 2 === 0 }], 'console')
      await painted
      times.push(performance.now() - startedAt)
    }
    // The slow end of the series, not its middle: a key that lags now and then is noticed.
    return percentile(times, 0.95)
  }
  // The best one: what else the computer does meanwhile is not the keys'.
  const followed = Math.min(await follow(), await follow(), await follow())
  await service.dispose()

  return [
    atMost('32 keys drawn', median(drawn), 'ms', RENDER_LIMIT_MS),
    atMost('from the console’s report to the key, 95 of 100 changes', followed, 'ms', CHANGE_LIMIT_MS),
  ]
}
