import { resolve } from 'node:path'
import { pathToFileURL } from 'node:url'

type Driver = typeof import('../../desktop-shell/driver.mjs')

/** Opens the application. Its driver isn't bundled with the benches: it starts programs that lie beside it. */
export const launchApp: Driver['launchApp'] = async (options) => {
  const driver: Driver = await import(/* @vite-ignore */ pathToFileURL(resolve('tools/desktop-shell/driver.mjs')).href)
  return driver.launchApp(options)
}
