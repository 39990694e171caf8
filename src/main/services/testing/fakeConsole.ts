import type { ConnectionTarget, ConsoleIdentity } from '../../../shared/domain/console'
import type { ParamChange, ParamDescriptor, ParamKey, ParamValue, ParamValues } from '../../../shared/domain/params'
import { Emitter } from '../../../shared/utils/Emitter'
import type { ConsoleDriver, ConsoleLibrary, SyncTier, WriteMode } from '../../protocol/consoleDriver'
import { WING_DEFAULT_TOPOLOGY } from '../../protocol/wing/topology'
import type { OscTransport } from '../../transport/OscUdpTransport'
import { pause } from '../pause'

/** A console behind the driver contract. Its fields are its switches: a test changes them while it runs. */
export class FakeConsole {
  /** Nothing is answered while it is off. */
  isOn = true
  /** How long each answer takes. */
  answerMs = 0
  /** So many of the next reads fail part-way. */
  failingReads = 0
  /** The console that answers in its place. */
  replacedBy: FakeConsole | undefined
  identity: ConsoleIdentity
  topology = WING_DEFAULT_TOPOLOGY
  /** What the console holds. Other keys are unknown to it. */
  readonly values: Map<ParamKey, ParamValue>
  readonly readOnly = new Set<ParamKey>()
  resetValues = new Map<ParamKey, ParamValue>()
  library?: ConsoleLibrary

  /** The tiers of each read. */
  readonly reads: SyncTier[][] = []
  readonly writes: { mode: WriteMode; changes: ParamChange[] }[] = []
  readonly #sessions = new Set<Emitter<readonly ParamChange[]>>()
  readonly #subscribers = new Set<Emitter<readonly ParamChange[]>>()
  readonly #contention = new Emitter<boolean>()

  constructor(serial: string, values: ParamValues = {}) {
    this.identity = { family: 'wing', name: serial, model: 'ngc-full', serial, firmware: '3.1', ip: '10.0.0.1' }
    this.values = new Map(Object.entries(values) as [ParamKey, ParamValue][])
  }

  /** How many drivers are alive. */
  get sessions(): number {
    return this.#sessions.size
  }

  /** Somebody moves a control at the desk. */
  turn(key: ParamKey, value: ParamValue): void {
    this.values.set(key, value)
    for (const subscriber of this.#subscribers) subscriber.emit([{ key, value }])
  }

  reportContention(contended: boolean): void {
    this.#contention.emit(contended)
  }

  createDriver = (): ConsoleDriver => {
    const changes = new Emitter<readonly ParamChange[]>()
    const others = new Emitter<string | undefined>()
    const contentionStops: (() => void)[] = []
    const life = new AbortController()
    this.#sessions.add(changes)

    const answered = async (timeoutMs = 1000, signal?: AbortSignal) => {
      const until = signal ? AbortSignal.any([life.signal, signal]) : life.signal
      await pause(Math.min(this.answerMs, timeoutMs), until)
      const isSilent = !this.isOn || this.answerMs > timeoutMs
      if (isSilent) await pause(Math.max(0, timeoutMs - this.answerMs), until)
      until.throwIfAborted()
      if (isSilent) throw Object.assign(new Error(`No reply within ${timeoutMs} ms`), { name: 'WingTimeoutError' })
    }
    const tierOf = (key: ParamKey): SyncTier => (/\/(name|fader|mute)$/.test(key) ? 0 : 1)

    return {
      family: 'wing',
      ...(this.library && { library: this.library }),
      identify: async (timeoutMs) => {
        await answered(timeoutMs)
        return this.identity
      },
      ping: async (timeoutMs) => {
        await answered(timeoutMs)
        if (this.replacedBy) others.emit(this.replacedBy.identity.name)
        return this.answerMs
      },
      loadTopology: async () => {
        await answered()
        return this.topology
      },
      getTopology: () => this.topology,
      getDescriptors: () =>
        Array.from(this.values, ([key, value]): ParamDescriptor => {
          const type = { number: 'float', boolean: 'bool', string: 'string' } as const
          const kind = type[typeof value as keyof typeof type]
          return { key, type: kind, syncPriority: tierOf(key), snapshot: true, readOnly: this.readOnly.has(key) }
        }),
      hasParam: (key) => this.values.has(key),
      resetState: () => this.resetValues,
      sync: async ({ priorities = [0, 1, 2], signal, onProgress } = {}) => {
        this.reads.push([...priorities] as SyncTier[])
        onProgress?.({ done: 0, total: this.values.size })
        await answered(1000, signal)
        if (this.failingReads > 0) {
          this.failingReads--
          throw new Error('Console stopped responding during sync')
        }
        const read = Array.from(this.values, ([key, value]) => ({ key, value })).filter(({ key }) =>
          priorities.includes(tierOf(key)),
        )
        if (read.length > 0) changes.emit(read)
        return { requested: read.length, received: read.length, changed: 0, unsupported: [], durationMs: this.answerMs }
      },
      write: (given, mode) => {
        const sent = given.filter(({ key }) => this.values.has(key) && !this.readOnly.has(key))
        for (const { key, value } of sent) this.values.set(key, value)
        this.writes.push({ mode, changes: sent })
        return { sent: sent.length, skipped: given.filter((change) => !sent.includes(change)).map(({ key }) => key) }
      },
      allSent: async () => {},
      handledSince: () => false,
      hasConfirmed: () => false,
      toldOfHandSince: () => false,
      wasSilentSince: () => false,
      verifyWrites: async () => [],
      settled: async () => {},
      reachInputs: async () => {},
      refresh: (keys) => {
        for (const key of keys) {
          const value = this.values.get(key)
          if (value !== undefined) changes.emit([{ key, value }])
        }
      },
      startSubscription: () => void this.#subscribers.add(changes),
      stopSubscription: () => void this.#subscribers.delete(changes),
      onChanges: (listener) => changes.on(listener),
      tellNow: () => {},
      onOverruled: () => () => {},
      onDescriptorsChanged: () => () => {},
      onSubscriptionContention: (listener) => {
        const stop = this.#contention.on(listener)
        contentionStops.push(stop)
        return stop
      },
      onGap: () => () => {},
      onOtherConsole: (listener) => others.on(listener),
      createMeterSource: () => {
        const nothing = () => {}
        const layout = { version: 1, slots: [] }
        return { supported: false, layout, start: nothing, setRate: nothing, stop: nothing }
      },
      dispose: () => {
        this.#sessions.delete(changes)
        this.#subscribers.delete(changes)
        changes.clear()
        for (const stop of contentionStops) stop()
        life.abort(new Error('Driver disposed'))
      },
    }
  }
}

/** A network on which each host is a console, for `createTransport` and `createDriver`. */
export function fakeNetwork(consoles: Record<string, FakeConsole>) {
  const open = new Set<OscTransport>()
  const received = { messages: 0 }
  const sendErrors = new Emitter<Error>()
  const createTransport = (): OscTransport => {
    const transport: OscTransport = {
      get isOpen() {
        return open.has(transport)
      },
      open: async () => {
        await Promise.resolve()
        open.add(transport)
      },
      close: async () => {
        open.delete(transport)
        await Promise.resolve()
      },
      send: () => {},
      sendCoalesced: () => {},
      onMessage: () => () => {},
      onError: (listener) => sendErrors.on(listener),
      getStats: () => ({ txMessages: 0, rxMessages: received.messages, txBytes: 0, rxBytes: 0, droppedMessages: 0 }),
    }
    return transport
  }
  const createDriver = (_: OscTransport, { host }: ConnectionTarget): ConsoleDriver => {
    const console = consoles[host.toLowerCase()]
    if (!console) throw new Error(`Nobody lives at ${host}`)
    return console.createDriver()
  }
  return {
    createTransport,
    createDriver,
    /** What has come in, beside the answers that a driver waits for. */
    received,
    /** What this computer's own network says to each datagram. */
    sendErrors,
    /** Sockets that nobody has closed. */
    get openTransports() {
      return open.size
    },
  }
}
