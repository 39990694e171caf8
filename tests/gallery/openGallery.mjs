// Opens the gallery of controls in a real browser, for pictures and for tests of what only a browser shows.
import { chromium } from 'playwright-core'
import { build } from 'vite'
import { findBrowser } from '../../tools/desktop-shell/findBrowser.mjs'

// Plain HTTP and no localhost, as on a tablet: functions of secure contexts are missing here too.
const ORIGIN = 'http://gallery.corvane'

export async function openGallery() {
  const files = await buildGallery()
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
      await page.route(`${ORIGIN}/**`, (route) => {
        const file = new URL(route.request().url()).pathname.slice(1)
        const body = files.get(file || 'index.html')
        return route.fulfill(body ? { body, contentType: contentType(file) } : { status: 404 })
      })
      await page.goto(`${ORIGIN}/?${new URLSearchParams(wanted)}`)
      await page.locator('article').first().waitFor()
      return page
    },
    close: () => browser.close(),
  }
}

async function buildGallery() {
  const result = await build({
    configFile: false,
    root: import.meta.dirname,
    logLevel: 'error',
    // Test runners ask for development builds, which start half as fast.
    define: { 'process.env.NODE_ENV': '"production"' },
    oxc: { jsx: { runtime: 'automatic', development: false } },
    build: {
      write: false,
      rollupOptions: { output: { codeSplitting: false } },
      chunkSizeWarningLimit: Number.POSITIVE_INFINITY,
    },
  })
  const { output } = /** @type {import('vite').Rollup.RollupOutput} */ (result)
  return new Map(output.map((file) => [file.fileName, Buffer.from(file.type === 'chunk' ? file.code : file.source)]))
}

/** @param {string} file */
const contentType = (file) => (file.endsWith('.js') ? 'text/javascript' : 'text/html')
