// Starts the whole application on a simulated console, with controls that work in place of its mixer page.
import { once } from 'node:events'
import { createServer } from 'node:http'
import { join, resolve } from 'node:path'
import { readConsole } from '../../tools/commands/readConsole.mjs'
import { launchApp } from '../../tools/desktop-shell/driver.mjs'
import { buildPage } from '../buildPage.mjs'

const OWN_MIXER = {
  name: 'own-mixer',
  enforce: /** @type {const} */ ('pre'),
  /** @param {string} id */
  resolveId: (id) => (id.endsWith('/mixer/MixerPage') ? join(import.meta.dirname, 'MixerPage.tsx') : undefined),
}

/**
 * Gives the main window once the console has been read.
 * @param {{ port: number, nativePort: number }} desk
 */
export async function openLiveApp(desk) {
  const answer = await buildPage(resolve(import.meta.dirname, '../../src/renderer'), {
    plugins: [OWN_MIXER],
    // The same renderer, which also tells what it draws.
    resolve: { alias: { 'react-dom/client': 'react-dom/profiling' } },
  })
  const server = createServer(({ url = '' }, response) => {
    const { status, body, contentType = 'text/plain' } = answer(url)
    response.writeHead(status, { 'Content-Type': contentType }).end(body)
  })
  await once(server.listen(0, '127.0.0.1'), 'listening')
  const { port } = /** @type {import('node:net').AddressInfo} */ (server.address())
  // The application takes its pages from a development server where it is told of one.
  const env = { ELECTRON_RENDERER_URL: `http://127.0.0.1:${port}`, CORVANE_NATIVE_PORT: `${desk.nativePort}` }
  const app = await launchApp({ env })
  const page = await app.window()
  page.setDefaultTimeout(20_000)
  await readConsole(page, { host: '127.0.0.1', port: desk.port })
  await page.getByRole('link', { name: 'Mixer' }).click()
  return {
    page,
    async close() {
      await app.kill()
      server.close()
    },
  }
}
