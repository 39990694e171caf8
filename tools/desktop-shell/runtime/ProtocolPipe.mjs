// @ts-check
import { AsyncResource } from 'node:async_hooks'

/**
 * The DevTools protocol over the browser's two pipes: JSON texts, each ended by a zero byte.
 *
 * @typedef {Record<string, any>} Params
 * @typedef {(method: string, params: Params) => void} EventListener
 */
export class ProtocolPipe {
  #writable
  #lastId = 0
  /** @type {Map<number, { resolve: (result: any) => void, reject: (error: Error) => void, method: string }>} */
  #calls = new Map()
  /** @type {Map<string, EventListener>} */
  #listeners = new Map()
  #closed = false

  /** @param {import('node:stream').Writable} writable @param {import('node:stream').Readable} readable */
  constructor(writable, readable) {
    this.#writable = writable
    writable.on('error', () => {}) // a browser that has gone is noticed by its exit
    readable.setEncoding('utf8')
    /** @type {string[]} */
    let parts = []
    readable.on('data', (/** @type {string} */ text) => {
      let from = 0
      for (let to = text.indexOf('\0'); to >= 0; to = text.indexOf('\0', from)) {
        parts.push(text.slice(from, to))
        this.#receive(parts.join(''))
        parts = []
        from = to + 1
      }
      if (from < text.length) parts.push(text.slice(from))
    })
  }

  /**
   * @param {string} method
   * @param {Params} [params]
   * @param {string} [sessionId]
   * @returns {Promise<any>}
   */
  call(method, params = {}, sessionId) {
    if (this.#closed) return Promise.reject(new Error(`${method}: the browser has been closed`))
    return new Promise((resolve, reject) => {
      const id = ++this.#lastId
      this.#calls.set(id, { resolve, reject, method })
      this.#writable.write(`${JSON.stringify({ id, method, params, sessionId })}\0`)
    })
  }

  /** Events of one session, or of the browser itself with ''. @param {string} sessionId @param {EventListener} listener */
  listen(sessionId, listener) {
    this.#listeners.set(sessionId, listener)
  }

  /** @param {string} sessionId */
  forget(sessionId) {
    this.#listeners.delete(sessionId)
  }

  close() {
    this.#closed = true
    for (const { reject, method } of this.#calls.values()) reject(new Error(`${method}: the browser has been closed`))
    this.#calls.clear()
  }

  /** @param {string} text */
  #receive(text) {
    const { id, result, error, method, params, sessionId } = JSON.parse(text)
    if (id === undefined) {
      const listener = this.#listeners.get(sessionId ?? '')
      if (listener) fromOutside(() => listener(method, params))
      return
    }
    const call = this.#calls.get(id)
    this.#calls.delete(id)
    if (error) call?.reject(new Error(`${call.method}: ${error.message}`))
    else call?.resolve(result)
  }
}

const outside = new AsyncResource('DesktopShell')

/**
 * Runs what the user or the system causes in the context of the application's start: an AsyncLocalStorage of the call
 * during which a window or port was made must not reach its later messages. An error of its listeners is the
 * application's own affair: whoever calls this goes on with what else has arrived.
 * @param {() => void} work
 */
export function fromOutside(work) {
  try {
    outside.runInAsyncScope(work)
  } catch (error) {
    queueMicrotask(() => {
      throw error
    })
  }
}
