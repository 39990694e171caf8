import { setTimeout as sleep } from 'node:timers/promises'
import { readConsole } from '../commands/readConsole.mjs'
import { startOnFreePorts } from '../wing-emulator/startOnFreePorts'
import { atMost, type BenchRow } from './figures'
import { launchApp } from './measuring/launchApp'

const LIMIT_MB = 150
/** Meters run meanwhile, and the console's state has been saved. */
const HELD_MS = 10_000

/**
 * What the whole main process takes while a window shows a console that has been read in full: Node.js, the application,
 * and the stand-in for the desktop runtime, which lives in the same process. The simulated console runs outside it.
 */
export async function bench(): Promise<BenchRow[]> {
  const console = await startOnFreePorts()
  const app = await launchApp()
  const residentMb = () => app.main(() => process.memoryUsage.rss() / 1e6)
  try {
    const page = await app.window()
    const before = await residentMb()
    const target = { host: '127.0.0.1', port: console.port, nativePort: console.nativePort }
    await readConsole(page, target)
    await sleep(HELD_MS)
    const value = await residentMb()
    const name = `main process with a console read in full (${Math.round(before)} MB without one)`
    return [atMost(name, value, 'MB', LIMIT_MB)]
  } finally {
    await app.quit()
    await console.stop()
  }
}
