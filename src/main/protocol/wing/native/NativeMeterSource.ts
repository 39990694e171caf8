import { createSocket, type Socket as UdpSocket } from 'node:dgram'
import { connect, type Socket as TcpSocket } from 'node:net'
import type { MeterLayout } from '../../../../shared/domain/meters'
import type { CategoryLogger } from '../../../logging/Logger'
import { ipv4Host } from '../../../transport/ipv4Host'
import type { MeterFrameListener, MeterSource } from '../../consoleDriver'
import { buildMeterPlan, type MeterPlan, parseMeterPacket } from './meterPlan'
import { NRP_CHANNEL, NrpEncoder } from './nrpFraming'

/** Where the console speaks its native protocol, over TCP. */
export interface NativeEndpoint {
  host: string
  port: number
}

export interface NativeMeterOptions {
  /** The console stops a report 5 s after its last renewal. */
  renewMs?: number
  reconnectMs?: number
  connectTimeoutMs?: number
  /** Without a frame for longer than this the whole request is sent again. */
  staleMs?: number
  /** Frames got lost on their way, and with them whatever else the console has sent in that moment. */
  onGap?: () => void
}

/** So long without a frame: three were due. */
const GAP_MS = 100
/** If they were only held up, they arrive all at once. */
const AT_ONCE_MS = 10

/** Where no native endpoint is known: the windows then show that there are no meters. */
export class UnavailableMeterSource implements MeterSource {
  readonly supported = false

  constructor(readonly layout: MeterLayout) {}

  start(): void {}
  setRate(): void {}
  stop(): void {}
}

/** Asks for meters over TCP and receives them over UDP, for as long as it runs. */
export class WingNativeMeterSource implements MeterSource {
  readonly supported = true
  readonly #plan: MeterPlan
  readonly #options: Required<NativeMeterOptions>
  /** Two sources on one console tell their frames apart by it. */
  readonly #reportId = 1 + Math.floor(Math.random() * 0x7ffffffe)
  #run: Run | undefined
  #framesReceived = 0
  #lastFrameAt = 0

  constructor(
    readonly layout: MeterLayout,
    private readonly endpoint: NativeEndpoint,
    private readonly log: CategoryLogger,
    options: NativeMeterOptions = {},
  ) {
    this.#plan = buildMeterPlan(layout)
    this.#options = {
      renewMs: 2000,
      reconnectMs: 2000,
      connectTimeoutMs: 3000,
      staleMs: 3000,
      onGap: () => {},
      ...options,
    }
  }

  /** The console chooses its rate. */
  start(_fps: number, onFrame: MeterFrameListener): void {
    this.stop()
    const udp = createSocket('udp4')
    const run: Run = {
      onFrame,
      udp,
      udpPort: 0,
      latest: [],
      renewal: setInterval(() => this.#renew(run), this.#options.renewMs),
    }
    this.#run = run

    udp.on('error', (err) => {
      if (run !== this.#run) return
      if (run.udpPort > 0) this.log.warn('Meter UDP socket error', { err })
      else this.log.error('Meter UDP socket failed', { err })
    })
    udp.on('message', (bytes) => this.#receive(run, bytes))
    udp.bind(0, () => {
      if (run !== this.#run) return
      run.udpPort = udp.address().port
      this.#connect(run)
    })
  }

  setRate(): void {}

  stop(): void {
    const run = this.#run
    if (!run) return
    this.#run = undefined
    clearInterval(run.renewal)
    clearTimeout(run.reconnection)
    run.link?.tcp.destroy()
    run.udp.close()
  }

  /** For diagnostics; the time is monotonic, in ms. */
  stats() {
    return {
      framesReceived: this.#framesReceived,
      lastFrameAt: this.#lastFrameAt,
      udpPort: this.#run?.udpPort ?? 0,
      reportId: this.#reportId,
    }
  }

  #connect(run: Run): void {
    const { host, port } = this.endpoint
    const tcp = connect({ host: ipv4Host(host), port, family: 4, noDelay: true })
    const link: Link = { tcp, encoder: new NrpEncoder(), connected: false }
    run.link = link
    tcp.setTimeout(this.#options.connectTimeoutMs, () => tcp.destroy(new Error('Native protocol connect timeout')))
    tcp.on('connect', () => {
      tcp.setTimeout(0)
      link.connected = true
      run.isDown = false
      // It begins anew whenever somebody looks at meters again.
      this.log[this.#framesReceived === 0 ? 'info' : 'debug']('Native meter link connected', {
        host,
        port,
        udpPort: run.udpPort,
      })
      this.#request(run, link)
    })
    tcp.resume() // what the console says here is none of our business, but it has to be read
    tcp.on('error', ({ message }) => this.log.debug('Native meter link error', { message }))
    tcp.on('close', () => {
      if (run !== this.#run) return
      delete run.link
      const inMs = this.#options.reconnectMs
      // Once for each failure: a console that refuses its meters all night would push everything else out of the log.
      this.log[run.isDown ? 'debug' : 'warn']('Native meter link closed; retrying', { inMs })
      run.isDown = true
      run.reconnection = setTimeout(() => this.#connect(run), inMs)
    })
  }

  #renew(run: Run): void {
    const { link } = run
    if (!link?.connected) return
    if (performance.now() - this.#lastFrameAt <= this.#options.staleMs) {
      send(link, this.#plan.renewPayload(this.#reportId))
      return
    }
    // The console restarted, or the request got lost.
    this.log.info('No meter frames recently; re-sending meter request')
    this.#request(run, link)
  }

  #request(run: Run, link: Link): void {
    send(link, this.#plan.requestPayload(run.udpPort, this.#reportId))
    this.#lastFrameAt = performance.now()
  }

  #receive(run: Run, bytes: Uint8Array): void {
    const packet = parseMeterPacket(bytes)
    if (run !== this.#run || packet?.reportId !== this.#reportId) return
    const now = performance.now()
    run.latest = [...run.latest.slice(-3), now]
    const [before = now, first = now, , third = first] = run.latest
    if (first - before > GAP_MS && third - first > AT_ONCE_MS) this.#options.onGap()
    this.#lastFrameAt = now
    if (this.#framesReceived++ === 0) {
      this.log.info('Receiving native meter frames', { words: packet.words.length, expected: this.#plan.wordCount })
    }
    run.onFrame(this.#plan.decode(packet.words))
  }
}

/** One start: callbacks of an earlier one find that they are no longer the current run. */
interface Run {
  onFrame: MeterFrameListener
  udp: UdpSocket
  /** 0 until bound. */
  udpPort: number
  /** When the latest frames came. */
  latest: number[]
  renewal: NodeJS.Timeout
  reconnection?: NodeJS.Timeout
  link?: Link
  isDown?: boolean
}

interface Link {
  tcp: TcpSocket
  encoder: NrpEncoder
  connected: boolean
}

/** Every request leaves the stream switched back to the audio engine's channel. */
function send({ tcp, encoder }: Link, payload: number[]): void {
  tcp.write(Buffer.concat([encoder.encode(NRP_CHANNEL.meters, payload), encoder.encode(NRP_CHANNEL.audioEngine, [])]))
}
