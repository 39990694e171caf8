import { type ConnectionState, linkHealth } from '../../shared/domain/connection'
import type { ConnectionTarget } from '../../shared/domain/console'
import type { ParamChange } from '../../shared/domain/params'
import type { Unsubscribe } from '../../shared/ipc/results'
import type { Patch } from '../../shared/utils/patched'
import type { CategoryLogger } from '../logging/Logger'
import type { ConsoleDriver } from '../protocol/consoleDriver'
import { type OscTransport, StandstillError } from '../transport/OscUdpTransport'
import { ConsoleReader, type RereadOptions } from './ConsoleReader'
import type { ConsoleStateCache } from './ConsoleStateCache'
import { ConsoleSilentError, isTimeout } from './connectErrors'
import type { OfflineCopy } from './OfflineCopy'
import { pause } from './pause'

export interface ConsoleSessionDeps {
  createTransport: () => OscTransport
  createDriver: (transport: OscTransport, target: ConnectionTarget) => ConsoleDriver | Promise<ConsoleDriver>
  cache: ConsoleStateCache
  offlineCopy: OfflineCopy
  log: CategoryLogger
  /** Whether a scene, or whatever else takes many messages, is on its way. */
  isBeingSet?: () => boolean
  takeChanges: (changes: readonly ParamChange[]) => void
  /** Tells how the session stands; never once it has ended. */
  show: (state: Patch<ConnectionState>) => void
  /** The first screen can be shown. */
  onReady: (driver: ConsoleDriver) => void
  /** The console has stopped answering. The session goes on until somebody ends it. */
  onLost: (sendError: Error | undefined) => void
  onOtherConsole: (name: string | undefined) => void
  /** A session in which the console had said what it has is over. */
  onEnd: () => void
}

export interface ConsoleSessionOptions {
  heartbeatIntervalMs: number
  /** Misses in a row that declare the link lost. */
  heartbeatMaxMisses: number
  identifyTimeoutMs: number
  restReadRetryMs: number
}

/** One link to a console, from the first question to its end. It is opened once. */
export class ConsoleSession {
  readonly #deps: ConsoleSessionDeps
  readonly #options: ConsoleSessionOptions
  readonly #transport: OscTransport
  /** Ends everything that was begun for this session. */
  readonly #end = new AbortController()
  readonly #stops: Unsubscribe[] = []
  /** There once the console has said what it has. */
  #reader: ConsoleReader | undefined
  #latencyMs: number | undefined
  /** Heartbeats missed in a row. */
  #misses = 0
  #lastMissedAt: number | undefined
  /** Why this computer could send nothing of late, and how much that was. */
  #sendError: Error | undefined
  #unsent = 0

  constructor(deps: ConsoleSessionDeps, options: ConsoleSessionOptions) {
    this.#deps = deps
    this.#options = options
    this.#transport = deps.createTransport()
    this.#stops.push(this.#transport.onError((error) => this.#couldNotSend(error)))
  }

  /** There from the moment the console has said what it has until the end: before, it would take no write. */
  get driver(): ConsoleDriver | undefined {
    return this.#isOver ? undefined : this.#reader?.driver
  }

  get stats(): ConnectionState['stats'] {
    return this.#isOver ? undefined : this.#transport.getStats()
  }

  /** Done when the first screen can be shown. When it fails, the session has ended. */
  async open(target: ConnectionTarget): Promise<void> {
    try {
      await this.#setUp(target)
    } catch (error) {
      await this.end()
      throw error
    }
  }

  async end(): Promise<void> {
    const wasLive = this.driver !== undefined
    this.#sendsAgain()
    this.#end.abort()
    for (const stop of this.#stops.splice(0).reverse()) stop()
    if (wasLive) this.#deps.onEnd()
    await this.#transport.close()
  }

  /** Whether the console that was read is still the one that answers. */
  async isStillThere(): Promise<boolean> {
    const { heartbeatIntervalMs, heartbeatMaxMisses } = this.#options
    for (let tries = heartbeatMaxMisses; tries > 0 && this.driver; tries--) {
      if (await this.driver.identify(heartbeatIntervalMs).catch(() => undefined)) return !this.#isOver
    }
    return false
  }

  async caughtUp(): Promise<void> {
    await this.#reader?.caughtUp()
  }

  readAgain(reason: string, options?: RereadOptions): void {
    this.#reader?.readAgain(reason, options)
  }

  setSceneLoading(isLoading: boolean): void {
    this.#reader?.setSceneLoading(isLoading)
  }

  get #isOver(): boolean {
    return this.#end.signal.aborted
  }

  async #setUp(target: ConnectionTarget): Promise<void> {
    const { cache, createDriver, log, offlineCopy, onOtherConsole, onReady, takeChanges } = this.#deps
    const { signal } = this.#end
    await this.#transport.open(target)
    signal.throwIfAborted()

    const driver = await createDriver(this.#transport, target)
    this.#stops.push(() => driver.dispose())
    signal.throwIfAborted()
    const identity = await driver.identify(this.#options.identifyTimeoutMs).catch((error) => {
      throw this.#sendError ?? (isTimeout(error) ? new ConsoleSilentError(error) : error)
    })
    signal.throwIfAborted()
    log.info('Console identified', { ...identity })

    const isOther = offlineCopy.turnTo(identity.serial)
    if (isOther) this.#show({ firstRead: true })
    // What pages press before they have heard of it is meant for the console before, and must find none.
    const heard = isOther && pause(PAGE_DELAY_MS, signal)
    await offlineCopy.load(signal)
    const topology = await driver.loadTopology()
    await heard
    signal.throwIfAborted()
    const reader = new ConsoleReader({
      driver,
      signal,
      log,
      show: (known) => this.#show(known),
      retryMs: this.#options.restReadRetryMs,
    })
    this.#reader = reader
    cache.setTopology(topology)

    this.#stops.push(
      driver.onChanges(takeChanges),
      driver.onSubscriptionContention((subscriptionContended) => {
        this.#show({ subscriptionContended })
        // The other client was told, and goes on being told until this is over.
        reader.missChanges()
      }),
      driver.onGap(() => reader.missChanges()),
      driver.onOtherConsole(onOtherConsole),
      cache.onBatch(() => offlineCopy.saveSoon()),
    )
    // Before any read: what is changed at the console while we read must still arrive.
    driver.startSubscription()
    // A new driver reports contention only when it finds some: the last one's finding would stand for ever.
    this.#show({
      status: 'syncing',
      identity,
      topology,
      sync: { done: 0, total: 0 },
      subscriptionContended: undefined,
    })
    await reader.readFirstScreen()

    this.#startHeartbeat(reader)
    this.#show({
      status: 'connected',
      connectedAt: Date.now(),
      missedHeartbeats: 0,
      reconnectAttempt: 0,
      linkHealth: undefined,
      lastError: undefined,
      networkHint: undefined,
    })
    signal.throwIfAborted() // whoever heard of it may have disconnected
    onReady(driver)
    void reader.readRest()
  }

  #startHeartbeat(reader: ConsoleReader): void {
    const { heartbeatIntervalMs } = this.#options
    // The wall clock, since a monotonic one stops while the computer sleeps.
    let lastTick = Date.now()
    const timer = setInterval(() => {
      const now = Date.now()
      if (Math.abs(now - lastTick) > TICK_GAP_INTERVALS * heartbeatIntervalMs) reader.missTime()
      lastTick = now
      void this.#beat(reader)
    }, heartbeatIntervalMs)
    this.#stops.push(() => clearInterval(timer))
  }

  async #beat(reader: ConsoleReader): Promise<void> {
    const heard = () => this.#transport.getStats().rxMessages
    const heardBefore = heard()
    const roundTripMs = await reader.driver.ping(this.#options.heartbeatIntervalMs).catch(() => undefined)
    if (this.#isOver) return

    const isAnswered = roundTripMs !== undefined
    // A network that loses datagrams loses heartbeats too: whatever arrives is a sign of life.
    const isSilent = !isAnswered && heard() === heardBefore
    this.#misses = isSilent ? this.#misses + 1 : 0
    if (isAnswered) this.#latencyMs = smoothed(this.#latencyMs, roundTripMs)
    else {
      reader.missChanges()
      this.#lastMissedAt = Date.now()
      this.#deps.log.debug('Heartbeat missed', { misses: this.#misses })
    }
    this.#show({
      latencyMs: this.#latencyMs,
      missedHeartbeats: this.#misses,
      linkHealth: linkHealth(this.#latencyMs, this.#misses, this.#lastMissedAt, Date.now()),
    })
    if (isAnswered) {
      this.#sendsAgain()
      reader.catchUp()
    }
    if (this.#misses >= this.#options.heartbeatMaxMisses) this.#deps.onLost(this.#sendError)
  }

  /** Off the network every datagram fails: the first and their number tell enough. */
  #couldNotSend(error: Error): void {
    if (error instanceof StandstillError) {
      // The rest would open microphones that somebody has muted at the console meanwhile: he is asked first, as after an outage.
      if (this.driver && this.#deps.isBeingSet?.()) this.#deps.onLost(error)
      return
    }
    this.#sendError = error
    // Before that, the attempt fails with this error, and whoever makes it logs it.
    if (this.#unsent++ === 0 && this.driver) this.#deps.log.warn('This computer can’t send', { message: error.message })
  }

  #sendsAgain(): void {
    if (this.#unsent > 0 && this.driver) this.#deps.log.info('Messages that could not be sent', { count: this.#unsent })
    this.#sendError = undefined
    this.#unsent = 0
  }

  #show(state: Patch<ConnectionState>): void {
    if (!this.#isOver) this.#deps.show(state)
  }
}

/** Long enough for a tablet on a busy network. */
const PAGE_DELAY_MS = 500

/** A longer gap between two heartbeats means that the computer slept. */
const TICK_GAP_INTERVALS = 5

/** To one decimal place. */
const smoothed = (held: number | undefined, measured: number): number =>
  Math.round((held === undefined ? measured : 0.8 * held + 0.2 * measured) * 10) / 10
