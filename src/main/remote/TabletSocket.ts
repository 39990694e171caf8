import type { RawData, WebSocket } from 'ws'
import type { Unsubscribe } from '../../shared/ipc/results'
import type { ClientMessage, ServerMessage } from '../../shared/ipc/tabletProtocol'
import { Emitter } from '../../shared/utils/Emitter'
import { Presence } from '../ipc/Presence'
import type { CategoryLogger } from '../logging/Logger'
import { readClientMessage } from './clientMessage'
import { watchTablet } from './watchTablet'

/** A tablet with more than this waiting unsent is cut off: it reloads and starts afresh. */
const MAX_BUFFERED = 8 * 1024 * 1024
/** A page asks for the profile once or twice. */
const MAX_WAITING_PROFILES = 20
/** Who has yet to be let in tells a token or a name. Reading more would let anybody on the network hold up the computer. */
const GREETING_MAX = 4096
const DENIED = 4001
const DROP_AFTER_MS = 2000

/** What a tablet reads of a console shrinks to a tenth and less; a change of a few values isn't worth the time. */
const COMPRESS_FROM = 32 * 1024

/** JSON text in pieces: the large ones are written once, and shared by the messages to all tablets. */
export type Pieces = readonly Buffer[]

/** One tablet's connection. Once it has been denied it has ended: what the tablet goes on sending reaches nobody. */
export class TabletSocket {
  readonly address: string
  /** Ends with the link, and when nothing is heard of the tablet any more. */
  readonly presence = new Presence()
  /** Set once the tablet has been let in. */
  isKnown = false
  readonly #ws: WebSocket
  readonly #log: CategoryLogger
  readonly #messages = new Emitter<ClientMessage>()
  readonly #end = new Emitter<void>()
  readonly #waitingProfiles = new Set<() => Pieces>()
  #profileBytes = 0
  #hasEnded = false

  constructor(ws: WebSocket, address: string, log: CategoryLogger) {
    this.#ws = ws
    this.address = address
    this.#log = log
    ws.on('message', (data, isBinary) => this.#receive(data, isBinary))
    ws.on('close', () => this.#finish())
    ws.on('error', () => ws.terminate())
    watchTablet(ws, () => this.presence.end())
  }

  get isOpen(): boolean {
    return !this.#hasEnded && this.#ws.readyState === this.#ws.OPEN
  }

  get unsentBytes(): number {
    return this.#ws.bufferedAmount
  }

  onMessage(listener: (message: ClientMessage) => void): Unsubscribe {
    return this.#messages.on(listener)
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
    if (this.#isKeepingUp()) this.#write(pieces, { compress: sizeOf(pieces) >= COMPRESS_FROM })
  }

  sendFrame(frame: ArrayBuffer): void {
    if (this.isOpen) this.#ws.send(frame, { compress: false })
  }

  /**
   * Layouts carry pictures, so that a profile can be larger than all that may wait. Were it counted, a tablet on a slow
   * link would be cut off, reload, and ask for the same profile again, for ever. So it isn't; but one goes at a time.
   */
  sendProfile(message: () => Pieces): void {
    this.#waitingProfiles.add(message)
    if (this.#waitingProfiles.size > MAX_WAITING_PROFILES) this.#cutOff()
    if (this.#profileBytes === 0) this.#sendNextProfile()
  }

  deny(reason: string, { forget }: { forget: boolean } = { forget: false }): void {
    if (this.#hasEnded) return
    this.send({ t: 'denied', reason, ...(forget && { forget }) })
    this.#ws.close(DENIED, 'denied')
    setTimeout(() => this.#ws.terminate(), DROP_AFTER_MS).unref()
    this.#finish()
  }

  #receive(data: RawData, isBinary: boolean): void {
    if (isBinary || !this.isOpen) return
    if (!this.isKnown && (data as Buffer).length > GREETING_MAX) {
      this.#ws.terminate()
      return
    }
    const message = readClientMessage(data.toString())
    if (message) this.#messages.emit(message)
  }

  #finish(): void {
    if (this.#hasEnded) return
    this.#hasEnded = true
    this.presence.end()
    this.#end.emit()
  }

  #sendNextProfile(): void {
    const [message] = this.#waitingProfiles
    if (!message || !this.#isKeepingUp()) return
    this.#waitingProfiles.delete(message)
    const pieces = message()
    this.#profileBytes = sizeOf(pieces)
    // Pictures are compressed already.
    this.#write(pieces, { compress: false }, () => {
      this.#profileBytes = 0
      this.#sendNextProfile()
    })
  }

  #write(pieces: Pieces, { compress }: { compress: boolean }, onSent?: () => void): void {
    pieces.forEach((piece, at) => {
      const fin = at === pieces.length - 1
      this.#ws.send(piece, { binary: false, compress, fin }, fin ? onSent : undefined)
    })
  }

  #isKeepingUp(): boolean {
    if (!this.isOpen) return false
    if (this.unsentBytes <= MAX_BUFFERED + this.#profileBytes) return true
    this.#cutOff()
    return false
  }

  #cutOff(): void {
    this.#log.warn('Tablet too far behind; disconnecting it')
    this.#ws.terminate()
  }
}

const sizeOf = (pieces: Pieces) => pieces.reduce((sum, { length }) => sum + length, 0)
