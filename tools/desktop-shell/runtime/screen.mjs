// @ts-check
import { app } from './app.mjs'
import { launch } from './launch.mjs'
import { offered } from './offered.mjs'

/** @typedef {import('./browser.mjs').Bounds} Bounds */
/** @typedef {{ id: number, bounds: Bounds, workArea: Bounds, scaleFactor: number }} Display */

class Screen extends offered('screen') {
  /** @type {Display[]} */
  #displays = sideBySide(launch.test?.displays ?? [{ width: 1512, height: 920 }])

  getPrimaryDisplay() {
    return /** @type {Display} */ (this.getAllDisplays()[0])
  }

  getAllDisplays() {
    if (!app.isReady()) throw new Error("The 'screen' module can't be used before the app 'ready' event")
    return this.#displays
  }

  /** @param {Display[]} displays */
  replace(displays) {
    this.#displays = displays
  }
}

export const screen = new Screen()

/** @param {{ width: number, height: number }[]} sizes @returns {Display[]} */
export function sideBySide(sizes) {
  let x = 0
  return sizes.map(({ width, height }, index) => {
    const bounds = { x, y: 0, width, height }
    x += width
    return { id: index + 1, bounds, workArea: bounds, scaleFactor: 1 }
  })
}
