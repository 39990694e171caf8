import type { ServerMessage } from '../../../shared/ipc/tabletProtocol'

/** A request that fails is made again after each of these: a network that drops one doesn't cost the link. */
const RETRIES_MS = [500, 2000]
/** A connection that died in a gap of the Wi-Fi says nothing for ever, and the page would show the console of that time. */
const SILENT_MS = 5000

interface MessageLaneDeps {
  take(message: ServerMessage): void
  /** A message is lost, and with it what the page knows of the console. */
  onLost(): void
  /** Fetches all that waits at once: one after another, the console's state and its descriptors take twice as long. */
  fetchesAhead?: boolean
  /** Ends with the link. */
  signal: AbortSignal
}

/** Hands on what the computer says in the order in which it was said, though some of it has to be fetched first. */
export class MessageLane {
  readonly #deps: MessageLaneDeps
  readonly #waiting: ServerMessage[] = []
  readonly #ahead = new WeakMap<ServerMessage, Promise<ServerMessage | undefined>>()
  #isBusy = false

  constructor(deps: MessageLaneDeps) {
    this.#deps = deps
  }

  put(message: ServerMessage): void {
    if (this.#deps.fetchesAhead && message.t === 'fetch') this.#ahead.set(message, this.#fetch(message.path))
    this.#waiting.push(message)
    if (!this.#isBusy) void this.#work()
  }

  async #work(): Promise<void> {
    const { take, onLost, signal } = this.#deps
    this.#isBusy = true
    for (let next = this.#waiting.shift(); next; next = this.#waiting.shift()) {
      const message = next.t === 'fetch' ? await (this.#ahead.get(next) ?? this.#fetch(next.path)) : next
      if (signal.aborted) return
      if (!message) return onLost()
      take(message)
      // An answer takes a few steps to whoever asked. What comes next must find it there, as if it had just arrived.
      if (message.t === 'res' && this.#waiting.length > 0) await pause(0)
    }
    this.#isBusy = false
  }

  async #fetch(path: string): Promise<ServerMessage | undefined> {
    const { signal } = this.#deps
    const attempt = () => read(path, signal)
    let message = await attempt().catch(() => undefined)
    for (const ms of RETRIES_MS) {
      if (message || signal.aborted) break
      await pause(ms)
      message = await attempt().catch(() => undefined)
    }
    return message
  }
}

/** However long it takes, as long as it goes on arriving. */
async function read(path: string, signal: AbortSignal): Promise<ServerMessage | undefined> {
  const attempt = new AbortController()
  const giveUp = () => attempt.abort()
  signal.addEventListener('abort', giveUp)
  let timeout = setTimeout(giveUp, SILENT_MS)
  const goOn = () => {
    clearTimeout(timeout)
    timeout = setTimeout(giveUp, SILENT_MS)
  }
  try {
    const response = await fetch(path, { signal: attempt.signal })
    const reader = response.ok ? response.body?.getReader() : undefined
    if (!reader) return undefined
    const decoder = new TextDecoder()
    let text = ''
    for (let part = await reader.read(); !part.done; part = await reader.read()) {
      goOn()
      text += decoder.decode(part.value, { stream: true })
    }
    return JSON.parse(text) as ServerMessage
  } finally {
    clearTimeout(timeout)
    signal.removeEventListener('abort', giveUp)
  }
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))
