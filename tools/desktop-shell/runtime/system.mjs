// @ts-check
import { launch } from './launch.mjs'
import { offered } from './offered.mjs'

class PowerMonitor extends offered('powerMonitor', ['resume', 'suspend']) {}

/** The computer's own sleep is not noticed here; tests say when it wakes. */
export const powerMonitor = new PowerMonitor()

class PowerSaveBlocker extends offered('powerSaveBlocker') {
  #last = 0
  /** Those that hold now; a browser has no way to keep the computer awake. @type {Set<number>} */
  #held = new Set()

  /** @param {string} _type */
  start(_type) {
    this.#held.add(++this.#last)
    return this.#last
  }

  /** @param {number} id */
  stop(id) {
    return this.#held.delete(id)
  }

  /** @param {number} id */
  isStarted(id) {
    return this.#held.has(id)
  }
}

export const powerSaveBlocker = new PowerSaveBlocker()

class SystemPreferences extends offered('systemPreferences') {}

class MacPreferences extends offered('systemPreferences') {
  microphone = 'granted'

  /** @param {string} _kind */
  getMediaAccessStatus(_kind) {
    return this.microphone
  }

  /** @param {string} _kind */
  async askForMediaAccess(_kind) {
    return this.microphone === 'granted'
  }
}

export const systemPreferences = launch.platform === 'darwin' ? new MacPreferences() : new SystemPreferences()
