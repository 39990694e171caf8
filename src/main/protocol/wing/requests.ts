import type { OscTransport, ReceivedOscMessage } from '../../transport/OscUdpTransport'
import { type OscArg, textsOf } from '../../transport/oscCodec'

export const WING_OSC = {
  /** Who are you? Answered on `statusReply`; also the heartbeat. */
  info: '/?',
  /** Exactly these characters: the console ignores "/*s~". */
  subscribeOsc: '/*s',
  statusReply: '/*',
} as const

export class WingTimeoutError extends Error {
  override readonly name = 'WingTimeoutError'

  constructor(address: string, timeoutMs: number) {
    super(`No reply for ${address} within ${timeoutMs} ms`)
  }
}

interface Waiter {
  address: string
  timeoutMs: number
  timer: NodeJS.Timeout | undefined
  resolve(reply: ReceivedOscMessage): void
  reject(error: Error): void
}

/** Everything that waits for one address. */
interface Waiting {
  sentAt: number
  waiters: Waiter[]
}

const NO_ARGS: readonly OscArg[] = []

/** So late an answer can still come; it looks like something that the console tells by itself. */
const LATEST_ANSWER_MS = 3000

/** For what nobody asks for again: a value would stay wrong, or a strip without its controls. */
export const PATIENT_TRIES = 4

/** Twice the largest node of a console, and twice its longest name. */
const CHILDREN_MAX = 128
const NAME_MAX = 32

interface RequestsOptions {
  timeoutMs: number
  /** Values that are refreshed at a time. */
  concurrency: number
  /** Whether a parameter still lives at an address. */
  isBound: (address: string) => boolean
}

/** Asks the console and pairs its replies, which carry nothing but the address that was asked. */
export class WingRequests {
  readonly #transport: OscTransport
  readonly #timeoutMs: number
  readonly #concurrency: number
  readonly #isBound: (address: string) => boolean
  readonly #waiting = new Map<string, Waiting>()
  /** When somebody last gave up waiting for an address. */
  readonly #givenUpAt = new Map<string, number>()
  readonly #refreshes: string[] = []
  #refreshing = 0
  #closed = false

  constructor(transport: OscTransport, { timeoutMs, concurrency, isBound }: RequestsOptions) {
    this.#transport = transport
    this.#timeoutMs = timeoutMs
    this.#concurrency = concurrency
    this.#isBound = isBound
  }

  get closed(): boolean {
    return this.#closed
  }

  isWaitingFor(address: string): boolean {
    return this.#waiting.has(address)
  }

  /** Fails without an answer. Reads of one address share a request, and one reply answers them all. */
  query(address: string, timeoutMs = this.#timeoutMs, args = NO_ARGS): Promise<ReceivedOscMessage> {
    if (this.#closed) return Promise.reject(new Error('Driver disposed'))
    return new Promise((resolve, reject) => {
      const now = performance.now()
      const waiter: Waiter = { address, timeoutMs, resolve, reject, timer: undefined }
      waiter.timer = setTimeout(this.#expire, timeoutMs, waiter)
      const waiting = this.#waiting.get(address)
      if (waiting) waiting.waiters.push(waiter)
      else this.#waiting.set(address, { sentAt: now, waiters: [waiter] })
      // A request that went unanswered for long was lost. Joining it for ever, a heartbeat would never be sent again.
      const isOld = waiting !== undefined && now - waiting.sentAt > timeoutMs / 2
      if (waiting && isOld) waiting.sentAt = now
      if (!waiting || isOld || args.length > 0) this.#transport.send({ address, args })
    })
  }

  /** Undefined when all tries stay unanswered: one lost datagram says nothing about the console. */
  async ask(address: string, tries = 1, args?: readonly OscArg[]): Promise<ReceivedOscMessage | undefined> {
    const answer = await this.query(address, undefined, args).catch(() => undefined)
    return answer ?? (tries > 1 ? this.ask(address, tries - 1, args) : undefined)
  }

  /** Reads values that reach the listeners as they come in; nobody waits, and what stays unanswered is no failure. */
  refresh(addresses: Iterable<string>): void {
    this.#refreshes.push(...addresses)
    while (this.#refreshing < this.#concurrency && this.#refreshes.length > 0) void this.#refreshNext()
  }

  /** The names of a node's children; none when it does not answer. Each can become a parameter on every strip. */
  async list(node: string, tries = 2): Promise<string[]> {
    const names = textsOf((await this.ask(node, tries))?.args ?? [])
    return names.filter(({ length }) => length <= NAME_MAX).slice(0, CHILDREN_MAX)
  }

  async isAwake(): Promise<boolean> {
    return (await this.ask(WING_OSC.info, 2)) !== undefined
  }

  /** Hands a message to those that wait for it, and yields when they asked; undefined when nobody did. */
  answer(address: string, message: ReceivedOscMessage): number | undefined {
    const waiting = this.#waiting.get(address)
    if (!waiting) return undefined
    this.#waiting.delete(address)
    for (const waiter of waiting.waiters) {
      clearTimeout(waiter.timer)
      waiter.resolve(message)
    }
    return waiting.sentAt
  }

  /** Whether a message that nobody waits for can be the answer to a question from before. */
  isLateAnswer(address: string): boolean {
    return performance.now() - (this.#givenUpAt.get(address) ?? Number.NEGATIVE_INFINITY) < LATEST_ANSWER_MS
  }

  close(): void {
    this.#closed = true
    this.#refreshes.length = 0
    for (const { waiters } of this.#waiting.values()) {
      for (const waiter of waiters) {
        clearTimeout(waiter.timer)
        waiter.reject(new Error('Driver disposed'))
      }
    }
    this.#waiting.clear()
  }

  async #refreshNext(): Promise<void> {
    this.#refreshing++
    for (let address = this.#refreshes.shift(); address; address = this.#refreshes.shift()) {
      // Another model may have taken its place meanwhile: nobody would ever answer.
      for (let tries = PATIENT_TRIES; tries > 0 && this.#isBound(address); tries--) {
        if (await this.ask(address)) break
      }
    }
    this.#refreshing--
  }

  readonly #expire = (waiter: Waiter) => {
    const { address, timeoutMs } = waiter
    this.#givenUpAt.set(address, performance.now())
    const waiting = this.#waiting.get(address)
    if (waiting) {
      waiting.waiters = waiting.waiters.filter((other) => other !== waiter)
      if (waiting.waiters.length === 0) this.#waiting.delete(address)
    }
    waiter.reject(new WingTimeoutError(address, timeoutMs))
  }
}
