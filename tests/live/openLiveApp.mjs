// Starts the whole application, with real controls of the console in place of its mixer page.
import { once } from 'node:events'
import { createServer } from 'node:http'
import { join, resolve } from 'node:path'
import { launchApp } from '../../tools/desktop-shell/driver.mjs'
import { buildPage } from '../buildPage.mjs'

const OWN_MIXER = {
  name: 'own-mixer',
  enforce: /** @type {const} */ ('pre'),
  /** @param {string} id */
  resolveId: (id) => (id.endsWith('/mixer/MixerPage') ? join(import.meta.dirname, 'MixerPage.tsx') : undefined),
}

/** @param {{ nativePort: number }} desk where its meters come from */
export async function openLiveApp({ nativePort }) {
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
  const env = { ELECTRON_RENDERER_URL: `http://127.0.0.1:${port}`, CORVANE_NATIVE_PORT: `${nativePort}` }
  const app = await launchApp({ env })
  return {
    app,
    page: await app.window(),
    async close() {
      await app.kill()
      server.close()
    },
  }
}
