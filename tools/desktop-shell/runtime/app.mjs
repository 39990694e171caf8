// @ts-check
import { accessSync, constants, lstatSync, mkdirSync, statSync } from 'node:fs'
import { homedir, tmpdir } from 'node:os'
import { isAbsolute, join, resolve } from 'node:path'
import { browser } from './browser.mjs'
import { launch } from './launch.mjs'
import { offered, ShellEvent } from './offered.mjs'
import { claimSingleInstance } from './singleInstance.mjs'

const EVENTS = [
  'will-finish-launching',
  'ready',
  'second-instance',
  'activate',
  'window-all-closed',
  'before-quit',
  'will-quit',
  'quit',
  'browser-window-created',
  'web-contents-created',
]

/** @typedef {import('./BrowserWindow.mjs').BrowserWindow} BrowserWindow */

/** A browser's icon in the Dock is its own: there is nothing to change. */
class Dock extends offered('app.dock') {
  hide() {}

  /** @param {unknown} _icon */
  setIcon(_icon) {}
}

class App extends offered('app', EVENTS) {
  name = launch.name
  runningUnderARM64Translation = false
  dock = launch.platform === 'darwin' ? new Dock() : undefined
  isPackaged = launch.test?.packaged ?? false
  /** All windows that are open, in the order in which they were made. @type {Set<BrowserWindow>} */
  #windows = new Set()
  /** @type {Record<string, string>} */
  #paths = defaultPaths(launch.name)
  #isReady = false
  #quitting = false
  /** All windows have closed for good; only the application's own clean-up can still hold the exit. */
  #isCleaningUp = false

  isReady() {
    return this.#isReady
  }

  whenReady() {
    return this.#isReady ? Promise.resolve() : new Promise((resolve) => this.once('ready', () => resolve(undefined)))
  }

  getName() {
    return this.name
  }

  getVersion() {
    return launch.version
  }

  getAppPath() {
    return launch.dir
  }

  /** @param {string} name @returns {string} */
  getPath(name) {
    const path = this.#paths[name] ?? (name === 'logs' && join(this.getPath('userData'), 'logs'))
    if (!path) throw new Error(`not offered by the desktop shell: app.getPath('${name}')`)
    if (name === 'userData' || name === 'logs') mkdirSync(path, { recursive: true })
    return path
  }

  /** @param {string} name @param {string} path */
  setPath(name, path) {
    if (!(name in this.#paths)) throw new Error(`not offered by the desktop shell: app.setPath('${name}')`)
    if (!isAbsolute(path)) throw new Error('Path must be absolute')
    if (!statSync(path, { throwIfNoEntry: false })?.isDirectory()) throw new Error(`Failed to set path: ${path}`)
    this.#paths[name] = path
  }

  /** @param {string} _policy */
  setActivationPolicy(_policy) {
    if (!this.dock) throw new Error('not offered by the desktop shell: app.setActivationPolicy outside macOS')
  }

  /** @param {object} [additionalData] */
  requestSingleInstanceLock(additionalData = {}) {
    const isEnding = () => this.#quitting || this.#isCleaningUp
    return claimSingleInstance(this.getPath('userData'), additionalData, isEnding, (argv, directory, data) => {
      this.whenReady().then(() => this.emit('second-instance', new ShellEvent(), argv, directory, data))
    })
  }

  /** Asks every window; one that refuses keeps the application running. */
  quit() {
    if (this.#quitting) return
    this.#quitting = true
    this.#quit().finally(() => {
      this.#quitting = false
    })
  }

  /** @param {number} [code] */
  exit(code = 0) {
    browser.kill()
    process.exit(code)
  }

  async #quit() {
    if (this.#refuses('before-quit')) return
    for (const window of [...this.#windows]) {
      if (!(await window.askToClose())) return
    }
    this.#isCleaningUp = true
    const browserClosed = browser.close() // while the application cleans up
    if (this.#refuses('will-quit')) return
    await browserClosed
    this.emit('quit', new ShellEvent(), 0)
    process.exit(0)
  }

  /** @param {string} name */
  #refuses(name) {
    const event = new ShellEvent()
    this.emit(name, event)
    return event.defaultPrevented
  }

  /** The application's own code has run: it may open windows now. */
  finishLaunching() {
    if (this.#quitting) return
    browser.warmUp(profileIn(this.getPath('userData')))
    this.emit('will-finish-launching')
    this.#isReady = true
    this.emit('ready', new ShellEvent(), {})
    if (launch.platform === 'darwin')
      setImmediate(() => this.emit('activate', new ShellEvent(), this.#windows.size > 0))
  }

  get windows() {
    return [...this.#windows]
  }

  /** @param {BrowserWindow} window */
  windowMade(window) {
    this.#windows.add(window)
    this.#isCleaningUp = false
    this.emit('web-contents-created', new ShellEvent(), window.webContents)
    this.emit('browser-window-created', new ShellEvent(), window)
  }

  /** @param {BrowserWindow} window */
  windowClosed(window) {
    this.#windows.delete(window)
    if (this.#windows.size > 0 || this.#quitting) return
    if (!this.emit('window-all-closed')) this.quit()
  }
}

export const app = new App()

/** Where the browser keeps what pages store: it has started before anybody could name another `sessionData`. @param {string} userData */
const profileIn = (userData) => join(userData, 'engine')

/**
 * Starts the browser before the application has said where its data lives: it does so by setting or not at all. Not
 * beside a running copy, whose browser would open the window.
 */
export function startBrowserEarly() {
  const { CORVANE_USER_DATA } = process.env
  let profile
  try {
    profile = profileIn(CORVANE_USER_DATA ? resolve(CORVANE_USER_DATA) : app.getPath('userData'))
    mkdirSync(profile, { recursive: true })
    accessSync(profile, constants.W_OK)
  } catch {
    return // the application tells what is wrong with that place, or chooses another
  }
  const inUse = ['SingletonLock', 'lockfile'].some((name) => lstatSync(join(profile, name), { throwIfNoEntry: false }))
  if (!inUse) browser.warmUp(profile)
}

/** @param {string} name */
function defaultPaths(name) {
  const home = homedir()
  const data = {
    darwin: join(home, 'Library/Application Support'),
    win32: process.env.APPDATA ?? join(home, 'AppData/Roaming'),
  }
  const appData =
    launch.test?.appData ??
    data[/** @type {'darwin' | 'win32'} */ (process.platform)] ??
    process.env.XDG_CONFIG_HOME ??
    join(home, '.config')
  const userData = join(appData, name)
  return { home, appData, userData, sessionData: userData, downloads: join(home, 'Downloads'), temp: tmpdir() }
}
