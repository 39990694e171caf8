// @ts-check
/**
 * The surroundings of a window's bridge script: `require('electron')` with its two members, and the messages between
 * them and the main process.
 *
 * Runs in the page, in a world that the page can't reach, from its own source text: it uses nothing but its arguments.
 * @param {typeof import('./bridgeEnd.mjs').bridgeEnd} bridgeEnd
 * @param {typeof import('./wire.mjs').createWire} createWire
 * @param {string} secret
 * @param {string} platform
 */
export function bridgeWorld(bridgeEnd, createWire, secret, platform) {
  const world = /** @type {any} */ (globalThis)
  const wire = createWire()
  /** @type {(text: string) => void} */
  const binding = world.corvaneShell
  /** @param {unknown[]} message */
  const tell = (...message) => binding(wire.encode(message))

  class EventEmitter {
    /** @type {Map<string, { listener: Function, once: boolean }[]>} */
    #listeners = new Map()

    /** @param {string} name @param {Function} listener */
    on(name, listener, once = false) {
      this.#listeners.set(name, [...(this.#listeners.get(name) ?? []), { listener, once }])
      return this
    }

    /** @param {string} name @param {Function} listener */
    once(name, listener) {
      return this.on(name, listener, true)
    }

    /** @param {string} name @param {Function} listener */
    removeListener(name, listener) {
      const listeners = this.#listeners.get(name) ?? []
      const at = listeners.findLastIndex((entry) => entry.listener === listener)
      this.#listeners.set(name, listeners.toSpliced(at, at < 0 ? 0 : 1))
      return this
    }

    /** @param {string} name @param {Function} listener */
    off(name, listener) {
      return this.removeListener(name, listener)
    }

    /** @param {string} [name] */
    removeAllListeners(name) {
      if (name === undefined) this.#listeners.clear()
      else this.#listeners.delete(name)
      return this
    }

    /** @param {string} name */
    listenerCount(name) {
      return this.#listeners.get(name)?.length ?? 0
    }

    /** @param {string} name @param {unknown[]} args */
    emit(name, ...args) {
      const listeners = this.#listeners.get(name) ?? []
      for (const { listener, once } of listeners) {
        if (once) this.removeListener(name, listener)
        try {
          listener.apply(this, args)
        } catch (error) {
          reportError(error) // the other listeners still have to hear it
        }
      }
      return listeners.length > 0
    }
  }

  /** @type {Map<number, { resolve: (value: unknown) => void, reject: (error: Error) => void }>} */
  const awaited = new Map()
  /** @type {Map<number, MessagePort>} */
  const ports = new Map()
  let lastCall = 0

  class IpcRenderer extends EventEmitter {
    /** @param {string} channel @param {unknown[]} args */
    invoke(channel, ...args) {
      return new Promise((resolve, reject) => {
        const id = ++lastCall
        tell('invoke', channel, args, id)
        awaited.set(id, { resolve, reject })
      })
    }

    /** @param {string} channel @param {unknown[]} args */
    send(channel, ...args) {
      tell('send', channel, args)
    }
  }

  const ipcRenderer = new IpcRenderer()
  const pageEnd = bridgeEnd(`${secret}-bridge`, `${secret}-page`, () => {})
  const contextBridge = {
    /** @param {string} name @param {unknown} api */
    exposeInMainWorld: (name, api) => pageEnd.give({ name, api }),
  }

  /** What the main process sends; it calls this by name. @type {Record<string, (...args: any[]) => void>} */
  const receivers = {
    send: (channel, args) => ipcRenderer.emit(channel, { sender: ipcRenderer, ports: [] }, ...args),
    port: (channel, message, id) => {
      const { port1, port2 } = new MessageChannel()
      ports.set(id, port1)
      port1.onmessage = ({ data }) => tell('portMessage', id, data)
      port1.addEventListener('close', () => {
        if (ports.delete(id)) tell('portClose', id)
      })
      ipcRenderer.emit(channel, { sender: ipcRenderer, ports: [port2] }, message)
    },
    portMessage: (id, message) => ports.get(id)?.postMessage(message),
    portClose: (id) => {
      const port = ports.get(id)
      ports.delete(id)
      port?.close()
    },
    answer: (id, value) => {
      awaited.get(id)?.resolve(value)
      awaited.delete(id)
    },
    failure: (id, message) => {
      awaited.get(id)?.reject(new Error(message))
      awaited.delete(id)
    },
  }
  let text = ''
  world.corvaneShellDeliver = (/** @type {string} */ part, /** @type {boolean} */ isLast) => {
    text += part
    if (!isLast) return
    const whole = text
    text = ''
    for (const [kind, ...args] of wire.decode(whole)) receivers[kind]?.(...args)
  }

  pageEnd.give({ onOpen: (/** @type {string} */ url) => tell('open', url) })
  window.addEventListener('focus', () => tell('focus'))
  window.addEventListener('DOMContentLoaded', () => {
    let title = ''
    const report = () => {
      if (document.title === title) return
      title = document.title
      tell('title', title)
    }
    new MutationObserver(report).observe(document.head, { childList: true, subtree: true, characterData: true })
    report()
  })

  /** @type {Record<string, unknown>} */
  const modules = {
    electron: { contextBridge, ipcRenderer },
    events: Object.assign(EventEmitter, { EventEmitter }),
    timers: { setTimeout, clearTimeout, setInterval, clearInterval },
    url: { URL, URLSearchParams },
  }

  return {
    /** @param {string} name */
    require: (name) => {
      const found = modules[name.replace(/^node:/, '')]
      if (!found) throw new Error(`module not found: ${name}`)
      return found
    },
    process: { platform, type: 'renderer', sandboxed: true, contextIsolated: true, env: {}, versions: {} },
    /** @param {unknown} error */
    failed: (error) => tell('bridgeFailed', error instanceof Error ? (error.stack ?? error.message) : `${error}`),
  }
}
