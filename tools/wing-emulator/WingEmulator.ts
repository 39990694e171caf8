import { createSocket, type RemoteInfo, type Socket } from 'node:dgram'
import { WING_OSC } from '../../src/main/protocol/wing/requests'
import { WING_DEFAULT_TOPOLOGY } from '../../src/main/protocol/wing/topology'
import { WING_LIB } from '../../src/main/protocol/wing/WingLibrary'
import { resolveIPv4 } from '../../src/main/transport/ipv4Host'
import { decodeOsc, encodeOsc, type OscArg, type OscMessage, oscs } from '../../src/main/transport/oscCodec'
import { type ConsoleTopology, DEFAULT_WING_NATIVE_PORT, DEFAULT_WING_OSC_PORT } from '../../src/shared/domain/console'
import { Desk } from './Desk'
import { runFollowUps } from './followUps'
import { rtaWords, stripWords } from './meterWords'
import { NativeMeterServer } from './NativeMeterServer'
import { applyNodeWrite } from './nodeWrite'
import type { Leaf, LeafValue } from './ParameterTree'
import { EMULATOR_SHOW, type Show, ShowLibrary } from './ShowLibrary'
import { readWrite, reportLeaf } from './wire'

export interface WingEmulatorOptions {
  /** OSC, over UDP; 0 takes any free port. */
  port?: number
  /** The native protocol, over TCP; 0 takes any free port. Follows `port` when absent. */
  nativePort?: number
  host?: string
  name?: string
  serial?: string
  firmware?: string
  topology?: ConsoleTopology
  /** Every reply and notification leaves this much later. */
  latencyMs?: number
  /** The show that is open at the start; null opens none. */
  show?: Show | null
  /** Hears what is written over the network, as it comes in. */
  onWrite?: (address: string, value: LeafValue) => void
}

const EMULATOR_MODEL = 'wing-emulator'

const SUBSCRIPTION_MS = 10_000
const RECEIVED_KEPT = 10_000

interface Subscriber {
  readonly address: string
  readonly port: number
  /** On the monotonic clock. */
  readonly until: number
}

interface DropRule {
  readonly match: string
  left: number
}

/** A simulated console: answers on the network as a console does, and lets a program play the desk and the faults. */
export class WingEmulator {
  readonly #options: Required<WingEmulatorOptions>
  readonly #desk: Desk
  readonly #library: ShowLibrary
  readonly #meters: NativeMeterServer
  readonly #received: string[] = []
  readonly #dropRules: DropRule[] = []
  #socket: Socket | undefined
  #subscriber: Subscriber | undefined
  #paused = false

  constructor(options: WingEmulatorOptions = {}) {
    const port = options.port ?? DEFAULT_WING_OSC_PORT
    this.#options = {
      port,
      nativePort: port === DEFAULT_WING_OSC_PORT ? DEFAULT_WING_NATIVE_PORT : 0,
      host: '127.0.0.1',
      name: 'Emulator',
      serial: 'EMU-0001',
      firmware: '3.0.6-emu',
      topology: WING_DEFAULT_TOPOLOGY,
      latencyMs: 0,
      show: EMULATOR_SHOW,
      onWrite: () => {},
      ...options,
    }
    this.#desk = new Desk(this.#options.topology, (address, leaf) => this.#tell(address, leaf))
    this.#library = new ShowLibrary(this.#desk)
    this.#library.open(this.#options.show)
    runFollowUps(this.#desk)
    const { tree } = this.#desk
    this.#meters = new NativeMeterServer({
      socket: () => this.#socket,
      stripWords: (strip, t) => stripWords(tree, strip, t),
      rtaWords: (t) => rtaWords(tree, t),
    })
  }

  async start(): Promise<void> {
    const host = await resolveIPv4(this.#options.host)
    this.#socket = await bind(this.#options.port, host, (datagram, from) => this.#receive(datagram, from))
    try {
      await this.#meters.start(this.#options.nativePort, host)
    } catch (error) {
      await this.stop()
      throw error
    }
  }

  async stop(): Promise<void> {
    await this.#meters.stop()
    const socket = this.#socket
    this.#socket = undefined
    if (socket) await new Promise<void>((closed) => socket.close(closed))
  }

  /** 0 while the emulator is not started. */
  get port(): number {
    return this.#socket?.address().port ?? 0
  }

  /** Where meters are asked for; 0 while the emulator is not started. */
  get nativePort(): number {
    return this.#meters.port
  }

  /** The addresses of the latest messages that came in, oldest first. */
  get received(): readonly string[] {
    return this.#received
  }

  get libraryActions(): readonly string[] {
    return this.#library.actions
  }

  get meterRequests(): readonly string[] {
    return this.#meters.requests
  }

  getValue(address: string): LeafValue | undefined {
    return this.#desk.tree.leaves.get(address)?.value
  }

  hasSubscriber(): boolean {
    return this.#subscriber !== undefined && performance.now() < this.#subscriber.until
  }

  /** A change made at the desk. */
  surfaceSet(address: string, value: LeafValue): void {
    this.#leafAt(address)
    this.#desk.change(address, value, 'surface')
  }

  /** A change that nobody is told of. */
  silentSet(address: string, value: LeafValue): void {
    this.#leafAt(address).value = value
  }

  /** Takes nothing there from now on but what is set at the desk, like a console with another range. */
  refuse(address: string): void {
    this.#leafAt(address)
    this.#desk.fixed.add(address)
  }

  /** Opens a show at the desk, or closes it with null. */
  setShow(show: Show | null): void {
    this.#library.open(show)
  }

  /** An outage: nothing comes in and nothing goes out until it ends. */
  setPaused(paused: boolean): void {
    this.#paused = paused
    this.#meters.setPaused(paused)
  }

  /** What a reboot does to everybody who watches the meters. */
  dropNativeConnections(): void {
    this.#meters.dropConnections()
  }

  /** Loses the next writes whose address, or whose text for packed writes, contains `match`. */
  dropNextWrites(match: string, count = 1): void {
    if (count > 0) this.#dropRules.push({ match, left: count })
  }

  /** From now on everything arrives again. */
  dropNothing(): void {
    this.#dropRules.length = 0
  }

  #leafAt(address: string): Leaf {
    const leaf = this.#desk.tree.leaves.get(address)
    if (!leaf) throw new Error(`Unknown address ${address}`)
    return leaf
  }

  #receive(datagram: Buffer, from: RemoteInfo): void {
    if (this.#paused) return
    for (const message of readDatagram(datagram)) {
      if (message.args.length > 0 && this.#loses(message)) continue
      this.#record(message.address)
      this.#handle(message, from)
    }
  }

  #handle({ address, args }: OscMessage, from: RemoteInfo): void {
    const { tree } = this.#desk
    const [first] = args
    const leaf = tree.leaves.get(address)
    if (leaf) {
      if (address === CLOCK.time || address === CLOCK.date) leaf.value = CLOCK_TEXT[address](new Date())
      if (first) this.#write(address, readWrite(leaf, first))
      else this.#send(address, reportLeaf(address, leaf), from)
    } else if (address === WING_OSC.info) {
      this.#send(WING_OSC.statusReply, [oscs(this.#identity())], from)
    } else if (address === WING_OSC.subscribeOsc) {
      this.#subscriber = { address: from.address, port: from.port, until: performance.now() + SUBSCRIPTION_MS }
    } else if (address === '/' && first?.type === 's') {
      this.#send(WING_OSC.statusReply, [oscs(applyNodeWrite(this.#desk, first.value))], from)
    } else if (address === WING_LIB.node && (first?.value === '?' || first?.value === '#')) {
      this.#send(address, [oscs(this.#library.describe())], from)
    } else if (!first) {
      const children = tree.nodes.get(address)
      if (children) this.#send(address, children.map(oscs), from)
    }
  }

  #write(address: string, value: LeafValue): void {
    this.#options.onWrite(address, value)
    this.#desk.change(address, value, 'remote')
  }

  #tell(address: string, leaf: Leaf): void {
    if (this.#subscriber && this.hasSubscriber() && !this.#paused)
      this.#send(address, reportLeaf(address, leaf), this.#subscriber)
  }

  #send(address: string, args: OscArg[], to: { address: string; port: number }): void {
    const socket = this.#socket
    if (!socket) return
    const bytes = encodeOsc({ address, args })
    const { latencyMs } = this.#options
    if (latencyMs > 0) {
      setTimeout(() => {
        if (this.#socket === socket) socket.send(bytes, to.port, to.address)
      }, latencyMs)
    } else socket.send(bytes, to.port, to.address)
  }

  #loses({ address, args: [first] }: OscMessage): boolean {
    const text = address === '/' && first?.type === 's' ? first.value : address
    const at = this.#dropRules.findIndex(({ match }) => text.includes(match))
    const rule = this.#dropRules[at]
    if (!rule) return false
    if (--rule.left === 0) this.#dropRules.splice(at, 1)
    return true
  }

  #record(address: string): void {
    this.#received.push(address)
    if (this.#received.length > RECEIVED_KEPT) this.#received.splice(0, RECEIVED_KEPT / 2)
  }

  #identity(): string {
    const { host, name, serial, firmware } = this.#options
    return ['WING', host, name, EMULATOR_MODEL, serial, firmware].join(',')
  }
}

const CLOCK = { time: '/$stat/time', date: '/$stat/date' } as const

const twoDigits = (number: number) => String(number).padStart(2, '0')

const CLOCK_TEXT = {
  [CLOCK.time]: (now: Date) => [now.getHours(), now.getMinutes(), now.getSeconds()].map(twoDigits).join(':'),
  [CLOCK.date]: (now: Date) => [twoDigits(now.getDate()), twoDigits(now.getMonth() + 1), now.getFullYear()].join('.'),
}

/** Anything can arrive at an open port. */
function readDatagram(datagram: Buffer): OscMessage[] {
  try {
    return decodeOsc(datagram)
  } catch {
    return []
  }
}

async function bind(port: number, host: string, onDatagram: (datagram: Buffer, from: RemoteInfo) => void) {
  const socket = createSocket({
    type: 'udp4',
    // A remote that reads the whole console sends thousands of requests at a time.
    recvBufferSize: 1 << 20,
    // Everybody's address is numeric here: looking it up would put off each reply.
    lookup: (address, _options, found) => found(null, address, 4),
  })
  socket.on('message', onDatagram)
  try {
    await new Promise<void>((bound, failed) => {
      // Stays for good: a reply to somebody who has gone must not end the console.
      socket.on('error', failed)
      socket.bind(port, host, bound)
    })
  } catch (error) {
    socket.close()
    throw error
  }
  return socket
}
