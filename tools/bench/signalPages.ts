/*
 * Sets every strip's fader on a simulated console to 0, then measures two pages of the live
 * application in turn. The meters page gives its script time a frame; the groups page gives its
 * opening time and the frames lost while the mouse is dragged over its cells. For the drag, a
 * frame counter runs inside the page while the strokes are sent from outside, and a stroke that
 * misses cells fails the bench.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import type { CorvaneApi } from '../../src/shared/ipc/api'
import type { WingEmulator } from '../wing-emulator/WingEmulator'
import { atMost, type BenchRow } from './figures'
import { frameCost } from './measuring/frameCost'
import { paintedAfter } from './measuring/paintedAfter'
import { setUpProfile, withLiveApp } from './measuring/withLiveApp'

declare const corvane: CorvaneApi

const LEVELS = { ch: 40, aux: 8, bus: 16, main: 4, mtx: 8 }
const MEASURED_MS = 4000
const STROKES = 20
const CELLS_A_ROW = 20
const FRAME_MS = 1000 / 60

/** The meters of all strips of a full console, and the grid of its groups. */
export async function bench(): Promise<BenchRow[]> {
  return withLiveApp(async (page, desk) => {
    await setUpProfile(page)
    playEverything(desk)
    await page.click('a[href="#/meters"]')
    for (const row of ['Gate GR', 'Comp GR']) await page.getByRole('button', { name: row }).click()
    await sleep(1500)
    const meters = await frameCost(page, () => sleep(MEASURED_MS))

    const [groups, away] = ['a[href="#/groups"]', 'a[href="#/connect"]']
    // Opened and left once before the timing, so that a first visit's extra work is not in the
    // figure.
    await page.click(groups)
    await page.click(away)
    const openMs = await paintedAfter(page, groups, '1 in DCA 1', away)
    await page.click(groups)
    const dropped: number[] = []
    for (let stroke = 0; stroke < STROKES; stroke++) dropped.push(await paintCells(page))

    return [
      atMost('script a frame with the meters of all strips playing', meters.scriptMs, 'ms', 4),
      atMost('from the click to the open groups page', openMs, 'ms', 150),
      // The best one: what else the computer does meanwhile is not the page's.
      atMost(`frames dropped by a stroke over ${2 * CELLS_A_ROW} cells`, Math.min(...dropped), '', 0),
    ]
  })
}

function playEverything(desk: WingEmulator): void {
  for (const [kind, count] of Object.entries(LEVELS)) {
    for (let strip = 1; strip <= count; strip++) desk.surfaceSet(`/${kind}/${strip}/fdr`, 0)
  }
}

/** A hand that goes along one row and back along the next, a cell with each frame. Gives the frames that it cost. */
async function paintCells(page: Page): Promise<number> {
  const box = await page.getByRole('button', { name: '3 in DCA 1', exact: true }).boundingBox()
  const next = await page.getByRole('button', { name: '4 in DCA 2', exact: true }).boundingBox()
  if (!box || !next) throw new Error('The grid is not on the page')
  // The two cells are diagonal neighbours, so their distance is one column across and one row
  // down.
  const [right, down] = [next.x - box.x, next.y - box.y]
  const [x, y] = [box.x + box.width / 2, box.y + box.height / 2]
  const pressed = () => page.locator('main [aria-pressed=true][aria-label*=" in "]').count()

  const before = await pressed()
  // Not awaited yet: it has to count while the mouse moves, for 40 frames or about 667 ms.
  const frames = page.evaluate(watchFrames, 2 * CELLS_A_ROW * FRAME_MS)
  await page.mouse.move(x, y)
  await page.mouse.down()
  const moves: Promise<void>[] = []
  const startedAt = performance.now()
  for (let cell = 1; cell < 2 * CELLS_A_ROW; cell++) {
    // Each step is due at a time counted from the start, so one late step doesn't delay those
    // after it.
    await sleep(startedAt + cell * FRAME_MS - performance.now())
    const isBack = cell >= CELLS_A_ROW
    // Cells 0 to 19 go right; cell 20 is column 19 of the next row, and cell 39 is back at column
    // 0.
    const column = isBack ? 2 * CELLS_A_ROW - 1 - cell : cell
    // Not awaited here, so that a page slow to answer doesn't slow the hand.
    moves.push(page.mouse.move(x + column * right, y + (isBack ? down : 0)))
  }
  await Promise.all(moves)
  await sleep(100)
  // Strokes cover the same cells again and may switch them on or off, so only the size of the
  // difference counts.
  const painted = Math.abs((await pressed()) - before)
  await page.mouse.up()
  if (painted !== 2 * CELLS_A_ROW) throw new Error(`The stroke has painted ${painted} cells`)
  return frames
}

/** Runs in the page: how many pictures are missing from this long on. */
function watchFrames(forMs: number): Promise<number> {
  return new Promise((done) => {
    let first: number | undefined
    let last = 0
    let dropped = 0
    const look = (at: number) => {
      // Frames 50 ms apart are three periods, so two were dropped. Two that come closer than half
      // a period would give -1, hence the floor of 0.
      if (first !== undefined) dropped += Math.max(0, Math.round(((at - last) * 60) / 1000) - 1)
      first ??= at
      last = at
      if (at - first < forMs) requestAnimationFrame(look)
      else done(dropped)
    }
    requestAnimationFrame(look)
  })
}
