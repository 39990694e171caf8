// @ts-check
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { app } from './app.mjs'
import { browser } from './browser.mjs'
import { launch } from './launch.mjs'
import { offered } from './offered.mjs'

/** @typedef {import('./browser.mjs').Bounds} Bounds */
/** @typedef {{ id: number, bounds: Bounds, workArea: Bounds, scaleFactor: number }} Display */

class Screen extends offered('screen') {
  /** @type {Display[] | undefined} */
  #displays

  getPrimaryDisplay() {
    return /** @type {Display} */ (this.getAllDisplays()[0])
  }

  getAllDisplays() {
    if (!app.isReady()) throw new Error("The 'screen' module can't be used before the app 'ready' event")
    this.#displays ??= launch.hasDisplay ? readDisplays() : undefined
    this.#displays ??= sideBySide(launch.test?.displays ?? [{ width: 1512, height: 920 }])
    return this.#displays
  }

  /**
   * The browser tells of the real displays once it shows a window. Kept for the next start, which has to know them
   * before that.
   * @param {import('./WebContents.mjs').WebContents} contents
   */
  async learn(contents) {
    const { screenInfos } = await contents.call('Emulation.getScreenInfos')
    const displays = screenInfos.map((/** @type {any} */ info, /** @type {number} */ index) => ({
      id: index + 1,
      bounds: { x: info.left, y: info.top, width: info.width, height: info.height },
      workArea: { x: info.availLeft, y: info.availTop, width: info.availWidth, height: info.availHeight },
      scaleFactor: info.devicePixelRatio,
      isPrimary: info.isPrimary,
    }))
    this.#displays = displays.toSorted((/** @type {any} */ a, /** @type {any} */ b) => b.isPrimary - a.isPrimary)
    writeFileSync(displaysFile(), JSON.stringify(this.#displays))
  }

  /** @param {Display[]} displays */
  replace(displays) {
    this.#displays = displays
  }
}

export const screen = new Screen()

const displaysFile = () => join(browser.profileDir, 'displays.json')

/** @returns {Display[] | undefined} */
function readDisplays() {
  try {
    return JSON.parse(readFileSync(displaysFile(), 'utf8'))
  } catch {
    return undefined // the first start
  }
}

/** @param {{ width: number, height: number }[]} sizes @returns {Display[]} */
export function sideBySide(sizes) {
  let x = 0
  return sizes.map(({ width, height }, index) => {
    const bounds = { x, y: 0, width, height }
    x += width
    return { id: index + 1, bounds, workArea: bounds, scaleFactor: 1 }
  })
}
