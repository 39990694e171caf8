// Opens pages of the tests' own in a real browser.
import { chromium } from 'playwright-core'
import { findBrowser } from '../tools/desktop-shell/findBrowser.mjs'
import { buildPage } from './buildPage.mjs'

/**
 * @param {string} root the folder of the page
 * @param {string} origin
 */
export async function pagesInBrowser(root, origin) {
  const answer = await buildPage(root)
  const browser = await chromium.launch({ executablePath: findBrowser(), args: ['--no-sandbox', '--hide-scrollbars'] })
  return {
    browser,
    /**
     * An error on the page fails whoever opened it.
     * @param {string} address
     * @param {import('playwright-core').BrowserContextOptions} options
     */
    async open(address, options) {
      const page = await browser.newPage(options)
      page.on('pageerror', (error) => {
        throw error
      })
      await page.route(`${origin}/**`, (route) => route.fulfill(answer(route.request().url())))
      await page.goto(`${origin}/${address}`)
      return page
    },
  }
}
