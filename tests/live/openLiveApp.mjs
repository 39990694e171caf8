// Starts the whole application on a simulated console, with its mixer open.
import { readConsole } from '../../tools/commands/readConsole.mjs'
import { launchApp } from '../../tools/desktop-shell/driver.mjs'

/**
 * Gives the main window once the console has been read.
 * @param {{ port: number, nativePort: number }} desk
 */
export async function openLiveApp(desk) {
  const app = await launchApp({ env: { CORVANE_NATIVE_PORT: `${desk.nativePort}` } })
  const page = await app.window()
  page.setDefaultTimeout(60_000)
  await readConsole(page, { host: '127.0.0.1', port: desk.port })
  await page.getByRole('link', { name: 'Mixer' }).click()
  return { page, close: () => app.kill() }
}
