/*
 * Moves a fader by mouse in the running app and at an emulated console, and checks the level that
 * either side then shows. Both tests share the console, the app and the page opened in beforeAll,
 * so each first brings the fader to a known level with followsDesk. A hand lasts from takeHold
 * until the mouse button goes up.
 */
import type { Locator, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { SMALL_CONSOLE, startOnFreePorts } from '../../tools/wing-emulator/startOnFreePorts'
import type { WingEmulator } from '../../tools/wing-emulator/WingEmulator'
import { openLiveApp } from '../live/openLiveApp.mjs'

const LEVEL = '/ch/1/fdr'
const soon = { timeout: 10_000 }

let desk: WingEmulator
let live: Awaited<ReturnType<typeof openLiveApp>>
let page: Page
let fader: Locator

beforeAll(async () => {
  desk = await startOnFreePorts({ topology: SMALL_CONSOLE })
  live = await openLiveApp(desk)
  page = live.page
  fader = page.getByRole('slider', { name: 'ch.1 fader' })
})
afterAll(async () => {
  await live?.close()
  await desk?.stop()
})

const shownDb = async () => Number(await fader.getAttribute('aria-valuenow'))
const deskDb = () => Number(Number(desk.getValue(LEVEL)).toFixed(1))

/** Somebody moves the fader at the desk for as long as it takes. */
const followsDesk = (db: number) =>
  expect
    .poll(() => {
      // Sent again at each try, so a change that comes before the app listens does not fail the
      // test.
      desk.surfaceSet(LEVEL, db)
      return shownDb()
    }, soon)
    .toBe(db)

async function takeHold() {
  const box = await fader.boundingBox()
  if (!box) throw new Error('The fader is not on the page')
  const [x, y] = [box.x + 10, box.y + box.height / 2]
  await page.mouse.move(x, y)
  await page.mouse.down()
  // Counted from where the button went down and not from the last place, so pull(0) brings -9.9
  // back to -20.
  return { pull: (upPx: number) => page.mouse.move(x, y - upPx, { steps: 5 }) }
}

test('a fader and the desk follow each other, but the desk never fights the hand', async () => {
  await followsDesk(-20)

  const hand = await takeHold()
  await hand.pull(30)
  await expect.poll(deskDb, soon).toBe(-9.9)
  expect(await shownDb()).toBe(-9.9)

  desk.surfaceSet(LEVEL, -50)
  desk.surfaceSet('/ch/2/fdr', -5)
  // What was said first has arrived by then.
  await page.locator('[aria-label="ch.2 fader"][aria-valuenow="-5"]').waitFor()
  expect(await shownDb()).toBe(-9.9)
  await hand.pull(0)
  await expect.poll(deskDb, soon).toBe(-20)

  // Said while the button is still down, so it must show on release.
  desk.surfaceSet(LEVEL, -35)
  await page.mouse.up()
  await expect.poll(shownDb, soon).toBe(-35)
})

test('a fader moved while the link is down shows the desk’s level once it is back', async () => {
  await followsDesk(-30)
  desk.setPaused(true)
  await page.getByText(/Changes are disabled until the connection is restored/).waitFor()
  const hand = await takeHold()
  await hand.pull(60)
  await page.mouse.up()
  expect(await shownDb()).toBeGreaterThan(-30)

  desk.setPaused(false)
  // Nothing of the pull may be sent late: both sides end at -30.
  await expect.poll(shownDb, soon).toBe(-30)
  expect(deskDb()).toBe(-30)
})
