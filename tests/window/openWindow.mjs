// Opens the whole window in a real browser, with a fake computer behind it: for what the flows with a simulated console
// can't bring about, and for pictures of it.
import { chromium } from 'playwright-core'
import { findBrowser } from '../../tools/desktop-shell/findBrowser.mjs'
import { buildPage } from '../buildPage.mjs'

const ORIGIN = 'http://window.corvane'

export async function windowOpener() {
  const answer = await buildPage(import.meta.dirname)
  const browser = await chromium.launch({ executablePath: findBrowser(), args: ['--no-sandbox', '--hide-scrollbars'] })
  return {
    /**
     * A window at an address such as "/mixer", in place of the one before. An error on it fails whoever opened it.
     * @param {string} address
     * @param {import('playwright-core').BrowserContextOptions} [options]
     */
    async open(address, options) {
      for (const context of browser.contexts()) await context.close()
      const page = await browser.newPage({ viewport: { width: 1024, height: 768 }, ...options })
      page.on('pageerror', (error) => {
        throw error
      })
      await page.route(`${ORIGIN}/**`, (route) => route.fulfill(answer(route.request().url())))
      await page.goto(`${ORIGIN}/#${address}`)
      await page.locator('#root > *').first().waitFor()
      return page
    },
    close: () => browser.close(),
  }
}
