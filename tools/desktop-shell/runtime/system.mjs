// @ts-check
import { launch } from './launch.mjs'
import { offered } from './offered.mjs'

class PowerMonitor extends offered('powerMonitor', ['resume', 'suspend']) {}

/** The computer's own sleep is not noticed here; tests say when it wakes. */
export const powerMonitor = new PowerMonitor()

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
