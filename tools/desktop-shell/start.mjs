// @ts-check
// Runs an application's main process on Node.js and shows its windows in the browser of this computer. It is started
// as Electron's runtime is: `corvane-shell [switches] <application folder or main file>`. See README.md.
import inspector from 'node:inspector'
import Module from 'node:module'
import { pathToFileURL } from 'node:url'
import electron from './electron.mjs'
import { findBrowser } from './findBrowser.mjs'
import { startBrowserEarly } from './runtime/app.mjs'
import { browser } from './runtime/browser.mjs'
import { Downloads } from './runtime/downloads.mjs'
import { launch } from './runtime/launch.mjs'
import { resolve } from './runtime/resolveElectron.mjs'

const { app, dialog, session } = electron

if (!launch.hasDisplay && !launch.test) console.error(`${launch.name} runs without a display: nobody sees its windows.`)

const downloads = new Downloads()
browser.onEvent = (method, params) => downloads.receive(method, params)
browser.onStart = () => {
  downloads.follow()
  session.defaultSession.applyPermissions()
}

if (launch.test) {
  const { followDriver } = await import('./runtime/testControls.mjs')
  followDriver(electron)
  process.env.CORVANE_BROWSER ??= findBrowser() // it is looked for on the real platform
  Object.defineProperty(process, 'platform', { value: launch.platform })
}

const inspect = launch.switches.find((text) => /^--inspect(-brk)?(=|$)/.test(text))
if (inspect) {
  const [, port] = /=(?:.*:)?(\d+)$/.exec(inspect) ?? []
  inspector.open(port === undefined ? undefined : Number(port), undefined, inspect.startsWith('--inspect-brk'))
}

const keepRunning = setInterval(() => {}, 2 ** 30) // also while no window is open
process.once('exit', () => {
  clearInterval(keepRunning)
  browser.kill()
})
for (const signal of /** @type {const} */ (['SIGINT', 'SIGTERM', 'SIGHUP'])) {
  process.once(signal, () => {
    process.once(signal, () => app.exit(130)) // somebody insists
    app.quit()
  })
}

// An application that listens for its own errors handles them; otherwise they are shown and it goes on.
process.on('unhandledRejection', (error) => {
  if (process.listenerCount('unhandledRejection') === 1) console.error(error)
})
process.on('uncaughtException', (error) => {
  if (process.listenerCount('uncaughtException') === 1) showError(error)
})

startBrowserEarly()
Object.assign(process, { resourcesPath: launch.dir, argv: process.argv.slice(1) }) // without Node.js itself
try {
  await runMain()
} catch (error) {
  showError(error)
  app.exit(1)
}
app.finishLaunching()

/** Runs the application's own code, which gets this shell when it asks for `electron`. */
async function runMain() {
  const modules = /** @type {any} */ (Module)
  if (launch.isCommonJs) {
    const load = modules._load
    modules._load = (/** @type {string} */ name, /** @type {unknown[]} */ ...rest) =>
      name === 'electron' ? electron : load(name, ...rest)
    return Module.createRequire(import.meta.url)(launch.main)
  }
  // Node.js 20 has only the slower way: it starts a thread for it and waits.
  if ('registerHooks' in Module) modules.registerHooks({ resolve })
  else Module.register('./runtime/resolveElectron.mjs', import.meta.url)
  await import(pathToFileURL(launch.main).href)
}

/** @param {unknown} error */
function showError(error) {
  const text = error instanceof Error ? (error.stack ?? error.message) : `${error}`
  dialog.showErrorBox('A JavaScript error occurred in the main process', text)
}
