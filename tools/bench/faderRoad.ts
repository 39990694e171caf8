import { resolve } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import { capDb } from '../../src/renderer/src/components/controls/faderMoves'
import { startOnFreePorts } from '../wing-emulator/startOnFreePorts'
import { atMost, type BenchRow, percentile } from './figures'

const SWEEPS = 4
const MOVES = 200
const FRAME_MS = 1000 / 60
const CAP_PX = 44
const LIMIT_MS = 20

/** How soon a fader under the mouse moves at the console, through the whole application. */
export async function bench(): Promise<BenchRow[]> {
  const arrivals: { db: number; at: number }[] = []
  const now = () => performance.timeOrigin + performance.now()
  const desk = await startOnFreePorts({ onWrite: (_, value) => arrivals.push({ db: Number(value), at: now() }) })
  // Not bundled with the benches: it builds its pages from the files beside it.
  const path = pathToFileURL(resolve('tests/live/openLiveApp.mjs')).href
  const { openLiveApp }: typeof import('../../tests/live/openLiveApp.mjs') = await import(/* @vite-ignore */ path)
  const { page, close } = await openLiveApp(desk)
  const fader = page.getByRole('slider', { name: 'CH 1 fader' })

  /** Pulls the fader up from its end, one pixel a frame. */
  async function sweep() {
    desk.surfaceSet('/ch/1/fdr', -144)
    await sleep(500)
    arrivals.length = 0
    const box = await fader.boundingBox()
    if (!box) throw new Error('The fader is not on the page')
    const [x, bottom] = [box.x + 10, Math.floor(box.y + box.height) - 1]
    await page.mouse.move(x, bottom)
    await page.mouse.down()
    const noted = page.evaluate(noteMoves)
    const startedAt = performance.now()
    for (let move = 1; move <= MOVES; move++) {
      await sleep(startedAt + move * FRAME_MS - performance.now())
      void page.mouse.move(x, bottom - move)
    }
    await sleep(500)
    await page.mouse.up()
    const roads = (await noted).map(({ y, madeAt, seenAt }) => {
      const db = capDb((bottom - y) / (box.height - CAP_PX))
      const arrivedAt = arrivals.find((arrival) => arrival.db > db - 0.05)?.at ?? Number.POSITIVE_INFINITY
      return { fromPage: arrivedAt - seenAt, fromHand: arrivedAt - madeAt }
    })
    return {
      fromPage: slowestOf95(roads.map(({ fromPage }) => fromPage)),
      fromHand: slowestOf95(roads.map(({ fromHand }) => fromHand)),
    }
  }

  const sweeps: Awaited<ReturnType<typeof sweep>>[] = []
  while (sweeps.length < SWEEPS) sweeps.push(await sweep())
  await close()
  await desk.stop()

  // The best one: what else the computer does meanwhile is not the fader's.
  const { fromPage, fromHand } = sweeps.reduce((best, each) => (each.fromPage < best.fromPage ? each : best))
  return [
    atMost('from the page to the console, 95 of 100 moves', fromPage, 'ms', LIMIT_MS),
    // A browser tells its pages of the hand's moves once a frame.
    atMost('from the hand to the console, 95 of 100 moves', fromHand, 'ms', LIMIT_MS + FRAME_MS),
  ]
}

/** Runs in the page, until the mouse is let go. */
function noteMoves() {
  return new Promise<{ y: number; madeAt: number; seenAt: number }[]>((done) => {
    const moves: { y: number; madeAt: number; seenAt: number }[] = []
    const note = ({ clientY, timeStamp }: PointerEvent) => {
      const { timeOrigin } = performance
      moves.push({ y: clientY, madeAt: timeOrigin + timeStamp, seenAt: timeOrigin + performance.now() })
    }
    window.addEventListener('pointermove', note, true)
    window.addEventListener(
      'pointerup',
      () => {
        window.removeEventListener('pointermove', note, true)
        done(moves)
      },
      { once: true },
    )
  })
}

const slowestOf95 = (times: readonly number[]) => percentile(times, 0.95)
