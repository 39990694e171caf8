// Opens pages of the tests' own in a real browser: the folders gallery and window, each under a name of its own.
import { once } from 'node:events'
import { createServer } from 'node:http'
import { join } from 'node:path'
import { chromium } from 'playwright-core'
import { findBrowser } from '../tools/desktop-shell/findBrowser.mjs'

/** Where a run of many tests has started the browser that they share. */
const SHARED = 'CORVANE_TEST_BROWSER'

/** A browser that finds these pages, and a server that builds each when it is first asked for. */
export async function startPages() {
  const { buildPage } = await import('./buildPage.mjs') // takes long to load, and most tests find the pages built
  /** @type {Map<string, ReturnType<typeof buildPage>>} */
  const built = new Map()
  const server = createServer(async ({ headers, url = '/' }, response) => {
    const [name = ''] = headers.host?.split('.') ?? []
    const page = built.get(name) ?? buildPage(join(import.meta.dirname, name))
    built.set(name, page)
    try {
      const { status, body, contentType } = (await page)(url)
      response.writeHead(status, contentType && { 'Content-Type': contentType }).end(body)
    } catch (error) {
      response.writeHead(500).end(`${error}`)
    }
  })
  await once(server.listen(0, '127.0.0.1'), 'listening')
  const { port } = /** @type {import('node:net').AddressInfo} */ (server.address())

  const rules = `--host-resolver-rules=MAP *.corvane 127.0.0.1:${port}`
  const browser = await chromium.launchServer({
    executablePath: findBrowser() ?? '',
    args: ['--no-sandbox', '--hide-scrollbars', rules],
  })
  return {
    address: browser.wsEndpoint(),
    async close() {
      await browser.close()
      server.close()
    },
  }
}

/** Before all tests of a run, and after them. */
export async function setup() {
  const pages = await startPages()
  process.env[SHARED] = pages.address
  return () => pages.close()
}

/** @param {'gallery' | 'window'} name */
export async function pagesInBrowser(name) {
  const shared = process.env[SHARED]
  const own = shared ? undefined : await startPages()
  const browser = await chromium.connect(shared ?? own?.address ?? '')
  return {
    browser,
    /**
     * An error on the page fails whoever opened it.
     * @param {string} address
     * @param {import('playwright-core').BrowserContextOptions} options
     */
    async open(address, options) {
      const page = await browser.newPage(options)
      page.setDefaultTimeout(60_000) // on a busy computer the first page takes half a minute
      page.on('pageerror', (error) => {
        throw error
      })
      // Plain HTTP and no localhost, as on a tablet: functions of secure contexts are missing here too.
      await page.goto(`http://${name}.corvane/${address}`)
      return page
    },
    async close() {
      await browser.close()
      await own?.close()
    },
  }
}
