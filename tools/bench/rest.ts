import { setTimeout as sleep } from 'node:timers/promises'
import type { CorvaneApi } from '../../src/shared/ipc/api'
import { readConsole } from '../commands/readConsole.mjs'
import { startOnFreePorts } from '../wing-emulator/startOnFreePorts'
import { atMost, type BenchRow, median } from './figures'
import { launchApp } from './measuring/launchApp'

declare const corvane: CorvaneApi

/** The console's state has been saved, what reading it has left in memory is cleared away, and its meters rest. */
const SETTLE_MS = 20_000
const MEASURED_S = 15
/** Meters go to rest 2 s after the last was in sight. */
const RESTED_MS = 3000

/** What the main process does while a console is connected and no meter is in sight, and how soon one is there. */
export async function bench(): Promise<BenchRow[]> {
  const console = await startOnFreePorts()
  const app = await launchApp()
  const used = () =>
    app.main(() => {
      const { user, system } = process.cpuUsage()
      return { cpuS: (user + system) / 1e6, wakeUps: process.resourceUsage().voluntaryContextSwitches }
    })
  try {
    const page = await app.window()
    await readConsole(page, { host: '127.0.0.1', port: console.port, nativePort: console.nativePort })
    await page.getByRole('link', { name: 'Scenes' }).click()
    await sleep(SETTLE_MS)
    const before = await used()
    await sleep(MEASURED_S * 1000)
    const after = await used()

    const waits: number[] = []
    for (let round = 0; round < 5; round++) waits.push(await page.evaluate(untilMeters, RESTED_MS))
    return [
      atMost('a core’s time with no meter in sight', (100 * (after.cpuS - before.cpuS)) / MEASURED_S, '%', 2),
      atMost('wake-ups', ((after.wakeUps - before.wakeUps) * 60) / MEASURED_S, 'a minute', 3000),
      atMost('from the first meter in sight to its first frame', median(waits), 'ms', 100),
    ]
  } finally {
    await app.quit()
    await console.stop()
  }
}

/** In the page: one that shows no meter says for a moment that it does. */
async function untilMeters(restedMs: number): Promise<number> {
  let arrived = () => {}
  const stop = corvane.meters.connect(({ type }) => type === 'frame' && arrived())
  corvane.meters.watch(false)
  await new Promise((rested) => setTimeout(rested, restedMs))
  const startedAt = performance.now()
  const frame = new Promise<void>((resolve) => {
    arrived = resolve
  })
  corvane.meters.watch(true)
  await frame
  stop()
  corvane.meters.watch(false)
  return performance.now() - startedAt
}
