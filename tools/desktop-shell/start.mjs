// Runs an application's main process on Node.js and shows its windows in the browser of this computer.
import { register } from 'node:module'
import { pathToFileURL } from 'node:url'
import { app } from './runtime/app.mjs'
import { launch } from './runtime/launch.mjs'
import './electron.mjs'

if (!launch.hasDisplay) console.error('No display here: the windows are open, but nobody can see them.')

const ours = new URL('./electron.mjs', import.meta.url).href
resolveElectronTo(ours)

const keepRunning = setInterval(() => {}, 2 ** 30) // also while no window is open
process.on('exit', () => clearInterval(keepRunning))
for (const signal of /** @type {const} */ (['SIGINT', 'SIGTERM', 'SIGHUP'])) {
  process.once(signal, () => {
    process.once(signal, () => app.exit(130)) // somebody insists
    app.quit()
  })
}
process.argv = [process.argv[1] ?? '', ...process.argv.slice(2)]

await import(pathToFileURL(launch.main).href)
app.finishLaunching()

/** @param {string} url */
function resolveElectronTo(url) {
  const resolve = `(specifier, context, next) =>
    specifier === 'electron' ? { url: '${url}', format: 'module', shortCircuit: true } : next(specifier, context)`
  register(`data:text/javascript,${encodeURIComponent(`export const resolve = ${resolve}`)}`)
}
