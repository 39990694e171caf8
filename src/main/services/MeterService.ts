import { METER_MAX_FPS, METER_MIN_FPS, METER_TARGET_FPS } from '../../shared/domain/meters'
import type { MeterPortMessage } from '../../shared/ipc/records'
import { clamp } from '../../shared/utils/faderLaw'
import type { CategoryLogger } from '../logging/Logger'
import type { ConsoleDriver, MeterSource } from '../protocol/consoleDriver'

/** One consumer of meters: a window's message port, or a tablet's socket behind an adapter. */
export interface MeterPortLike {
  postMessage(message: MeterPortMessage): void
  on(event: 'close', listener: () => void): unknown
  start(): void
  close(): void
}

/** Hands the newest meter frame to every consumer. Frames that came too late for a tick are never sent. */
export class MeterService {
  readonly #log: CategoryLogger
  readonly #ports = new Set<MeterPortLike>()
  #source: MeterSource | undefined
  #newest: Float32Array | undefined
  #fps = METER_TARGET_FPS
  #seq = 0
  #pump: NodeJS.Timeout | undefined

  constructor(log: CategoryLogger) {
    this.#log = log
  }

  /** The session's driver, or nothing when the session has ended. */
  attachDriver(driver: Pick<ConsoleDriver, 'createMeterSource'> | undefined): void {
    this.#source?.stop()
    this.#source = undefined
    this.#stopPump()
    this.#newest = undefined // it would show up under the next console's layout
    if (!driver) return

    const source = driver.createMeterSource()
    this.#source = source
    this.#sendToAll(this.#layoutMessage())
    if (!source.supported) return
    source.start(this.#fps, (values) => {
      this.#newest = values
    })
    this.#startPump()
    this.#log.info('Metering started', { slots: source.layout.slots.length, fps: this.#fps })
  }

  addPort(port: MeterPortLike): void {
    this.#ports.add(port)
    port.on('close', () => this.#ports.delete(port))
    port.start()
    if (this.#source) this.#send(port, this.#layoutMessage())
  }

  /** One rate for everybody: the last to ask sets it. */
  setRate(fps: number): void {
    this.#fps = clamp(Math.round(fps), METER_MIN_FPS, METER_MAX_FPS)
    this.#source?.setRate(this.#fps)
    if (this.#pump) this.#startPump()
  }

  dispose(): void {
    this.attachDriver(undefined)
    for (const port of this.#ports) port.close()
    this.#ports.clear()
  }

  #layoutMessage(): MeterPortMessage {
    return {
      type: 'layout',
      layout: this.#source?.layout ?? { version: 0, slots: [] },
      supported: this.#source?.supported ?? false,
    }
  }

  #startPump(): void {
    this.#stopPump()
    this.#pump = setInterval(() => this.#sendNewest(), 1000 / this.#fps)
  }

  #stopPump(): void {
    clearInterval(this.#pump)
    this.#pump = undefined
  }

  #sendNewest(): void {
    const values = this.#newest
    if (!values || !this.#source) return
    this.#newest = undefined
    this.#seq += 1
    this.#sendToAll({ type: 'frame', layoutVersion: this.#source.layout.version, seq: this.#seq, values })
  }

  #sendToAll(message: MeterPortMessage): void {
    for (const port of this.#ports) this.#send(port, message)
  }

  #send(port: MeterPortLike, message: MeterPortMessage): void {
    try {
      port.postMessage(message)
    } catch {
      this.#ports.delete(port) // it has gone away without a word
    }
  }
}
