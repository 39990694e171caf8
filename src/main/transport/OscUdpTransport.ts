import { createSocket, type Socket } from 'node:dgram'
import type { TransportStats } from '../../shared/domain/connection'
import type { ConnectionTarget } from '../../shared/domain/console'
import type { Unsubscribe } from '../../shared/ipc/results'
import { type CategoryLogger, nullLogger } from '../logging/Logger'
import { resolveIPv4 } from './ipv4Host'
import { decodeOsc, describeOsc, encodeOsc, type OscMessage } from './oscCodec'

export interface ReceivedOscMessage extends OscMessage {
  /** Monotonic, in ms; the same for all messages of a datagram. */
  readonly receivedAt: number
  readonly from: { readonly address: string; readonly port: number }
}

export type OscMessageListener = (message: ReceivedOscMessage) => void
type TransportErrorListener = (error: Error) => void

/** Carries messages between this computer and one peer. */
export interface OscTransport {
  readonly isOpen: boolean
  /** Completes when the local socket is bound; whether the peer answers is not known yet. */
  open(target: ConnectionTarget): Promise<void>
  close(): Promise<void>
  send(message: OscMessage): void
  /** Only the latest message of each address leaves, at the next tick. */
  sendCoalesced(message: OscMessage): void
  onMessage(listener: OscMessageListener): Unsubscribe
  onError(listener: TransportErrorListener): Unsubscribe
  getStats(): TransportStats
}

export interface OscUdpTransportOptions {
  flushIntervalMs?: number
  /** So that a burst can't overrun the console's receive queue. */
  maxMessagesPerFlush?: number
  /** 0 takes any free port. */
  localPort?: number
  /** Asked at every use whether messages are logged. */
  logTraffic?: () => boolean
  logger?: CategoryLogger
}

/** The computer slept, or this process stood still: what is about to leave was meant for the time before. */
export class StandstillError extends Error {
  override readonly name = 'StandstillError'

  constructor() {
    super('This computer was asleep for a moment.')
  }
}

/** A connected console is asked every second. One that doesn't answer for so long counts as lost. */
const STANDSTILL_MS = 3000

/** The console reads no larger datagram. */
export const MAX_DATAGRAM = 32 * 1024

export class OscUdpTransport implements OscTransport {
  readonly #flushIntervalMs: number
  readonly #maxMessagesPerFlush: number
  readonly #localPort: number
  readonly #logTraffic: () => boolean
  readonly #log: CategoryLogger

  readonly #messageListeners = new Set<OscMessageListener>()
  readonly #errorListeners = new Set<TransportErrorListener>()
  readonly #stats: TransportStats = { txMessages: 0, rxMessages: 0, txBytes: 0, rxBytes: 0, droppedMessages: 0 }
  /** Replacing an address's message keeps its place. */
  readonly #pending = new Map<string, OscMessage>()
  #flushTimer: NodeJS.Timeout | undefined
  #link: Link | undefined
  #malformedAt = Number.NEGATIVE_INFINITY

  constructor(options: OscUdpTransportOptions = {}) {
    this.#flushIntervalMs = options.flushIntervalMs ?? 4
    this.#maxMessagesPerFlush = options.maxMessagesPerFlush ?? 256
    this.#localPort = options.localPort ?? 0
    this.#logTraffic = options.logTraffic ?? (() => false)
    this.#log = options.logger ?? nullLogger
  }

  get isOpen(): boolean {
    return this.#link?.bound ?? false
  }

  async open(target: ConnectionTarget): Promise<void> {
    const closed = this.close()
    const link: Link = { address: '', port: target.port, bound: false }
    this.#link = link
    await closed
    link.address = await resolveIPv4(target.host)
    this.#assertCurrent(link)

    // Node looks up even the numeric address of every datagram, and thereby defers it.
    const socket = createSocket({
      type: 'udp4',
      lookup: (address, _options, found) => found(null, address, 4),
    })
    link.socket = socket
    socket.on('message', (bytes, { address, port }) => {
      if (link === this.#link && address === link.address) this.#receive(bytes, { address, port })
    })
    socket.on('error', (error) => this.#reportError(error))
    await bind(socket, this.#localPort).catch(async (error) => {
      if (link === this.#link) await this.close()
      throw error
    })
    this.#assertCurrent(link)
    this.#makeRoomForBursts(socket)
    link.bound = true
    this.#log.debug('UDP transport opened', { host: target.host, port: target.port, local: socket.address().port })
  }

  async close(): Promise<void> {
    clearTimeout(this.#flushTimer)
    this.#flushTimer = undefined
    this.#pending.clear()
    const socket = this.#link?.socket
    this.#link = undefined
    if (!socket) return
    await new Promise<void>((resolve) => socket.close(resolve))
    this.#log.debug('UDP transport closed')
  }

  send(message: OscMessage): void {
    // A question takes no move back.
    if (message.args.length > 0) this.#pending.delete(message.address)
    this.#write(message)
  }

  sendCoalesced(message: OscMessage): void {
    this.#pending.set(message.address, message)
    this.#flushTimer ??= setTimeout(this.#flush, this.#flushIntervalMs)
  }

  onMessage(listener: OscMessageListener): Unsubscribe {
    this.#messageListeners.add(listener)
    return () => this.#messageListeners.delete(listener)
  }

  onError(listener: TransportErrorListener): Unsubscribe {
    this.#errorListeners.add(listener)
    return () => this.#errorListeners.delete(listener)
  }

  getStats(): TransportStats {
    return { ...this.#stats }
  }

  readonly #flush = () => {
    this.#flushTimer = undefined
    let left = this.#maxMessagesPerFlush
    for (const [address, message] of this.#pending) {
      if (left-- === 0) break
      this.#pending.delete(address)
      this.#write(message)
    }
    if (this.#pending.size > 0) this.#flushTimer = setTimeout(this.#flush, this.#flushIntervalMs)
  }

  #write(message: OscMessage): void {
    this.#noticeStandstill()
    const link = this.#link
    if (!link?.bound || !link.socket) {
      this.#stats.droppedMessages++
      return
    }
    const bytes = this.#encode(message)
    if (!bytes) {
      this.#stats.droppedMessages++
      return
    }
    link.socket.send(bytes, link.port, link.address, this.#sent)
    this.#stats.txMessages++
    this.#stats.txBytes += bytes.length
    if (this.#logTraffic()) this.#log.debug(`→ ${describeOsc(message)}`)
  }

  /** Before anything leaves: whoever hears of it may close the link. */
  #noticeStandstill(): void {
    if (!this.#link) return
    const now = Date.now()
    const { wroteAt = now } = this.#link
    this.#link.wroteAt = now
    if (now - wroteAt >= STANDSTILL_MS) this.#reportError(new StandstillError())
  }

  #encode(message: OscMessage): Buffer | undefined {
    const { address } = message
    try {
      const bytes = encodeOsc(message)
      if (bytes.length <= MAX_DATAGRAM) return bytes
      this.#log.error('OSC message exceeds WING datagram limit', { address, bytes: bytes.length })
    } catch (err) {
      this.#log.error('OSC encode failed', { address, err })
    }
    return undefined
  }

  /** One function for all datagrams: a closure for each would cost more than the datagram. */
  readonly #sent = (error: Error | null) => {
    if (!error) return
    this.#stats.droppedMessages++
    this.#reportError(error)
  }

  #receive(bytes: Buffer, from: ReceivedOscMessage['from']): void {
    this.#stats.rxBytes += bytes.length
    let messages: OscMessage[]
    try {
      messages = decodeOsc(bytes)
    } catch (err) {
      this.#stats.droppedMessages++
      const now = performance.now()
      // They come in bursts, if they come: the first tells enough.
      if (now - this.#malformedAt > QUIET_MS) {
        this.#log.warn('Discarded malformed OSC datagram', { bytes: bytes.length, err: String(err) })
      }
      this.#malformedAt = now
      return
    }
    const receivedAt = performance.now()
    const logged = this.#logTraffic()
    for (const { address, args } of messages) {
      this.#stats.rxMessages++
      const message: ReceivedOscMessage = { address, args, receivedAt, from }
      if (logged) this.#log.debug(`← ${describeOsc(message)}`)
      for (const listener of this.#messageListeners) {
        try {
          listener(message)
        } catch (err) {
          this.#log.error('OSC listener threw', { address, err })
        }
      }
    }
  }

  /** Whoever listens logs it: off the network every datagram fails, a hundred a second. */
  #reportError(err: Error): void {
    for (const listener of this.#errorListeners) listener(err)
  }

  /** A scene loaded on the console reports thousands of values at once: the usual queue holds a few hundred. */
  #makeRoomForBursts(socket: Socket): void {
    try {
      socket.setRecvBufferSize(RECEIVE_BUFFER)
    } catch (err) {
      this.#log.debug('The system keeps its own UDP receive buffer', { err })
    }
  }

  #assertCurrent(link: Link): void {
    if (link !== this.#link) throw new Error('The connection was closed while it was being opened')
  }
}

interface Link {
  /** Resolved once: a name would be looked up again for every datagram. */
  address: string
  port: number
  socket?: Socket
  bound: boolean
  /** On the wall clock: a monotonic one may stop while the computer sleeps. */
  wroteAt?: number
}

/** Between two bursts. */
const QUIET_MS = 5000

const RECEIVE_BUFFER = 4 * 1024 * 1024

function bind(socket: Socket, port: number): Promise<void> {
  return new Promise((resolve, reject) => {
    const closed = () => reject(new Error('The connection was closed while it was being opened'))
    socket.once('error', reject)
    socket.once('close', closed)
    socket.bind(port, () => {
      socket.off('error', reject)
      socket.off('close', closed)
      resolve()
    })
  })
}
