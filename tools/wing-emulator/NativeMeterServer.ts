/*
 * Lets clients ask for meters over TCP and sends them the words as UDP datagrams at a fixed pace.
 * Each connection has a client record, which the request callbacks fill with a port and reports;
 * an interval reads these records and builds one frame for each report that has not expired. The
 * records go when the connection does. The values themselves come from the functions passed in, so
 * nothing here knows the parameter tree.
 */
import type { Socket as UdpSocket } from 'node:dgram'
import { type AddressInfo, createServer, type Server, type Socket } from 'node:net'
import { WORDS_PER_STRIP } from '../../src/main/protocol/wing/native/meterPlan'
import { NRP_CHANNEL, NrpDecoder } from '../../src/main/protocol/wing/native/nrpFraming'
import { RTA_BANDS } from '../../src/shared/domain/meters'
import { clamp } from '../../src/shared/utils/faderLaw'
import { readMeterRequests } from './meterRequests'
import type { MeteredStrip } from './meterWords'

const FRAME_MS = 25
const REPORT_MS = 5000

interface NativeMeterServerDeps {
  /** Frames leave from the console's OSC socket; none while it is closed. */
  socket: () => UdpSocket | undefined
  stripWords: (strip: MeteredStrip, t: number) => number[]
  rtaWords: (t: number) => number[]
}

interface Client {
  readonly address: string
  /** 0 until the client declares one. */
  udpPort: number
  /**
   * By the id that the client chose; asking again under the same id replaces the report.
   */
  readonly reports: Map<number, Report>
}

interface Report {
  readonly strips: readonly MeteredStrip[]
  readonly rta: boolean
  /** On the monotonic clock. */
  until: number
}

/** The console's meters: asked for over TCP, sent as datagrams for as long as the client renews what it asked for. */
export class NativeMeterServer {
  /** What clients declared and asked for, in words. */
  readonly requests: string[] = []
  readonly #deps: NativeMeterServerDeps
  readonly #clients = new Map<Socket, Client>()
  #server: Server | undefined
  #frames: NodeJS.Timeout | undefined
  #paused = false

  constructor(deps: NativeMeterServerDeps) {
    this.#deps = deps
  }

  /** 0 while nobody can connect. */
  get port(): number {
    return (this.#server?.address() as AddressInfo | null | undefined)?.port ?? 0
  }

  /**
   * The server and the interval are kept only once it listens, so a failed start rejects and
   * `port` stays 0.
   */
  async start(port: number, host: string): Promise<void> {
    const server = createServer((connection) => this.#accept(connection))
    await new Promise<void>((listening, failed) => {
      // Stays after the start, when `failed` no longer has an effect, because a server's 'error'
      // without a listener would end the process.
      server.on('error', failed)
      server.listen(port, host, listening)
    })
    this.#server = server
    this.#frames = setInterval(() => this.#sendFrames(), FRAME_MS)
  }

  async stop(): Promise<void> {
    clearInterval(this.#frames)
    const server = this.#server
    this.#server = undefined
    // Must come before the wait: `close` calls back only when every connection has ended.
    this.dropConnections()
    if (server) await new Promise((closed) => server.close(closed))
  }

  /**
   * Requests that arrive meanwhile are discarded, and reports go on ageing: after a pause of more
   * than 5 s they need a renewal.
   */
  setPaused(paused: boolean): void {
    this.#paused = paused
  }

  /** Clients have to connect and ask again. */
  dropConnections(): void {
    for (const connection of this.#clients.keys()) connection.destroy()
    // Cleared at once, as the 'close' events come later and frames would go out until then.
    this.#clients.clear()
  }

  #accept(connection: Socket): void {
    const address = connection.remoteAddress?.replace(/^::ffff:/, '') ?? '127.0.0.1'
    const client: Client = { address, udpPort: 0, reports: new Map() }
    this.#clients.set(connection, client)
    connection.on('close', () => this.#clients.delete(connection))
    connection.on('error', () => {}) // the connection closes, and that is all there is to do

    const read = readMeterRequests({
      onPort: (udpPort) => {
        client.udpPort = udpPort
        this.requests.push(`port=${udpPort}`)
      },
      onRenewal: (id) => {
        const report = client.reports.get(id)
        if (report) report.until = performance.now() + REPORT_MS
      },
      onCollection: (id, strips, rta) => {
        client.reports.set(id, { strips, rta, until: performance.now() + REPORT_MS })
        this.requests.push(`collection id=${id} strips=${strips.length}${rta ? ' rta' : ''}`)
      },
    })
    // One decoder for each connection, since a message can be spread over several chunks.
    const decoder = new NrpDecoder((channel, bytes) => {
      if (channel === NRP_CHANNEL.meters && !this.#paused) read(bytes)
    })
    connection.on('data', (chunk) => decoder.push(chunk))
  }

  #sendFrames(): void {
    const socket = this.#deps.socket()
    if (this.#paused || !socket) return
    const t = Date.now() / 1000
    for (const { address, udpPort, reports } of this.#clients.values()) {
      if (udpPort === 0) continue
      for (const [id, report] of reports) {
        // An expired report is skipped and not deleted, which lets a later renewal revive it.
        if (performance.now() <= report.until) socket.send(this.#buildFrame(id, report, t), udpPort, address)
      }
    }
  }

  #buildFrame(id: number, { strips, rta }: Report, t: number): Buffer {
    // Two strips with the analyser take 4 + 2 * (2 * 8 + 120) = 276 bytes. The memory is not
    // zeroed, so the word functions have to deliver exactly as many words as are counted here.
    const frame = Buffer.allocUnsafe(4 + 2 * (strips.length * WORDS_PER_STRIP + (rta ? RTA_BANDS : 0)))
    let at = frame.writeUInt32BE(id)
    const write = (word: number) => {
      // `writeInt16BE` throws outside the 16-bit range, so 40000 is sent as 32767.
      at = frame.writeInt16BE(clamp(Math.round(word), -32_768, 32_767), at)
    }
    for (const strip of strips) this.#deps.stripWords(strip, t).forEach(write)
    if (rta) this.#deps.rtaWords(t).forEach(write)
    return frame
  }
}
