/*
 * Measures one large layout in the live application: opening it, showing a scene, playing meters,
 * silence, and dragging widgets in the designer. Times to a picture come from a helper that is put
 * on the page's window, and costs for each frame from frameCost. The steps share one page and one
 * emulator and build on each other: the opening rounds leave the layout on screen for the scenes
 * and the meters, and the drag comes last because it leaves for the designer.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import type { CorvaneApi } from '../../src/shared/ipc/api'
import type { WingEmulator } from '../wing-emulator/WingEmulator'
import { atMost, type BenchRow, median, percentile } from './figures'
import { frameCost } from './measuring/frameCost'
import { fullLayout } from './measuring/fullLayout'
import { setUpProfile, withLiveApp } from './measuring/withLiveApp'

declare const corvane: CorvaneApi

declare global {
  interface Window {
    /** How long after a moment, in ms, the picture was painted in which something holds. */
    shown(holds: () => boolean, since: number): Promise<number>
  }
}

const CHANNELS = 40
const DRAGGED = 10
const ROUNDS = 15
const MEASURED_MS = 4000
const TWO_FRAMES_MS = 2000 / 60

/** A page of 200 widgets: running on a full console, and on the designer's canvas. */
export async function bench(): Promise<BenchRow[]> {
  return withLiveApp(async (page, desk) => {
    await setUpProfile(page, { layouts: [fullLayout(CHANNELS)] })

    // Has to run before the openings and scenes, which both call window.shown. It lasts because
    // the later steps change only the hash and don't reload the page.
    await page.evaluate(watchPictures)

    const openMs = await openings(page)
    const sceneMs = await scenes(page, desk)
    // Also lifts the mutes that the last scene round, an odd one, has left on.
    setLevels(desk, 0)
    const playing = await frameCost(page, () => sleep(MEASURED_MS))
    setLevels(desk, -144)
    // The peaks have to fall.
    await sleep(8000)
    const silent = await frameCost(page, () => sleep(MEASURED_MS))
    const dragging = await dragTen(page)

    return [
      atMost('from the click to the open page', openMs, 'ms', 150),
      atMost('a scene on screen', sceneMs, 'ms', TWO_FRAMES_MS),
      atMost('script a frame with 40 meters playing', playing.scriptMs, 'ms', 4),
      atMost('painted in silence', silent.fills, 'times', 0),
      atMost(`script a frame while ${DRAGGED} widgets are dragged`, dragging, 'ms', 4),
    ]
  })
}

/** Runs in the page. */
function watchPictures() {
  window.shown = (holds, since) =>
    new Promise((done) => {
      // Asks once a frame, so the answer is never earlier than the first frame in which the
      // condition holds.
      const look = () => {
        if (!holds()) return void requestAnimationFrame(look)
        // Its turn comes once this frame is painted.
        const { port1, port2 } = new MessageChannel()
        port1.onmessage = () => done(performance.now() - since)
        port2.postMessage('')
      }
      requestAnimationFrame(look)
    })
}

/** From the change of the address to the picture with the faders. */
async function openings(page: Page): Promise<number> {
  const rounds: number[] = []
  while (rounds.length < ROUNDS) {
    // Leaves the layout first, so that each round has to build it again. The wait keeps the work
    // of leaving out of the next figure.
    await page.click('a[href="#/connect"]')
    await sleep(300)
    rounds.push(
      await page.evaluate(() => {
        const startedAt = performance.now()
        location.hash = '/layouts/bench'
        return window.shown(() => document.querySelector('[aria-label="CH 40 fader"]') !== null, startedAt)
      }),
    )
  }
  // What else the computer does meanwhile is not the page's.
  return percentile(rounds, 0.25)
}

/** From the arrival of a scene's changes to the picture that shows them all. */
async function scenes(page: Page, desk: WingEmulator): Promise<number> {
  const rounds: number[] = []
  for (let round = 1; round <= ROUNDS; round++) {
    // Not awaited yet: the listener has to be in the page before the emulator changes anything.
    // The pause below gives it time for that.
    const seen = page.evaluate(
      ({ level, count }) =>
        new Promise<number>((done) => {
          // The clock starts with the first batch of at least 40 changes, not with the emulator's
          // writes.
          const stop = corvane.params.onChanges(({ changes }) => {
            // The console's clock ticks meanwhile.
            if (changes.length < count) return
            stop()
            const isShown = () => document.querySelectorAll(`main [aria-valuenow="${level}"]`).length >= count
            void window.shown(isShown, performance.now()).then(done)
          })
        }),
      { level: -round, count: CHANNELS },
    )
    await sleep(200)
    // Each round has a level of its own, -1 to -15, so faders still showing the last round can't
    // pass for this one. The mutes flip each time as well.
    setLevels(desk, -round, round % 2)
    rounds.push(await seen)
  }
  return median(rounds)
}

function setLevels(desk: WingEmulator, db: number, muted = 0): void {
  for (let channel = 1; channel <= CHANNELS; channel++) {
    desk.surfaceSet(`/ch/${channel}/fdr`, db)
    desk.surfaceSet(`/ch/${channel}/mute`, muted)
  }
}

async function dragTen(page: Page): Promise<number> {
  await page.evaluate(() => {
    location.hash = '/designer/bench'
  })
  const faders = page.getByRole('option', { name: /^Fader/ })
  await faders.first().waitFor()
  // The first click selects one fader, and those with Shift add the other nine.
  for (let at = 0; at < DRAGGED; at++) await faders.nth(at).click({ modifiers: at > 0 ? ['Shift'] : [] })
  const box = await faders.first().boundingBox()
  if (!box) throw new Error('no fader')
  const [x, y] = [box.x + box.width / 2, box.y + box.height / 2]
  await page.mouse.move(x, y)
  await page.mouse.down()
  const { scriptMs } = await frameCost(page, async () => {
    for (let step = 1; step <= 240; step++) {
      // A circle of 50 px around a point 60 px away on both axes. The pointer stays 10 to 110 px
      // from where it was pressed on each axis, in a little over four turns.
      await page.mouse.move(x + 60 + 50 * Math.sin(step / 9), y + 60 + 50 * Math.cos(step / 9))
    }
  })
  // Let go only after the measurement, so that the cost of dropping isn't in it.
  await page.mouse.up()
  return scriptMs
}
