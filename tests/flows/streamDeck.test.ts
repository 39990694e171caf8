/*
 * Follows a mute both ways between an emulated desk and a played Stream Deck that lives in the
 * application's main process. A press on the deck must reach the desk, and a change at the desk
 * must repaint the key. The desk is connected and the layout stored before the deck is plugged in.
 * The last press is never released, so that quitting has something to let go.
 */
import { resolve } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { createCanvas, loadImage } from '@napi-rs/canvas'
import { expect, test } from 'vitest'
import type { PlayedDeck } from '../../src/main/streamdeck/testing/playedDeck.mjs'
import { UNSEEN_MS } from '../../src/shared/domain/switches'
import type { CorvaneApi } from '../../src/shared/ipc/api'
import type { StreamDeckConfig } from '../../src/shared/schemas/streamDeck'
import { readConsole } from '../../tools/commands/readConsole.mjs'
import { startApp, startDesk } from '../atDesk'
import { press } from '../hands'

declare const corvane: CorvaneApi
/** In the application's main process. */
declare let playedDeck: PlayedDeck

const LAYOUT: StreamDeckConfig = {
  enabled: true,
  brightness: 40,
  pages: [
    {
      name: 'Show',
      keys: {
        0: { action: { kind: 'mute', strip: 'ch.1' } },
        1: { action: { kind: 'momentary', key: 'ch.2/mute' }, label: 'TALK' },
      },
    },
  ],
}

test('a Stream Deck shows the console and changes it, and leaves no key held when the application quits', async () => {
  const desk = await startDesk()
  const { app, page } = await startApp()
  const status = () =>
    page.evaluate(async () => {
      const answer = await corvane.streamDeck.get()
      return answer.ok && answer.value.status
    })
  // Reads one pixel of the picture last sent to the key, near its left edge at half height. Red
  // 200 with green 30 counts as red, red 200 with green 120 doesn't. Without a picture the answer
  // is undefined, so polling for false also waits until the key has been painted.
  const red = async (key: number) => {
    const jpeg = await app.main((_, index) => playedDeck.pictures.get(index), key)
    if (!jpeg) return undefined
    const pen = createCanvas(72, 72).getContext('2d')
    pen.drawImage(await loadImage(jpeg), 0, 0)
    const [level = 0, green = 0] = pen.getImageData(5, 36, 1, 1).data
    return level > 150 && green < 80
  }
  expect(await status()).toEqual({ supported: true, connected: false, columns: 5, rows: 3, keyCount: 15, page: 0 })

  await readConsole(page, { host: '127.0.0.1', port: desk.port, nativePort: desk.nativePort })
  await page.evaluate((layout) => corvane.streamDeck.setConfig(layout), LAYOUT)
  await app.main((_, file) => {
    // The function runs in the main process and can't use this file's imports, so the module is
    // loaded there from its absolute path.
    const { PlayedDeck: Deck } = process.getBuiltinModule('module').createRequire(file)(file)
    // Made global before it is plugged in, because the next line and the later calls into the main
    // process find the deck by that name.
    Object.assign(globalThis, { playedDeck: new Deck() })
    playedDeck.plugIn()
  }, resolve('src/main/streamdeck/testing/playedDeck.mjs'))
  await expect.poll(status, { timeout: 15_000 }).toMatchObject({ connected: true, model: 'Stream Deck MK.2' })

  await expect.poll(() => red(0)).toBe(false)
  await app.main(() => playedDeck.press(0))
  await expect.poll(() => desk.getValue('/ch/1/mute')).toBe(1)
  await expect.poll(() => red(0)).toBe(true)
  // The key has to follow the desk as well, not just its own presses.
  desk.surfaceSet('/ch/1/mute', 0)
  await expect.poll(() => red(0)).toBe(false)

  await page.getByRole('link', { name: 'Settings' }).click()
  await page.getByRole('tab', { name: 'Stream Deck' }).click()
  await press(page, 'Add page')
  await page.getByRole('tab', { name: 'Page 2', selected: true }).waitFor()
  // Whoever plays the show finds the keys where they were.
  await page.getByRole('link', { name: 'Mixer' }).click()
  // The page just added was the selected one in the settings; leaving them must put the deck back
  // on page 0, or key 1 would not be TALK.
  await expect.poll(status).toMatchObject({ page: 0 })

  // Sooner it would be meant for the page before.
  await sleep(UNSEEN_MS)
  await app.main(() => playedDeck.press(1))
  await expect.poll(() => desk.getValue('/ch/2/mute')).toBe(1)
  await app.quit()
  // Nothing released the key: the mute goes from 1 to 0 because the application lets go of it
  // while quitting.
  await expect.poll(() => desk.getValue('/ch/2/mute')).toBe(0)
})
