// Opens the gallery of controls in a real browser, for pictures and for tests of what only a browser shows.
import { pagesInBrowser } from '../pagesInBrowser.mjs'

export async function openGallery() {
  const { open, close } = await pagesInBrowser('gallery')
  return {
    /**
     * A page with the stories asked for.
     * @param {{ family?: string, story?: string, theme?: 'dark' | 'light' }} wanted
     * @param {import('playwright-core').BrowserContextOptions} [options]
     */
    async show(wanted, options) {
      const page = await open(`?${new URLSearchParams(wanted)}`, {
        viewport: { width: 1100, height: 800 },
        ...options,
      })
      await page.locator('article').first().waitFor()
      return page
    },
    close,
  }
}
