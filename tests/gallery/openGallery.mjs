// Opens the gallery of controls in a real browser, for pictures and for tests of what only a browser shows.
import { chromium } from 'playwright-core'
import { findBrowser } from '../../tools/desktop-shell/findBrowser.mjs'
import { buildPage } from '../buildPage.mjs'

// Plain HTTP and no localhost, as on a tablet: functions of secure contexts are missing here too.
const ORIGIN = 'http://gallery.corvane'

export async function openGallery() {
  const answer = await buildPage(import.meta.dirname)
  const browser = await chromium.launch({
    executablePath: findBrowser(),
    args: ['--no-sandbox', '--hide-scrollbars'],
  })
  return {
    /**
     * A page with the stories asked for. An error on it fails whoever opened it.
     * @param {{ family?: string, story?: string, theme?: 'dark' | 'light' }} wanted
     * @param {import('playwright-core').BrowserContextOptions} [options]
     */
    async show(wanted, options) {
      const page = await browser.newPage({ viewport: { width: 1100, height: 800 }, ...options })
      page.on('pageerror', (error) => {
        throw error
      })
      await page.route(`${ORIGIN}/**`, (route) => route.fulfill(answer(route.request().url())))
      await page.goto(`${ORIGIN}/?${new URLSearchParams(wanted)}`)
      await page.locator('article').first().waitFor()
      return page
    },
    close: () => browser.close(),
  }
}
