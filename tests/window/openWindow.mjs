// Opens the whole window in a real browser, with a fake computer behind it: for what the flows with a simulated console
// can't bring about, and for pictures of it.
import { chromium } from 'playwright-core'
import { build } from 'vite'
import { findBrowser } from '../../tools/desktop-shell/findBrowser.mjs'

const ORIGIN = 'http://window.corvane'

export async function windowOpener() {
  const files = await buildWindow()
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
      await page.route(`${ORIGIN}/**`, (route) => {
        const file = new URL(route.request().url()).pathname.slice(1)
        const body = files.get(file || 'index.html')
        return route.fulfill(body ? { body, contentType: contentType(file) } : { status: 404 })
      })
      await page.goto(`${ORIGIN}/#${address}`)
      await page.locator('#root > *').first().waitFor()
      return page
    },
    close: () => browser.close(),
  }
}

async function buildWindow() {
  const result = await build({
    configFile: false,
    root: import.meta.dirname,
    logLevel: 'error',
    define: { 'process.env.NODE_ENV': '"production"' },
    oxc: { jsx: { runtime: 'automatic', development: false } },
    build: { write: false, target: 'esnext', minify: true, chunkSizeWarningLimit: Number.POSITIVE_INFINITY },
  })
  const { output } = /** @type {import('vite').Rollup.RollupOutput} */ (result)
  return new Map(output.map((file) => [file.fileName, Buffer.from(file.type === 'chunk' ? file.code : file.source)]))
}

/** @param {string} file */
const contentType = (file) => (file.endsWith('.js') ? 'text/javascript' : 'text/html')
