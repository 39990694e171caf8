import type { MeterPortMessage } from '../../shared/ipc/records'
import { encodeMeterFrame, REMOTE_METER_INTERVAL_MS } from '../../shared/ipc/tabletProtocol'
import { Emitter } from '../../shared/utils/Emitter'
import type { MeterPortLike } from '../services/MeterService'
import type { TabletSocket } from './TabletSocket'

/** With more than this waiting unsent, a frame would arrive late and hold up what comes after it. */
const METER_MAX_BUFFERED = 256 * 1024

/** One tablet as a consumer of meters: it gets the newest frame or none. */
export class TabletMeters implements MeterPortLike {
  readonly #socket: TabletSocket
  readonly #closes = new Emitter<{ data: unknown }>()
  readonly #messages = new Emitter<{ data: unknown }>()
  #dueAt = Number.NEGATIVE_INFINITY

  constructor(socket: TabletSocket) {
    this.#socket = socket
  }

  postMessage(message: MeterPortMessage): void {
    if (message.type === 'layout') {
      this.#socket.send({ t: 'meter', msg: message })
      return
    }
    const lateMs = performance.now() - this.#dueAt
    if (lateMs < 0) return
    if (this.#socket.unsentBytes > METER_MAX_BUFFERED) return
    // Frames come at a rate of their own: counted from when each has come, the delays would add up.
    const startedAt = lateMs < REMOTE_METER_INTERVAL_MS ? this.#dueAt : performance.now()
    this.#dueAt = startedAt + REMOTE_METER_INTERVAL_MS
    this.#socket.sendFrame(encodeMeterFrame(message.layoutVersion, message.seq, message.values))
  }

  on(event: 'close' | 'message', listener: (event: { data: unknown }) => void): void {
    const events = event === 'close' ? this.#closes : this.#messages
    events.on(listener)
  }

  watch(isInSight: boolean): void {
    this.#messages.emit({ data: isInSight })
  }

  /** Lets the meter service know that nobody watches any more. */
  stop(): void {
    this.#closes.emit({ data: undefined })
  }

  // The socket was open before the meters, and stays so after them.
  start(): void {}
  close(): void {}
}
