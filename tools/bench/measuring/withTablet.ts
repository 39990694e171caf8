import { chromium, type Page } from 'playwright-core'
import { freePort } from '../../../src/main/remote/testing/tabletOffice'
import type { CorvaneApi } from '../../../src/shared/ipc/api'
import { readConsole } from '../../commands/readConsole.mjs'
import { findBrowser } from '../../desktop-shell/findBrowser.mjs'
import { startOnFreePorts } from '../../wing-emulator/startOnFreePorts'
import type { WingEmulator } from '../../wing-emulator/WingEmulator'
import { launchApp } from './launchApp'

declare const corvane: CorvaneApi

interface Venue {
  /** Nothing is open on it yet. */
  tablet: Page
  /** Opens the page for tablets, up to the mixer. */
  openMixer(): Promise<void>
  /** The computer's own window. */
  page: Page
  desk: WingEmulator
}

/** A tablet beside the whole application on a simulated console, for as long as something is measured. */
export async function withTablet<T>(measure: (venue: Venue) => Promise<T>): Promise<T> {
  const desk = await startOnFreePorts()
  const app = await launchApp({ answers: [{ response: 0 }] })
  const browser = await chromium.launch({ executablePath: findBrowser() ?? '', args: ['--no-sandbox'] })
  try {
    const page = await app.window()
    await readConsole(page, { host: '127.0.0.1', port: desk.port, nativePort: desk.nativePort })
    const port = await freePort()
    await page.evaluate((config) => corvane.remote.setConfig(config), { enabled: true, port })

    const tablet = await browser.newPage({ viewport: { width: 1024, height: 768 }, hasTouch: true })
    const openMixer = async () => {
      await tablet.goto(`http://127.0.0.1:${port}/`)
      await tablet.getByRole('button', { name: /^Pair with/ }).click()
      await tablet.getByRole('link', { name: 'Mixer' }).click()
      await tablet.getByRole('slider', { name: 'CH 1 fader' }).waitFor()
    }
    return await measure({ tablet, openMixer, page, desk })
  } finally {
    await browser.close()
    await app.kill()
    await desk.stop()
  }
}
