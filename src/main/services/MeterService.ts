import { METER_MAX_FPS, METER_MIN_FPS, METER_TARGET_FPS } from '../../shared/domain/meters'
import type { MeterPortMessage } from '../../shared/ipc/records'
import { clamp } from '../../shared/utils/faderLaw'
import type { CategoryLogger } from '../logging/Logger'
import type { ConsoleDriver, MeterSource } from '../protocol/consoleDriver'

/** One consumer of meters: a window's message port, or a tablet's socket behind an adapter. */
export interface MeterPortLike {
  postMessage(message: MeterPortMessage): void
  on(event: 'close', listener: () => void): unknown
  /** Its data tells whether the page shows any meter. */
  on(event: 'message', listener: (event: { data: unknown }) => void): unknown
  start(): void
  close(): void
}

/** From the last meter that was in sight: between two pages there is none for a moment. */
const REST_AFTER_MS = 2000
/** A console sends thirty frames a second. */
const SILENT_AFTER_MS = 3000
/** A tick that comes so late tells that the computer slept: what didn't arrive meanwhile says nothing of the network. */
const SLEPT_MS = 1000

/**
 * Hands the newest meter frame to every page that shows meters. Frames that came too late for a tick are never sent,
 * and while no page shows any, the console isn't asked for them.
 */
export class MeterService {
  readonly #log: CategoryLogger
  /** With whether they show meters. */
  readonly #ports = new Map<MeterPortLike, boolean>()
  #source: MeterSource | undefined
  #newest: Float32Array | undefined
  /** On the monotonic clock. */
  #newestAt = 0
  #tickedAt = 0
  #isSilent = false
  #fps = METER_TARGET_FPS
  #seq = 0
  /** Runs while the source does. */
  #pump: NodeJS.Timeout | undefined
  #rest: NodeJS.Timeout | undefined

  constructor(log: CategoryLogger) {
    this.#log = log
  }

  /** The session's driver, or nothing when the session has ended. */
  attachDriver(driver: Pick<ConsoleDriver, 'createMeterSource'> | undefined): void {
    this.#stop()
    this.#source = undefined
    this.#isSilent = false
    if (!driver) return

    this.#source = driver.createMeterSource()
    this.#tellLayout()
    this.#followSight()
  }

  addPort(port: MeterPortLike): void {
    this.#ports.set(port, true)
    port.on('close', () => {
      this.#ports.delete(port)
      this.#followSight()
    })
    port.on('message', ({ data }) => {
      if (!this.#ports.has(port)) return
      this.#ports.set(port, data === true)
      this.#followSight()
    })
    port.start()
    if (this.#source) this.#send(port, this.#layoutMessage())
    this.#followSight()
  }

  /** One rate for everybody: the last to ask sets it. */
  setRate(fps: number): void {
    this.#fps = clamp(Math.round(fps), METER_MIN_FPS, METER_MAX_FPS)
    this.#source?.setRate(this.#fps)
    if (this.#pump) this.#startPump()
  }

  dispose(): void {
    this.attachDriver(undefined)
    for (const port of this.#ports.keys()) port.close()
    this.#ports.clear()
  }

  #followSight(): void {
    const source = this.#source
    if (!source?.supported) return
    if (![...this.#ports.values()].includes(true)) {
      if (this.#pump) this.#rest ??= setTimeout(() => this.#stop(), REST_AFTER_MS)
      return
    }
    clearTimeout(this.#rest)
    this.#rest = undefined
    if (this.#pump) return
    this.#newestAt = performance.now()
    source.start(this.#fps, (values) => {
      this.#newest = values
      this.#newestAt = performance.now()
    })
    this.#startPump()
    this.#log.debug('Metering started', { slots: source.layout.slots.length, fps: this.#fps })
  }

  #stop(): void {
    this.#source?.stop()
    clearTimeout(this.#rest)
    this.#rest = undefined
    clearInterval(this.#pump)
    this.#pump = undefined
    this.#newest = undefined // it would show up under the next console's layout
  }

  #layoutMessage(): MeterPortMessage {
    return {
      type: 'layout',
      layout: this.#source?.layout ?? { version: 0, slots: [] },
      supported: this.#source?.supported ?? false,
      ...(this.#isSilent && { silent: true }),
    }
  }

  #startPump(): void {
    clearInterval(this.#pump)
    this.#pump = setInterval(() => this.#sendNewest(), 1000 / this.#fps)
  }

  #sendNewest(): void {
    const now = performance.now()
    if (now - this.#tickedAt > SLEPT_MS) this.#newestAt = now
    this.#tickedAt = now
    const isSilent = now - this.#newestAt > SILENT_AFTER_MS
    if (isSilent !== this.#isSilent) {
      this.#isSilent = isSilent
      this.#log[isSilent ? 'warn' : 'info'](isSilent ? 'No meter frames arrive' : 'Meter frames arrive again')
      this.#tellLayout()
    }
    const values = this.#newest
    if (!values || !this.#source) return
    this.#newest = undefined
    this.#seq += 1
    const frame = { type: 'frame', layoutVersion: this.#source.layout.version, seq: this.#seq, values } as const
    for (const [port, isWatching] of this.#ports) if (isWatching) this.#send(port, frame)
  }

  #tellLayout(): void {
    for (const port of this.#ports.keys()) this.#send(port, this.#layoutMessage())
  }

  #send(port: MeterPortLike, message: MeterPortMessage): void {
    try {
      port.postMessage(message)
    } catch {
      this.#ports.delete(port) // it has gone away without a word
    }
  }
}
