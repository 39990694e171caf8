import { randomBytes } from 'node:crypto'
import type { Socket } from 'node:net'
import type { RawData, WebSocket } from 'ws'
import { IPC_CHANNELS } from '../../shared/ipc/operations'
import type { Unsubscribe } from '../../shared/ipc/results'
import type { ClientMessage, ServerMessage } from '../../shared/ipc/tabletProtocol'
import { Emitter } from '../../shared/utils/Emitter'
import { Lifetime } from '../ipc/Lifetime'
import type { CategoryLogger } from '../logging/Logger'
import { readClientMessage } from './clientMessage'
import { watchTablet } from './watchTablet'

/** A tablet with more than this waiting, besides one message of any size, is cut off: it reloads and starts afresh. */
const MAX_WAITING = 8 * 1024 * 1024
/** An iPad hangs up at a message that is compressed, comes in several frames, or is much larger than this. */
const FRAME_MAX = 64 * 1024
/** In all: who has yet to be let in tells a token or a name. More would let anybody on the network fill the memory. */
const GREETING_MAX = 4096
/** What waits to be written may hold a copy of the console's values until then. */
const UNWRITTEN_BYTES = 256 * 1024
/** What has left may be lost in a gap of the Wi-Fi: the tablet then asks once more. */
const FETCHED_AGAIN_MS = 20_000
const DENIED = 4001
const DROP_AFTER_MS = 2000

/** JSON text in pieces: the large ones are written once, and shared by the messages to all tablets. */
export type Pieces = readonly Buffer[]

/** A message that waits for the tablet to fetch it. */
interface Parcel {
  write(): Pieces
  /** What it takes of the memory. */
  bytes: number
}

interface TabletSocketDeps {
  log: CategoryLogger
  /** The tablet is known to be at the other end of this connection. */
  letIn(connection: Socket): void
}

/** One tablet's connection. Once it has been denied it has ended: what the tablet goes on sending reaches nobody. */
export class TabletSocket {
  readonly address: string
  /** Ends with the link, and when nothing is heard of the tablet any more. */
  readonly presence = new Lifetime()
  /** Away as soon as the network holds up what the tablet says: a pull that arrives later would undo what came between. */
  readonly hand = new Lifetime()
  readonly #ws: WebSocket
  readonly #connection: Socket
  readonly #deps: TabletSocketDeps
  readonly #messages = new Emitter<ClientMessage>()
  readonly #end = new Emitter<void>()
  readonly #silence = new Emitter<void>()
  /** By the path under which the tablet gets it: whoever knows that path has been told it by this socket. */
  readonly #parcels = new Map<string, Parcel>()
  #greetingBytes = 0
  /** For so many questions in a row the network has held up what the tablet says. */
  #lateFor = 0
  #isOverdue = false
  #lastCall = 0
  /** The last one that was said before the network came back. */
  #lastOldCall = 0
  #hasPulledLate = false
  #hasEnded = false

  constructor(ws: WebSocket, connection: Socket, deps: TabletSocketDeps) {
    this.address = connection.remoteAddress?.replace(/^::ffff:/, '') ?? ''
    this.#ws = ws
    this.#connection = connection
    this.#deps = deps
    // Before the socket's own listener, which would keep a message of any size until its end has come.
    connection.prependListener('data', this.#countGreeting)
    // First, so that it is known of each message whether it comes in time.
    watchTablet(ws, {
      onLate: () => {
        this.#lateFor++
        this.hand.leave()
      },
      onCaughtUp: () => {
        if (this.isHeldUp) this.#lastOldCall = this.#lastCall
        this.#lateFor = 0
        if (!this.hand.isAway) return
        this.#setOverdue(false)
        this.hand.comeBack()
        this.send({ t: 'late', ...(this.#hasPulledLate && { pulled: true }) })
        this.#hasPulledLate = false
      },
      onSilent: () => {
        this.presence.end()
        this.#setOverdue(true)
      },
    })
    ws.on('message', (data, isBinary) => this.#receive(data, isBinary))
    ws.on('close', () => this.#finish())
    ws.on('error', () => ws.terminate())
  }

  get isOpen(): boolean {
    return !this.#hasEnded && this.#ws.readyState === this.#ws.OPEN
  }

  /** What comes now may be a second old. */
  get isHeldUp(): boolean {
    return this.#lateFor > 1 || this.#isOverdue
  }

  /** The network was away since that call: what follows from its answer comes long after the finger. */
  wasAwaySince(call: number): boolean {
    return call <= this.#lastOldCall
  }

  /** What comes now was said before or during a silence of several seconds, which may have lasted for half a song. */
  get isOverdue(): boolean {
    return this.#isOverdue
  }

  get unsentBytes(): number {
    return this.#ws.bufferedAmount
  }

  /** The tablet is known: from now on it may say as much as it likes. */
  letIn(): void {
    this.#connection.off('data', this.#countGreeting)
    this.#deps.letIn(this.#connection)
  }

  onMessage(listener: (message: ClientMessage) => void): Unsubscribe {
    return this.#messages.on(listener)
  }

  /** It is overdue, or heard again. A phone whose battery is empty doesn't hang up: its link can stand for many minutes. */
  onSilence(listener: () => void): Unsubscribe {
    return this.#silence.on(listener)
  }

  /** Once, as soon as the tablet has gone or is denied. */
  onEnd(listener: () => void): Unsubscribe {
    return this.#end.on(listener)
  }

  /** Nothing more is read of what the tablet says, until it may go on. */
  hold(isHeld: boolean): void {
    if (isHeld) this.#ws.pause()
    else if (this.#ws.isPaused) this.#ws.resume()
  }

  send(message: ServerMessage): void {
    this.sendPieces([Buffer.from(JSON.stringify(message))])
  }

  sendPieces(pieces: Pieces): void {
    if (!this.#isKeepingUp()) return
    const bytes = sizeOf(pieces)
    if (bytes <= FRAME_MAX) this.#ws.send(Buffer.concat(pieces), { binary: false })
    else this.send({ t: 'fetch', path: this.#keep({ write: () => pieces, bytes }) })
  }

  sendFrame(frame: ArrayBuffer): void {
    if (this.isOpen) this.#ws.send(frame)
  }

  /**
   * Layouts carry pictures, so that a profile can be larger than all that may wait. It is written when the tablet
   * fetches it: changes that come faster than that are one.
   */
  sendProfile(write: () => Pieces): void {
    if ([...this.#parcels.values()].some((parcel) => parcel.write === write)) return
    this.sendLater(write, { apart: true })
  }

  /** Written when the tablet fetches it: reading the console and writing it at once would hold up faders for too long. */
  sendLater(write: () => Pieces, place: { apart?: true } = {}): void {
    if (!this.#isKeepingUp()) return
    this.send({ t: 'fetch', path: this.#keep({ write, bytes: UNWRITTEN_BYTES }), ...place })
  }

  /** What waits for this tablet under that path. It stays there until the tablet must have all of it. */
  parcelFor(path: string, connection: Socket): { pieces: Pieces; onFetched(): void } | undefined {
    const parcel = this.#parcels.get(path)
    if (!parcel) return undefined
    this.#deps.letIn(connection)
    const pieces = parcel.write()
    this.#parcels.set(path, { ...parcel, write: () => pieces })
    const onFetched = () => {
      if (!this.#parcels.has(path)) return
      this.#parcels.set(path, { write: () => pieces, bytes: 0 })
      setTimeout(() => this.#parcels.delete(path), FETCHED_AGAIN_MS).unref()
    }
    return { pieces, onFetched }
  }

  deny(reason: string, { forget }: { forget: boolean } = { forget: false }): void {
    if (this.#hasEnded) return
    this.send({ t: 'denied', reason, ...(forget && { forget }) })
    this.#ws.close(DENIED, 'denied')
    setTimeout(() => this.#ws.terminate(), DROP_AFTER_MS).unref()
    this.#finish()
  }

  readonly #countGreeting = (bytes: Buffer): void => {
    this.#greetingBytes += bytes.length
    if (this.#greetingBytes > GREETING_MAX) this.#ws.terminate()
  }

  #receive(data: RawData, isBinary: boolean): void {
    if (isBinary || !this.isOpen) return
    const message = readClientMessage(data.toString())
    if (!message) return
    if (this.hand.isAway && message.t === 'send' && message.ch === IPC_CHANNELS.setParams) this.#hasPulledLate = true
    if (message.t === 'call') this.#lastCall = message.id
    this.#messages.emit(message)
  }

  #setOverdue(isOverdue: boolean): void {
    if (isOverdue === this.#isOverdue) return
    this.#isOverdue = isOverdue
    this.#silence.emit()
  }

  #finish(): void {
    if (this.#hasEnded) return
    this.#hasEnded = true
    this.presence.end()
    this.hand.leave()
    this.#parcels.clear()
    this.#end.emit()
  }

  #keep(parcel: Parcel): string {
    const path = `/messages/${randomBytes(24).toString('base64url')}.json`
    this.#parcels.set(path, parcel)
    return path
  }

  #isKeepingUp(): boolean {
    if (!this.isOpen) return false
    const sizes = [...this.#parcels.values()].map(({ bytes }) => bytes)
    const waiting = sizes.reduce((sum, bytes) => sum + bytes, this.unsentBytes)
    if (waiting - Math.max(0, ...sizes) <= MAX_WAITING) return true
    this.#deps.log.warn('Tablet too far behind; disconnecting it')
    this.#ws.terminate()
    return false
  }
}

const sizeOf = (pieces: Pieces) => pieces.reduce((sum, { length }) => sum + length, 0)
