// @ts-check
import { offered } from './offered.mjs'

/** Node.js's own HTTP client: it knows nothing of the system's proxy and certificates. */
class Net extends offered('net') {
  /** @param {string | { url: string, method?: string, headers?: Record<string, string> }} options */
  request(options) {
    return new ClientRequest(typeof options === 'string' ? { url: options } : options)
  }
}

class ClientRequest extends offered('net.request', ['response', 'error', 'abort', 'close', 'finish']) {
  #options
  #headers = new Headers()
  #abort = new AbortController()

  /** @param {{ url: string, method?: string, headers?: Record<string, string> }} options */
  constructor(options) {
    super()
    this.#options = options
    this.#headers = new Headers(options.headers)
  }

  /** @param {string} name @param {string} value */
  setHeader(name, value) {
    this.#headers.set(name, value)
  }

  end() {
    this.#run().finally(() => this.emit('close'))
  }

  abort() {
    if (this.#abort.signal.aborted) return
    this.#abort.abort()
    this.emit('abort')
  }

  async #run() {
    const { url, method = 'GET' } = this.#options
    /** @type {IncomingMessage | undefined} */
    let message
    try {
      const response = await fetch(url, { method, headers: this.#headers, signal: this.#abort.signal })
      message = new IncomingMessage(response)
      this.emit('response', message)
      for await (const part of response.body ?? []) message.emit('data', Buffer.from(part))
      message.emit('end')
    } catch (error) {
      if (this.#abort.signal.aborted) message?.emit('aborted')
      else (message ?? this).emit('error', error)
    }
  }
}

class IncomingMessage extends offered('net response', ['data', 'end', 'aborted', 'error']) {
  /** @param {Response} response */
  constructor(response) {
    super()
    this.statusCode = response.status
    this.statusMessage = response.statusText
    /** @type {Record<string, string | string[]>} */
    this.headers = Object.fromEntries(response.headers)
    const cookies = response.headers.getSetCookie()
    if (cookies.length > 0) this.headers['set-cookie'] = cookies
  }
}

export const net = new Net()
