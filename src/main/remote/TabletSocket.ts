import type { RawData, WebSocket } from 'ws'
import type { Unsubscribe } from '../../shared/ipc/results'
import type { ClientMessage, ServerMessage } from '../../shared/ipc/tabletProtocol'
import { Emitter } from '../../shared/utils/Emitter'
import type { CategoryLogger } from '../logging/Logger'
import { readClientMessage } from './clientMessage'

/** A tablet with more than this waiting unsent is cut off: it reloads and starts afresh. */
const MAX_BUFFERED = 8 * 1024 * 1024
/** A page asks for the profile once or twice. */
const MAX_WAITING_PROFILES = 20
const DENIED = 4001
const DROP_AFTER_MS = 2000

/** A message that holds the whole profile, in pieces that many tablets can share. */
export type ProfileMessage = () => readonly Buffer[]

/** One tablet's connection. Once it has been denied it has ended: what the tablet goes on sending reaches nobody. */
export class TabletSocket {
  readonly address: string
  readonly #ws: WebSocket
  readonly #log: CategoryLogger
  readonly #messages = new Emitter<ClientMessage>()
  readonly #end = new Emitter<void>()
  readonly #waitingProfiles = new Set<ProfileMessage>()
  #profileBytes = 0
  #hasEnded = false

  constructor(ws: WebSocket, address: string, log: CategoryLogger) {
    this.#ws = ws
    this.address = address
    this.#log = log
    ws.on('message', (data, isBinary) => this.#receive(data, isBinary))
    ws.on('close', () => this.#finish())
    ws.on('error', () => ws.terminate())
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

  send(message: ServerMessage): void {
    this.sendText(JSON.stringify(message))
  }

  /** A message that has been written already, for many tablets at once. */
  sendText(json: string | Buffer): void {
    if (this.#isKeepingUp()) this.#ws.send(json, { binary: false })
  }

  sendFrame(frame: ArrayBuffer): void {
    if (this.isOpen) this.#ws.send(frame, { compress: false })
  }

  /**
   * Layouts carry pictures, so that a profile can be larger than all that may wait. Were it counted, a tablet on a slow
   * link would be cut off, reload, and ask for the same profile again, for ever. So it isn't; but one goes at a time.
   */
  sendProfile(message: ProfileMessage): void {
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
    const message = readClientMessage(data.toString())
    if (message) this.#messages.emit(message)
  }

  #finish(): void {
    if (this.#hasEnded) return
    this.#hasEnded = true
    this.#end.emit()
  }

  #sendNextProfile(): void {
    const [message] = this.#waitingProfiles
    if (!message || !this.#isKeepingUp()) return
    this.#waitingProfiles.delete(message)
    const pieces = message()
    this.#profileBytes = pieces.reduce((sum, { length }) => sum + length, 0)
    pieces.forEach((piece, at) => {
      const fin = at === pieces.length - 1
      this.#ws.send(piece, { binary: false, compress: false, fin }, fin ? () => this.#profileSent() : undefined)
    })
  }

  #profileSent(): void {
    this.#profileBytes = 0
    this.#sendNextProfile()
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
