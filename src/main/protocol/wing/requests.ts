import type { OscTransport, ReceivedOscMessage } from '../../transport/OscUdpTransport'
import { type OscArg, textsOf } from '../../transport/oscCodec'
import { OwedAnswers } from './OwedAnswers'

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
  /** When it was first asked: the answer may be as old. */
  sentAt: number
  /** So many requests are under way. */
  sent: number
  repeatAt: number
  waiters: Waiter[]
}

interface Refresh {
  address: string
  done(): void
}

/** A read that took so many round trips has lost a datagram: asked again, it doesn't cost the whole time-out. */
const REPEAT_ROUND_TRIPS = 4
const REPEAT_MIN_MS = 100
const REPEAT_LOOK_MS = 25
/** Whoever asks on while the console is away must not wait for seconds once it is back. */
const REPEAT_PATIENCE_MAX = 4

/** Many datagrams of a bad network get lost, but not all of them for so long: the console is away. */
export const SILENCE_MS = 500

const NO_ARGS: readonly OscArg[] = []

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
  readonly #owed = new OwedAnswers()
  #roundTripMs = 0
  #nextLook: NodeJS.Timeout | undefined
  #nextLookAt = 0
  /** When the first question left that nothing has come after. */
  #unheardSince: number | undefined
  /** The latest one that was long. */
  #silence = { from: 0, to: 0 }
  readonly #refreshes: Refresh[] = []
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

  /** Questions are open, and nothing at all comes from the console. */
  get isSilent(): boolean {
    return this.#unheardSince !== undefined && performance.now() - this.#unheardSince >= SILENCE_MS
  }

  /** Whether the console has been as silent in between. */
  wasSilentSince(time: number): boolean {
    return this.#silence.to - Math.max(this.#silence.from, time) >= SILENCE_MS
  }

  /** Fails without an answer. Reads of one address share a request, and one reply answers them all. */
  query(address: string, timeoutMs = this.#timeoutMs, args = NO_ARGS): Promise<ReceivedOscMessage> {
    if (this.#closed) return Promise.reject(new Error('Driver disposed'))
    return new Promise((resolve, reject) => {
      const now = performance.now()
      const waiter: Waiter = { address, timeoutMs, resolve, reject, timer: undefined }
      waiter.timer = setTimeout(this.#expire, timeoutMs, waiter)
      const isRead = args.length === 0
      const waiting = this.#waiting.get(address) ?? this.#wait(address, now, isRead)
      waiting.waiters.push(waiter)
      // Heartbeats aren't repeated, since a lost one tells of the network. Joining it for ever, none would be sent again.
      const isNextHeartbeat = address === WING_OSC.info && now - waiting.sentAt > timeoutMs / 2
      if (isNextHeartbeat) waiting.sentAt = now
      const isUnderWay = waiting.sent > 0 && isRead && !isNextHeartbeat
      if (isUnderWay) return
      waiting.sent++
      this.#send(address, args)
    })
  }

  /** Undefined when all tries stay unanswered: one lost datagram says nothing about the console. */
  async ask(address: string, tries = 1, args?: readonly OscArg[]): Promise<ReceivedOscMessage | undefined> {
    const answer = await this.query(address, undefined, args).catch(() => undefined)
    return answer ?? (tries > 1 ? this.ask(address, tries - 1, args) : undefined)
  }

  /** Asks once more, though a question may be under way: a hand waits for the answer. */
  urge(address: string): void {
    const waiting = this.#waiting.get(address)
    if (!waiting) void this.ask(address)
    else {
      waiting.sent++
      this.#send(address, NO_ARGS)
    }
  }

  /** Reads values that reach the listeners as they come in. What stays unanswered is no failure. */
  async refresh(addresses: Iterable<string>): Promise<void> {
    const reads = Array.from(addresses, (address) => {
      return new Promise<void>((done) => this.#refreshes.push({ address, done }))
    })
    while (this.#refreshing < this.#concurrency && this.#refreshes.length > 0) void this.#refreshNext()
    await Promise.all(reads)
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
    if (this.isSilent) this.#silence = { from: this.#unheardSince ?? 0, to: performance.now() }
    this.#unheardSince = undefined
    const waiting = this.#waiting.get(address)
    if (!waiting) return this.#owed.take(address)
    this.#waiting.delete(address)
    this.#owed.add(address, { askedAt: waiting.sentAt, count: waiting.sent - 1 })
    // Of several requests nobody knows which one was answered.
    if (waiting.sent === 1) this.#measure(performance.now() - waiting.sentAt)
    for (const waiter of waiting.waiters) {
      clearTimeout(waiter.timer)
      waiter.resolve(message)
    }
    return waiting.sentAt
  }

  close(): void {
    this.#closed = true
    clearTimeout(this.#nextLook)
    for (const { done } of this.#refreshes.splice(0)) done()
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
    for (let next = this.#refreshes.shift(); next; next = this.#refreshes.shift()) {
      const { address, done } = next
      // Another model may have taken its place meanwhile: nobody would ever answer.
      for (let tries = PATIENT_TRIES; tries > 0 && this.#isBound(address); tries--) {
        if (await this.ask(address)) break
      }
      done()
    }
    this.#refreshing--
  }

  #send(address: string, args: readonly OscArg[]): void {
    this.#unheardSince ??= performance.now()
    this.#transport.send({ address, args })
  }

  #wait(address: string, now: number, isRead: boolean): Waiting {
    const isRepeated = isRead && address !== WING_OSC.info
    const repeatAt = isRepeated ? now + this.#patienceMs : Number.POSITIVE_INFINITY
    const waiting = { sentAt: now, sent: 0, repeatAt, waiters: [] }
    this.#waiting.set(address, waiting)
    if (isRepeated && !this.#nextLook) this.#lookSoon(now)
    return waiting
  }

  /** The first counts in full: smoothed from 0, every read on a slow link would seem lost, and none be measured. */
  #measure(roundTripMs: number): void {
    this.#roundTripMs =
      this.#roundTripMs === 0 ? roundTripMs : this.#roundTripMs + (roundTripMs - this.#roundTripMs) / 8
  }

  get #patienceMs(): number {
    return Math.max(REPEAT_MIN_MS, REPEAT_ROUND_TRIPS * this.#roundTripMs)
  }

  #lookSoon(now: number): void {
    this.#nextLookAt = now + REPEAT_LOOK_MS
    this.#nextLook = setTimeout(this.#repeatLost, REPEAT_LOOK_MS)
  }

  readonly #repeatLost = () => {
    const now = performance.now()
    this.#nextLook = undefined
    // Held up ourselves, we may find the answers among what has arrived meanwhile.
    const isPunctual = now - this.#nextLookAt < REPEAT_LOOK_MS
    let isAnyLeft = false
    for (const [address, waiting] of this.#waiting) {
      if (waiting.repeatAt === Number.POSITIVE_INFINITY) continue
      isAnyLeft = true
      if (!isPunctual || now < waiting.repeatAt) continue
      waiting.repeatAt = now + this.#patienceMs * Math.min(2 ** waiting.sent, REPEAT_PATIENCE_MAX)
      waiting.sent++
      this.#send(address, NO_ARGS)
    }
    if (isAnyLeft) this.#lookSoon(now)
  }

  readonly #expire = (waiter: Waiter) => {
    const { address, timeoutMs } = waiter
    const waiting = this.#waiting.get(address)
    if (waiting) {
      waiting.waiters = waiting.waiters.filter((other) => other !== waiter)
      if (waiting.waiters.length === 0) {
        this.#waiting.delete(address)
        this.#owed.add(address, { askedAt: waiting.sentAt, count: waiting.sent })
      }
    }
    waiter.reject(new WingTimeoutError(address, timeoutMs))
  }
}
