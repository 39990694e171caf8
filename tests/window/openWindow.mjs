// Opens the whole window in a real browser, with a fake computer behind it: for what the flows with a simulated console
// can't bring about, and for pictures of it.
import { pagesInBrowser } from '../pagesInBrowser.mjs'

export async function windowOpener() {
  const { browser, open, close } = await pagesInBrowser('window')
  return {
    /**
     * A window at an address such as "/mixer", in place of the one before.
     * @param {string} address
     * @param {import('playwright-core').BrowserContextOptions} [options]
     */
    async open(address, options) {
      for (const context of browser.contexts()) await context.close()
      const page = await open(`#${address}`, { viewport: { width: 1024, height: 768 }, ...options })
      await page.locator('#root > *').first().waitFor()
      return page
    },
    close,
  }
}
