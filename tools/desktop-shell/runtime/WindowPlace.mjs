// @ts-check
import { browser } from './browser.mjs'
import { launch } from './launch.mjs'
import { screen } from './screen.mjs'

/**
 * @typedef {import('./browser.mjs').Bounds} Bounds
 * @typedef {'normal' | 'maximized' | 'fullscreen' | 'minimized'} WindowState
 * @typedef {{ state: WindowState, bounds: Bounds }} Place
 */

/**
 * Where a window is and in which state. A wish is only asked for here; what has become of it comes through `onChange`,
 * just as the user's own moves do.
 */
export class WindowPlace {
  /** @type {Place} */
  current
  /** The bounds to which the window returns. @type {Bounds} */
  normal
  /** The state that a full-screen or minimised window returns to. @type {WindowState} */
  #before = 'normal'
  #onChange
  /** @type {import('./WebContents.mjs').WebContents | undefined} */
  #contents
  /** @type {number | undefined} */
  #windowId
  /** @type {NodeJS.Timeout | undefined} */
  #watch
  /** The state that the window system has been asked for, and until when it may take to get there. */
  #asked = { state: /** @type {WindowState} */ ('normal'), until: 0 }

  /** @param {Bounds} bounds @param {(before: Place, now: Place) => void} onChange */
  constructor(bounds, onChange) {
    this.normal = bounds
    this.current = { state: 'normal', bounds }
    this.#onChange = onChange
  }

  /** The window's page is there. @param {import('./WebContents.mjs').WebContents} contents @param {string} targetId */
  async follow(contents, targetId) {
    this.#contents = contents
    if (!launch.hasDisplay) return this.#draw()
    await screen.learn(contents).catch((error) => console.error(`The displays are not known: ${error.message}`))
    const { windowId } = await browser.call('Browser.getWindowForTarget', { targetId })
    this.#windowId = windowId
    // At the first start the application had to guess how large the display is.
    await this.#place({
      ...this.current,
      bounds: fittedIn(displayOf(this.current.bounds).workArea, this.current.bounds),
    })
    // The browser doesn't tell of moves.
    this.#watch = setInterval(() => this.#look(), 400)
  }

  /** Back from full screen or from the dock, to where the window was before. */
  leave() {
    this.enter(this.#before)
  }

  /** @param {WindowState} state */
  enter(state) {
    this.#wish({ state, bounds: boundsIn(state, this.normal) })
  }

  /** @param {Bounds} bounds */
  moveTo(bounds) {
    this.#wish({ state: 'normal', bounds })
  }

  dispose() {
    clearInterval(this.#watch)
  }

  /** @param {Place} place */
  #wish(place) {
    if (launch.hasDisplay && this.#windowId !== undefined) this.#place(place).then(() => this.#look())
    else setImmediate(() => this.#changed(place))
  }

  /** @param {Place} place */
  async #place({ state, bounds }) {
    this.#asked = { state, until: performance.now() + 1000 }
    const { x, y, width, height } = belowTitleBar(bounds)
    const set = (/** @type {object} */ wish) =>
      browser.call('Browser.setWindowBounds', { windowId: this.#windowId, bounds: wish }).catch(() => {})
    // The browser changes between two special states only by way of the normal one, and takes bounds only there.
    await set({ windowState: 'normal' })
    if (state === 'normal') await set({ left: x, top: y, width, height })
    else await set({ windowState: state })
  }

  async #look() {
    const { bounds } = await browser.call('Browser.getWindowBounds', { windowId: this.#windowId }).catch(() => ({}))
    if (!bounds) return
    const { left: x, top: y, width, height, windowState } = bounds
    // On its way it is for a moment a normal window of the size of the screen.
    if (windowState !== this.#asked.state && performance.now() < this.#asked.until) return
    this.#changed({ state: windowState, bounds: { x, y, width, height } })
  }

  /** @param {Place} place */
  #changed(place) {
    const before = this.current
    if (before.state === place.state && sameBounds(before.bounds, place.bounds)) return
    this.current = place
    if (place.state === 'normal') this.normal = place.bounds
    if (place.state === 'normal' || place.state === 'maximized') this.#before = place.state
    if (!launch.hasDisplay) this.#draw()
    this.#onChange(before, place)
  }

  /** Without a display there is no frame around the page: the page has the size that the window would have. */
  #draw() {
    const { width, height } = this.current.bounds
    this.#contents
      ?.call('Emulation.setDeviceMetricsOverride', { width, height, deviceScaleFactor: 0, mobile: false })
      .catch(() => {})
  }
}

/** @param {WindowState} state @param {Bounds} normal */
function boundsIn(state, normal) {
  if (state === 'normal' || state === 'minimized') return normal
  const display = displayOf(normal)
  return state === 'maximized' ? display.workArea : display.bounds
}

/** @param {Bounds} window */
function displayOf({ x }) {
  const found = screen.getAllDisplays().find(({ bounds }) => x >= bounds.x && x < bounds.x + bounds.width)
  return found ?? screen.getPrimaryDisplay()
}

/** @param {Bounds} area @param {Bounds} window @returns {Bounds} */
function fittedIn(area, { x, y, width, height }) {
  const size = { width: Math.min(width, area.width), height: Math.min(height, area.height) }
  return {
    x: Math.max(area.x, Math.min(x, area.x + area.width - size.width)),
    y: Math.max(area.y, Math.min(y, area.y + area.height - size.height)),
    ...size,
  }
}

const TITLE_BAR = 28

/** On Linux the title bar lies above the bounds: at the top of a screen nobody could reach it. @param {Bounds} bounds */
function belowTitleBar(bounds) {
  if (process.platform !== 'linux') return bounds
  const { workArea } = displayOf(bounds)
  const y = Math.max(bounds.y, workArea.y + TITLE_BAR)
  return { ...bounds, y, height: Math.min(bounds.height, workArea.y + workArea.height - y) }
}

/** @param {Bounds} a @param {Bounds} b */
function sameBounds(a, b) {
  return a.x === b.x && a.y === b.y && a.width === b.width && a.height === b.height
}
