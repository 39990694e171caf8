// @ts-check
import { readFileSync, statSync } from 'node:fs'
import { createRequire } from 'node:module'
import { basename, dirname, join, resolve } from 'node:path'

/**
 * How this start differs from a plain one; ../driver.mjs hands it over in CORVANE_SHELL_TEST and says what each does.
 * @typedef {object} TestSettings
 * @property {import('./answers.mjs').Answer[]} [answers]
 * @property {{ width: number, height: number }[]} [displays]
 * @property {boolean} [packaged]
 * @property {NodeJS.Platform} [platform]
 * @property {string} [appData]
 */

const [switches, rest] = splitArguments(process.argv.slice(2))
const application = findApplication(resolve(rest[0] ?? '.'))
/** @type {TestSettings | undefined} */
const test = process.env.CORVANE_SHELL_TEST ? JSON.parse(process.env.CORVANE_SHELL_TEST) : undefined
delete process.env.CORVANE_SHELL_TEST // the application's own child programs are not under test

/** What was started and how: `electron [switches] <application folder or main file> [switches and arguments]`. */
export const launch = {
  ...application,
  isCommonJs: application.main.endsWith('.cjs'),
  switches,
  test,
  platform: test?.platform ?? process.platform,
  /** Whether there is a screen that windows can appear on. */
  hasDisplay:
    !switches.some((text) => text.startsWith('--headless')) &&
    (process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY)),
}

/** Switches count wherever they stand. @param {string[]} args */
function splitArguments(args) {
  const isSwitch = (/** @type {string} */ text) => text.startsWith('-')
  return /** @type {const} */ ([args.filter(isSwitch), args.filter((text) => !isSwitch(text))])
}

/** @param {string} path */
function findApplication(path) {
  const found = statSync(path, { throwIfNoEntry: false })
  if (!found) return stop(`There is no application at ${path}.`)
  const dir = found.isDirectory() ? path : dirname(path)
  const info = readPackage(found.isDirectory() ? path : dir)
  const name = info.productName ?? info.name ?? basename(dir)
  const version = info.version ?? '0.0.0'
  if (found.isFile()) return { dir, name, version, main: path }
  try {
    return {
      dir,
      name,
      version,
      main: createRequire(join(dir, 'package.json')).resolve(resolve(dir, info.main ?? 'index.js')),
    }
  } catch {
    return stop(`${name} has not been built: ${resolve(dir, info.main ?? 'index.js')} is missing.`)
  }
}

/** @param {string} dir @returns {{ name?: string, productName?: string, version?: string, main?: string }} */
function readPackage(dir) {
  try {
    return JSON.parse(readFileSync(join(dir, 'package.json'), 'utf8'))
  } catch {
    return {}
  }
}

/** @param {string} message @returns {never} */
function stop(message) {
  console.error(message)
  process.exit(1)
}
