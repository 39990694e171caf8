/*
 * Draws strokes over a 31-band EQ in the running application and takes two figures: script time
 * for each frame, and how many addresses were written at the emulator. The mouse is driven from
 * here at 60 moves a second, while the script time comes from the browser's own counters over a
 * CDP session. Both the application and the emulator are closed before the figures are worked out.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { readConsole } from '../commands/readConsole.mjs'
import { startOnFreePorts } from '../wing-emulator/startOnFreePorts'
import { atLeast, atMost, type BenchRow } from './figures'
import { launchApp } from './measuring/launchApp'

const SWEEPS = 4
const MOVES = 60
const FRAME_MS = 1000 / 60
const LIMIT_MS = 4
const BANDS = 31
/** The console has a graphic EQ there from the start. */
const SLOT = 9

/** One stroke across all bands of a graphic EQ, on the effects page of the whole application. */
export async function bench(): Promise<BenchRow[]> {
  // A set, so that many writes to one band count once.
  const reached = new Set<string>()
  const desk = await startOnFreePorts({ onWrite: (address) => reached.add(address) })
  const app = await launchApp()
  const page = await app.window()
  await readConsole(page, { host: '127.0.0.1', port: desk.port, nativePort: desk.nativePort })
  await page.evaluate((slot) => {
    location.hash = `#/fx?slot=${slot}`
  }, SLOT)
  const middleOf = async (band: string) => {
    const handle = page.getByRole('slider', { name: `${band} Hz band handle` })
    await handle.waitFor()
    const box = await handle.boundingBox()
    if (!box) throw new Error('The EQ is not on the page')
    return { x: box.x + box.width / 2, y: box.y + box.height / 2 }
  }
  const [start, end] = [await middleOf('20'), await middleOf('20k')]
  const cdp = await page.context().newCDPSession(page)
  await cdp.send('Performance.enable')
  const scriptMs = async () => {
    const { metrics } = await cdp.send('Performance.getMetrics')
    // The counter is a running total in seconds. If it is missing, NaN goes through to the row,
    // and no NaN is within a limit.
    return (metrics.find(({ name }) => name === 'ScriptDuration')?.value ?? Number.NaN) * 1000
  }

  async function sweep(upPx: number) {
    // Off the handles: a press on one of them moves that band only.
    const [from, to, y] = [start.x + 1, end.x, start.y - upPx]
    await page.mouse.move(from, y)
    await page.mouse.down()
    reached.clear()
    const before = await scriptMs()
    const startedAt = performance.now()
    const moves: Promise<void>[] = []
    // Each move is due at a time counted from the start, move 30 at 500 ms, so that late timers
    // don't add up. The moves aren't awaited here, because a slow page would then stretch the
    // stroke.
    for (let move = 1; move <= MOVES; move++) {
      await sleep(startedAt + move * FRAME_MS - performance.now())
      moves.push(page.mouse.move(from + ((to - from) * move) / MOVES, y))
    }
    await Promise.all(moves)
    // Leaves the page two frames to work off the last move before the counter is read.
    await sleep(2 * FRAME_MS)
    const spent = (await scriptMs()) - before
    await page.mouse.up()
    // Gives late writes up to 2 s, and goes on as soon as 31 addresses are in.
    for (let wait = 0; wait < 20 && reached.size < BANDS; wait++) await sleep(100)
    return { frameMs: spent / MOVES, bands: reached.size }
  }

  const sweeps: Awaited<ReturnType<typeof sweep>>[] = []
  // Strokes go 40 px above and below the start in turn, so none repeats the line that the one
  // before has drawn.
  for (let i = 0; i < SWEEPS; i++) sweeps.push(await sweep(i % 2 ? -40 : 40))
  await app.quit()
  await desk.stop()

  // The best one: what else the computer does meanwhile is not the page's.
  const frameMs = Math.min(...sweeps.map((each) => each.frameMs))
  // The worst sweep counts here, unlike above: one stroke that loses a band fails the row.
  const bands = Math.min(...sweeps.map((each) => each.bands))
  return [
    atMost('script a frame while all bands are drawn', frameMs, 'ms', LIMIT_MS),
    atLeast('bands at the console', bands, '', BANDS),
  ]
}
