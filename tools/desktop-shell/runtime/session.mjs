// @ts-check
import { browser } from './browser.mjs'
import { offered } from './offered.mjs'

/**
 * @typedef {{ url: string, method: string, statusCode: number, resourceType: string, responseHeaders: { name: string, value: string }[] }} DocumentResponse
 * @typedef {(details: any, callback: (response: { responseHeaders?: Record<string, string | string[]> }) => void) => void} HeadersListener
 */

/** The headers of documents can be changed; other responses come as they are. */
class WebRequest extends offered('webRequest') {
  /** @type {HeadersListener | null} */
  #listener = null

  get isListening() {
    return this.#listener !== null
  }

  /** @param {[HeadersListener | null] | [object, HeadersListener | null]} args */
  onHeadersReceived(...args) {
    this.#listener = /** @type {HeadersListener | null} */ (args.at(-1) ?? null)
  }

  /** @param {DocumentResponse} response */
  async headersFor(response) {
    const listener = this.#listener
    if (!listener) return response.responseHeaders
    /** @type {Record<string, string[]>} */
    const responseHeaders = {}
    for (const { name, value } of response.responseHeaders)
      responseHeaders[name] = [...(responseHeaders[name] ?? []), value]
    const answer = await new Promise((/** @type {(value: any) => void} */ resolve) => {
      listener({ ...response, responseHeaders }, resolve)
    })
    return Object.entries(answer.responseHeaders ?? responseHeaders).flatMap(([name, values]) =>
      [values].flat().map((value) => ({ name, value: `${value}` })),
    )
  }
}

// What a page can ask for: Electron's name for it, and the browser's.
const PERMISSIONS = {
  'clipboard-read': ['clipboardReadWrite'],
  'clipboard-sanitized-write': ['clipboardSanitizedWrite'],
  geolocation: ['geolocation'],
  'idle-detection': ['idleDetection'],
  media: ['audioCapture', 'videoCapture'],
  midi: ['midi'],
  midiSysex: ['midiSysex'],
  notifications: ['notifications'],
  'screen-wake-lock': ['wakeLockScreen'],
  'storage-access': ['storageAccess'],
  'window-management': ['windowManagement'],
}

class Session extends offered('session.defaultSession', ['will-download']) {
  webRequest = new WebRequest()
  /** @type {((contents: any, permission: string, callback: (granted: boolean) => void, details: object) => void) | null} */
  #onRequest = null
  /** @type {((contents: any, permission: string, origin: string, details: object) => boolean) | null} */
  #onCheck = null

  /** @param {typeof this.#onRequest} handler */
  setPermissionRequestHandler(handler) {
    this.#onRequest = handler
    this.applyPermissions()
  }

  /** @param {typeof this.#onCheck} handler */
  setPermissionCheckHandler(handler) {
    this.#onCheck = handler
    this.applyPermissions()
  }

  /** The browser decides on its own, so it is told beforehand what the application would answer. */
  applyPermissions() {
    if (!browser.isRunning) return
    const granted = Object.entries(PERMISSIONS).filter(([permission]) => this.#grants(permission))
    browser
      .call('Browser.grantPermissions', { permissions: granted.flatMap(([, names]) => names) })
      .catch((error) => console.error(`${error.message}`))
  }

  /** @param {string} permission */
  #grants(permission) {
    if (this.#onCheck && !this.#onCheck(null, permission, '', {})) return false
    let granted = !this.#onRequest
    this.#onRequest?.(
      null,
      permission,
      (answer) => {
        granted = answer
      },
      {},
    )
    return granted
  }
}

export const session = { defaultSession: new Session() }
