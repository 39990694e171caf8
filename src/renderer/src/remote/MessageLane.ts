import type { ServerMessage } from '../../../shared/ipc/tabletProtocol'

/** A request that fails is made again after each of these: a network that drops one doesn't cost the link. */
const RETRIES_MS = [500, 2000]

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
    const attempt = async () => {
      const response = await fetch(path, { signal })
      return response.ok ? ((await response.json()) as ServerMessage) : undefined
    }
    let message = await attempt().catch(() => undefined)
    for (const ms of RETRIES_MS) {
      if (message || signal.aborted) break
      await pause(ms)
      message = await attempt().catch(() => undefined)
    }
    return message
  }
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))
