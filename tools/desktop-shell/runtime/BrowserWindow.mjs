// @ts-check
import { resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { app } from './app.mjs'
import { browser } from './browser.mjs'
import { launch } from './launch.mjs'
import { offered, ShellEvent } from './offered.mjs'
import { screen } from './screen.mjs'
import { WebContents } from './WebContents.mjs'
import { WindowPlace } from './WindowPlace.mjs'

const EVENTS = [
  'ready-to-show',
  'show',
  'focus',
  'blur',
  'maximize',
  'unmaximize',
  'minimize',
  'restore',
  'enter-full-screen',
  'leave-full-screen',
  'move',
  'resize',
  'close',
  'closed',
  'session-end',
]

// A browser cannot do otherwise, so an application that asks for it would be another one here.
const FIXED_PREFERENCES = { contextIsolation: true, sandbox: true, nodeIntegration: false, webSecurity: true }

/** @type {BrowserWindow | null} */
let focused = null

/**
 * The window object exists at once, while its page opens in the background: work that needs the
 * page waits for `#page` or for the readiness of `webContents`, and the rest is kept in fields.
 * Nearly every public method goes through `#living()`, so it throws once the window has gone.
 * Every way of closing ends in `#gone()`.
 */
export class BrowserWindow extends offered('BrowserWindow', EVENTS) {
  static getAllWindows() {
    return app.windows
  }

  static getFocusedWindow() {
    return focused
  }

  /** @param {WebContents} contents */
  static fromWebContents(contents) {
    return app.windows.find((window) => window.webContents === contents) ?? null
  }

  webContents
  #place
  #title
  #visible = false
  #painted = false
  #destroyed = false
  /** The answer to the wish to close it, while that is open. @type {Promise<boolean> | undefined} */
  #closing
  /** @type {Promise<import('./browser.mjs').PageSession>} */
  #page

  /** @param {import('electron').BrowserWindowConstructorOptions} [options] */
  constructor(options = {}) {
    super()
    if (!app.isReady()) throw new Error('Cannot create BrowserWindow before app is ready')
    const preferences = options.webPreferences ?? {}
    // An option left out counts as its fixed value, so only a contradiction throws: no
    // `nodeIntegration` passes, `nodeIntegration: true` doesn't.
    for (const [name, value] of Object.entries(FIXED_PREFERENCES)) {
      const wanted = preferences[/** @type {keyof typeof FIXED_PREFERENCES} */ (name)] ?? value
      if (wanted !== value) throw new Error(`not offered by the desktop shell: webPreferences.${name} = ${wanted}`)
    }
    this.#title = options.title ?? launch.name
    this.#place = new WindowPlace(placeFor(options), (before, now) => this.#moved(before, now))
    this.webContents = new WebContents(preferences.preload)
    this.webContents.hooks = {
      closes: () => this.emit('close', new ShellEvent()),
      title: (title) => {
        // An empty title keeps the one before.
        this.#title = title || this.#title
      },
      focus: () => this.#focused(),
      painted: () => {
        // The first paint and a timer one second after loading both lead here, the timer perhaps
        // after the window has closed. Only the first report may become 'ready-to-show'.
        if (this.#painted || this.#destroyed) return
        this.#painted = true
        this.emit('ready-to-show')
      },
    }
    const background = options.backgroundColor ?? '#ffffff'
    this.#page = browser.openPage(this.#place.normal, () => this.#gone())
    this.#page.then(
      (page) => {
        // `attach` sends these preparations before it lets the page run, so the colour is set
        // before any content is drawn.
        this.webContents.attach(page, [['Emulation.setDefaultBackgroundColorOverride', { color: rgb(background) }]])
        return this.#place.follow(this.webContents, page.targetId)
      },
      (error) => {
        console.error(`A window could not be opened: ${error.message}`)
        this.#gone()
      },
    )
    app.windowMade(this)
    if (options.show !== false) this.show()
  }

  /** @param {string} path @param {{ hash?: string }} [options] */
  loadFile(path, { hash } = {}) {
    // `pathToFileURL` escapes a # in the path, so the hash has to be set on the finished URL.
    const url = pathToFileURL(resolve(launch.dir, path))
    if (hash) url.hash = hash
    return this.loadURL(url.href)
  }

  /** @param {string} url */
  loadURL(url) {
    return this.#living().webContents.loadURL(url)
  }

  show() {
    this.#living().#visible = true
    this.emit('show')
    this.focus()
  }

  isVisible() {
    return this.#living().#visible
  }

  isFocused() {
    return focused === this
  }

  /** The window is dragged or resized; for tests. @param {import('./browser.mjs').Bounds} bounds */
  userMoves(bounds) {
    this.#living().#place.moveTo(bounds)
  }

  focus() {
    this.#living()
    // The call waits until the page is ready, and may fail because the page has gone by then.
    // Without a display only the record of the focused window changes.
    if (launch.hasDisplay) this.webContents.call('Page.bringToFront').catch(() => {})
    this.#focused()
  }

  restore() {
    if (this.isMinimized()) this.#place.leave()
  }

  isMinimized() {
    return this.#living().#place.current.state === 'minimized'
  }

  maximize() {
    this.#living().#place.enter('maximized')
  }

  isMaximized() {
    return this.#living().#place.current.state === 'maximized'
  }

  /** @param {boolean} on */
  setFullScreen(on) {
    // Without this, `setFullScreen(false)` on a maximized window would reach `leave()` too.
    // `isFullScreen()` also throws for a destroyed window, which covers the lines below.
    if (on === this.isFullScreen()) return
    if (on) this.#place.enter('fullscreen')
    else this.#place.leave()
  }

  isFullScreen() {
    return this.#living().#place.current.state === 'fullscreen'
  }

  getNormalBounds() {
    // A copy, so that a caller who changes it doesn't change the window's own bounds.
    return { ...this.#living().#place.normal }
  }

  getTitle() {
    return this.#living().#title
  }

  isDestroyed() {
    return this.#destroyed
  }

  close() {
    this.#living().askToClose()
  }

  destroy() {
    // Neither the application nor the page is asked first. The closing starts later, so
    // `isDestroyed()` is still false right after this call.
    this.#page.then((page) => page.close())
  }

  /** Closes the window unless the application or the page refuses. @returns {Promise<boolean>} whether it has closed */
  askToClose() {
    if (this.#destroyed) return Promise.resolve(true)
    // A second wish during the first gets the same answer, without another 'close' event.
    if (this.#closing) return this.#closing
    const event = new ShellEvent()
    this.emit('close', event)
    if (event.defaultPrevented) return Promise.resolve(false)
    // Set before anything is awaited. A refusal clears it, so that the next wish asks again; after
    // consent it stays, which tells `#gone()` that 'close' has been emitted.
    this.#closing = (async () => {
      const page = await this.#page
      const closes = await this.webContents.mayClose()
      if (!closes) this.#closing = undefined
      else await page.close().then(() => this.#gone())
      return closes
    })()
    return this.#closing
  }

  #living() {
    if (this.#destroyed) throw new TypeError('Object has been destroyed')
    return this
  }

  #focused() {
    if (focused === this || this.#destroyed) return
    const before = focused
    // Changed before the events, so that a 'blur' listener already finds the new window focused.
    focused = this
    before?.emit('blur')
    this.emit('focus')
  }

  /** @param {import('./WindowPlace.mjs').Place} before @param {import('./WindowPlace.mjs').Place} now */
  #moved(before, now) {
    const moved = before.bounds.x !== now.bounds.x || before.bounds.y !== now.bounds.y
    const resized = before.bounds.width !== now.bounds.width || before.bounds.height !== now.bounds.height
    if (resized) this.emit('resize')
    if (moved) this.emit('move')
    if (before.state === now.state) return
    // The old state is left before the new one is entered: from maximized to minimized gives
    // 'unmaximize', then 'minimize'.
    if (before.state === 'maximized') this.emit('unmaximize')
    if (before.state === 'minimized') this.emit('restore')
    if (before.state === 'fullscreen') this.emit('leave-full-screen')
    if (now.state === 'maximized') this.emit('maximize')
    if (now.state === 'minimized') this.emit('minimize')
    if (now.state === 'fullscreen') this.emit('enter-full-screen')
  }

  #gone() {
    // The browser's notice and the end of `askToClose` can both arrive here; only the first
    // counts.
    if (this.#destroyed) return
    if (!this.#closing) this.emit('close', new ShellEvent()) // by the user: the page has been asked already
    // Set after 'close', whose listeners can still use the window, and before 'closed', whose
    // listeners find it destroyed.
    this.#destroyed = true
    this.#place.dispose()
    if (focused === this) focused = null
    this.webContents.destroyed()
    this.emit('closed')
    app.windowClosed(this)
  }
}

/** @param {{ x?: number, y?: number, width?: number, height?: number }} options */
function placeFor({ x, y, width = 800, height = 600 }) {
  // Without a position the window is centred: 800 by 600 in a work area of 1920 by 1040 at 0, 0
  // gives x 560 and y 220. One larger than the area starts at its left or top edge.
  const area = screen.getPrimaryDisplay().workArea
  return {
    x: x ?? area.x + Math.max(0, Math.round((area.width - width) / 2)),
    y: y ?? area.y + Math.max(0, Math.round((area.height - height) / 2)),
    width,
    height,
  }
}

/** @param {string} color such as #0d1014 */
function rgb(color) {
  // Each pair of hex digits is one channel: #0d1014 gives 13, 16, 20. Text without any pair gives
  // white.
  const [r = 255, g = 255, b = 255] = (color.match(/[\da-f]{2}/gi) ?? []).map((part) => Number.parseInt(part, 16))
  return { r, g, b, a: 1 }
}
