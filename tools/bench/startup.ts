/*
 * Starts and quits the whole application several times on one temporary data folder and reports
 * the median of each figure. The starts run one after another, and the folder is removed at the
 * end even if one of them fails.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { performance as mainPerformance } from 'node:perf_hooks'
import { atMost, type BenchRow, median } from './figures'
import { launchApp } from './measuring/launchApp'

const STARTS = 5

/** How long an engineer waits for the application, and how much of that is its main process at work. */
export async function bench(): Promise<BenchRow[]> {
  const dataDir = mkdtempSync(join(tmpdir(), 'corvane-startup-'))

  const start = async () => {
    // Wall-clock time, because the page's timeOrigin is on that clock too: the two processes share
    // no other zero point.
    const startedAt = Date.now()
    const app = await launchApp({ dataDir })
    const page = await app.window()
    await page.waitForFunction(() => performance.getEntriesByName('first-contentful-paint').length > 0)
    const drawnAt = await page.evaluate(
      () => performance.timeOrigin + (performance.getEntriesByName('first-contentful-paint')[0]?.startTime ?? 0),
    )
    // Milliseconds in which the event loop was not idle, read once the first paint is known. The
    // cast is needed as the browser's type of performance lacks this method.
    const busyMs = await app.main(
      () => (performance as unknown as typeof mainPerformance).eventLoopUtilization().active,
    )
    const quitAt = Date.now()
    await app.quit()
    return { drawnMs: drawnAt - startedAt, busyMs, quitMs: Date.now() - quitAt }
  }

  try {
    await start() // the first start of all also makes the user's data
    const runs: Awaited<ReturnType<typeof start>>[] = []
    while (runs.length < STARTS) runs.push(await start())
    const usual = (figure: keyof (typeof runs)[number]) => median(runs.map((run) => run[figure]))
    return [
      atMost('from start to the first page', usual('drawnMs'), 'ms', 2000),
      atMost('the main process at work meanwhile', usual('busyMs'), 'ms', 300),
      atMost('from quitting to the end', usual('quitMs'), 'ms', 2000),
    ]
  } finally {
    // Tries again if files are still held for a moment after quitting.
    rmSync(dataDir, { recursive: true, force: true, maxRetries: 5 })
  }
}
