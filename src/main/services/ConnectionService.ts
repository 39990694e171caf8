import { type ConnectionState, linkHealth, RECONNECT_INTERVAL_MS } from '../../shared/domain/connection'
import { type ConnectionTarget, isSameDesk } from '../../shared/domain/console'
import type { ParamChange } from '../../shared/domain/params'
import type { Unsubscribe } from '../../shared/ipc/results'
import { Emitter } from '../../shared/utils/Emitter'
import { errorText } from '../../shared/utils/errorText'
import { type Patch, patched } from '../../shared/utils/patched'
import type { CategoryLogger } from '../logging/Logger'
import type { OfflineCacheRepository } from '../persistence/OfflineCacheRepository'
import type { ConsoleDriver } from '../protocol/consoleDriver'
import type { OscTransport } from '../transport/OscUdpTransport'
import { ConsoleReader, type RereadOptions } from './ConsoleReader'
import type { ConsoleStateCache } from './ConsoleStateCache'
import { ConsoleSilentError, isTimeout, plainConnectError } from './connectErrors'
import { OfflineCopy } from './OfflineCopy'
import { pause } from './pause'

export interface ConnectionServiceDeps {
  createTransport: () => OscTransport
  createDriver: (transport: OscTransport, target: ConnectionTarget) => ConsoleDriver | Promise<ConsoleDriver>
  cache: ConsoleStateCache
  offlineCache: Pick<OfflineCacheRepository, 'load' | 'save'>
  log: CategoryLogger
  /** Takes what the console reports; without it the cache does. */
  onInbound?: (changes: readonly ParamChange[]) => void
  /** Why a host can't answer from this computer. */
  networkHint?: (host: string) => string | undefined
  /** Whether this computer is on a network that reaches the host. */
  onNetwork?: (host: string) => boolean
  /** Whether a console that was given up on is connected again by itself. */
  autoReturn?: () => boolean
}

const DEFAULTS = {
  reconnectIntervalMs: RECONNECT_INTERVAL_MS,
  heartbeatIntervalMs: 1000,
  /** Misses in a row that declare the link lost. */
  heartbeatMaxMisses: 3,
  identifyTimeoutMs: 1500,
  /** Failed attempts after which a lost console counts as switched off. */
  lostLinkAttempts: 4,
  returnWatchMs: 5000,
  offlineCacheSaveMs: 5000,
  restReadRetryMs: 2000,
}

type ConnectionServiceOptions = Partial<typeof DEFAULTS>

/**
 * Keeps one console connected. Every `connect`, `disconnect` and giving up begins a new run and thereby ends the run
 * before; every link to a console within a run is a session. Whatever went on for an ended run or session stops at its
 * next step without touching anything.
 */
export class ConnectionService {
  readonly #deps: ConnectionServiceDeps
  readonly #options: typeof DEFAULTS
  readonly #states = new Emitter<ConnectionState>()
  readonly #sessions = new Emitter<ConsoleDriver | undefined>()
  readonly #offlineCopy: OfflineCopy
  readonly #farewells = new Emitter<void>()
  #state: ConnectionState = { status: 'idle' }
  #run = new AbortController()
  #session: Session | undefined

  constructor(deps: ConnectionServiceDeps, options: ConnectionServiceOptions = {}) {
    this.#deps = deps
    this.#options = { ...DEFAULTS, ...options }
    this.#offlineCopy = new OfflineCopy({
      cache: deps.cache,
      repository: deps.offlineCache,
      log: deps.log,
      isStillThere: () => this.isStillThere(),
      saveMs: this.#options.offlineCacheSaveMs,
    })
  }

  /** There from the moment the console has said what it has until its session ends: before, it would take no write. */
  get driver(): ConsoleDriver | undefined {
    return this.#session?.reader?.driver
  }

  getState(): ConnectionState {
    const stats = this.#session?.transport.getStats()
    return { ...this.#state, ...(stats && { stats }) }
  }

  onState(listener: (state: ConnectionState) => void): Unsubscribe {
    return this.#states.on(listener)
  }

  /** The driver once the first screen can be shown; undefined at the end of the session. */
  onSession(listener: (driver: ConsoleDriver | undefined) => void): Unsubscribe {
    return this.#sessions.on(listener)
  }

  /** The last moment to write to a console that is left on purpose. */
  onLeave(listener: () => void): Unsubscribe {
    return this.#farewells.on(listener)
  }

  /**
   * Done after the first attempt. A console that doesn't answer is tried again and again, since it may still be booting.
   * `prepare` is what has to be done before it can answer at all; whoever turns to another console need not wait for it.
   */
  async connect(target: ConnectionTarget, prepare?: () => Promise<unknown>): Promise<ConnectionState> {
    const { log } = this.#deps
    const run = this.#beginRun()
    await this.#tearDown(run)
    if (run.aborted) return this.getState()

    this.#patch({
      status: 'connecting',
      target,
      // Nobody may take the console asked for to be the one before it.
      identity: isSameDesk(this.#state.target, target) ? this.#state.identity : undefined,
      reconnectAttempt: 0,
      firstRead: true,
      lastError: undefined,
      networkHint: undefined,
      readIncomplete: undefined,
    })
    const { host, port } = target
    log.info('Connecting', { host, port })
    // The attempt says best why it fails, also when that is the preparation's fault.
    await prepare?.().catch(() => {})
    try {
      await this.#openSession(target, run)
    } catch (error) {
      if (run.aborted) return this.getState()
      log.warn('Connection attempt failed; will keep retrying', { host, message: errorText(error) })
      void this.#reconnect(target, run, plainConnectError(error))
    }
    return this.getState()
  }

  async disconnect(): Promise<void> {
    await this.#tearDown(this.#beginRun(), { save: true })
    // Every quit comes by here.
    if (this.#state.status !== 'idle') this.#deps.log.info('Disconnected by user')
  }

  /** Reads the whole console again: it may have changed without our hearing of it. */
  resync(reason: string, options?: RereadOptions): void {
    this.#session?.reader?.readAgain(reason, options)
  }

  /**
   * Whether the console that was read is still the one that answers: on a network with two consoles on one address,
   * what is kept could be the other's.
   */
  async isStillThere(): Promise<boolean> {
    const session = this.#session
    if (!session?.reader) return false
    const { driver } = session.reader
    const { heartbeatIntervalMs, heartbeatMaxMisses } = this.#options
    for (let tries = heartbeatMaxMisses; tries > 0 && !session.end.signal.aborted; tries--) {
      if (await driver.identify(heartbeatIntervalMs).catch(() => undefined)) return !session.end.signal.aborted
    }
    return false
  }

  /** From its beginning until all has been read that it changes, no scene may be saved. */
  setSceneLoading(isLoading: boolean): void {
    this.#session?.reader?.setSceneLoading(isLoading)
  }

  #beginRun(): AbortSignal {
    this.#run.abort()
    this.#run = new AbortController()
    return this.#run.signal
  }

  /** What was on the screen stays, but the status when a newer run has begun meanwhile. */
  async #tearDown(run: AbortSignal, { save = false, reason }: { save?: boolean; reason?: string } = {}): Promise<void> {
    this.#offlineCopy.cancelSave()
    if (this.driver) this.#farewells.emit()
    await this.#endSession(this.#session)
    if (save) await this.#offlineCopy.save()
    if (run.aborted || this.#state.status === 'idle') return
    this.#patch({
      status: 'disconnected',
      lastError: reason,
      latencyMs: undefined,
      sync: undefined,
      outdated: undefined,
      reconnectAttempt: undefined,
      networkHint: undefined,
    })
  }

  // ── Setting a session up ──────────────────────────────────────────────────────────────────────

  /** Done when the first screen can be shown. When it fails, it has ended all that it began. */
  async #openSession(target: ConnectionTarget, run: AbortSignal): Promise<void> {
    run.throwIfAborted()
    const transport = this.#deps.createTransport()
    const session: Session = { transport, end: new AbortController(), stops: [], misses: 0 }
    this.#session = session
    try {
      await this.#setUp(session, target)
    } catch (error) {
      await this.#endSession(session)
      throw error
    }
  }

  async #setUp(session: Session, target: ConnectionTarget): Promise<void> {
    const { cache, createDriver, log } = this.#deps
    const { signal } = session.end
    await session.transport.open(target)
    signal.throwIfAborted()

    const driver = await createDriver(session.transport, target)
    session.stops.push(() => driver.dispose())
    signal.throwIfAborted()
    const identity = await driver.identify(this.#options.identifyTimeoutMs).catch((error) => {
      throw isTimeout(error) ? new ConsoleSilentError(error) : error
    })
    signal.throwIfAborted()
    log.info('Console identified', { ...identity })

    if (this.#offlineCopy.turnTo(identity.serial)) this.#patch({ firstRead: true })
    await this.#offlineCopy.load(signal)
    const topology = await driver.loadTopology()
    signal.throwIfAborted()
    const reader = new ConsoleReader({
      driver,
      signal,
      log,
      show: (known) => {
        if (!signal.aborted) this.#patch(known)
      },
      retryMs: this.#options.restReadRetryMs,
    })
    session.reader = reader
    cache.setTopology(topology)

    const takeChanges = this.#deps.onInbound ?? ((changes) => cache.apply(changes, 'console'))
    session.stops.push(
      driver.onChanges(takeChanges),
      driver.onSubscriptionContention((subscriptionContended) => {
        this.#patch({ subscriptionContended })
        // Meanwhile the other client was told.
        if (!subscriptionContended) reader.missChanges()
      }),
      driver.onOtherConsole((other) => void this.#leaveSharedAddress(other)),
      cache.onBatch(() => this.#offlineCopy.saveSoon()),
    )
    // Before any read: what is changed at the console while we read must still arrive.
    driver.startSubscription()
    // A new driver reports contention only when it finds some: the last one's finding would stand for ever.
    this.#patch({
      status: 'syncing',
      identity,
      topology,
      sync: { done: 0, total: 0 },
      subscriptionContended: undefined,
    })
    await reader.readFirstScreen()

    this.#startHeartbeat(session, reader, target)
    this.#patch({
      status: 'connected',
      connectedAt: Date.now(),
      missedHeartbeats: 0,
      reconnectAttempt: 0,
      linkHealth: undefined,
      lastError: undefined,
      networkHint: undefined,
    })
    signal.throwIfAborted() // whoever heard of it may have disconnected
    this.#sessions.emit(driver)
    void reader.readRest()
  }

  async #endSession(session: Session | undefined): Promise<void> {
    if (!session) return
    session.end.abort()
    const wasLive = this.#session === session && session.reader !== undefined
    if (this.#session === session) this.#session = undefined
    for (const stop of session.stops.splice(0).reverse()) stop()
    if (wasLive) this.#sessions.emit(undefined)
    await session.transport.close()
  }

  // ── Link health ───────────────────────────────────────────────────────────────────────────────

  #startHeartbeat(session: Session, reader: ConsoleReader, target: ConnectionTarget): void {
    const { heartbeatIntervalMs } = this.#options
    // The wall clock, since a monotonic one stops while the computer sleeps.
    let lastTick = Date.now()
    const timer = setInterval(() => {
      const now = Date.now()
      if (Math.abs(now - lastTick) > TICK_GAP_INTERVALS * heartbeatIntervalMs) reader.missTime()
      lastTick = now
      void this.#beat(session, reader, target)
    }, heartbeatIntervalMs)
    session.stops.push(() => clearInterval(timer))
  }

  async #beat(session: Session, reader: ConsoleReader, target: ConnectionTarget): Promise<void> {
    const heard = () => session.transport.getStats().rxMessages
    const heardBefore = heard()
    const roundTripMs = await reader.driver.ping(this.#options.heartbeatIntervalMs).catch(() => undefined)
    if (session.end.signal.aborted) return // an answer that comes late says nothing about the next session

    const isAnswered = roundTripMs !== undefined
    // A network that loses datagrams loses heartbeats too: whatever arrives is a sign of life.
    const isSilent = !isAnswered && heard() === heardBefore
    session.misses = isSilent ? session.misses + 1 : 0
    if (!isAnswered) {
      reader.missChanges()
      session.lastMissedAt = Date.now()
      this.#deps.log.debug('Heartbeat missed', { misses: session.misses })
    }
    const { lastMissedAt, misses } = session
    const latencyMs = isAnswered ? smoothed(this.#state.latencyMs, roundTripMs) : this.#state.latencyMs
    this.#patch({
      latencyMs,
      missedHeartbeats: misses,
      linkHealth: linkHealth(latencyMs, misses, lastMissedAt, Date.now()),
    })
    if (isAnswered) reader.catchUp()
    if (misses >= this.#options.heartbeatMaxMisses) await this.#loseLink(session, target)
  }

  /** Nobody can tell which of the two sends a value, so none that we have can be trusted, nor any that would follow. */
  async #leaveSharedAddress(other: string | undefined): Promise<void> {
    const { cache, log } = this.#deps
    const { identity, target: { host = 'its address' } = {} } = this.#state
    log.warn('Another console answers at the address; disconnected', { host, other })
    const reason = `${other || 'Another console'} answers at ${host} in place of ${identity?.name || 'the console'}: two consoles share this address, and their settings would get mixed. Give each its own address, then connect again.`
    const run = this.#beginRun()
    cache.reset()
    this.#showRetrying(host, reason) // windows announce the end of a lost link, not that of a live one
    await this.#tearDown(run, { reason })
  }

  async #loseLink(session: Session, target: ConnectionTarget): Promise<void> {
    const run = this.#run.signal
    this.#deps.log.warn('Console link lost', { host: target.host })
    await this.#endSession(session)
    if (!run.aborted) await this.#reconnect(target, run, 'The console stopped answering.', { linkLost: true })
  }

  // ── Coming back ───────────────────────────────────────────────────────────────────────────────

  /** Only a console that was there before is ever given up. */
  async #reconnect(
    target: ConnectionTarget,
    run: AbortSignal,
    reason: string,
    { linkLost = false } = {},
  ): Promise<void> {
    const { log, onNetwork = () => true } = this.#deps
    const { host } = target
    this.#showRetrying(host, reason)
    let silent = 0
    while (await pause(this.#options.reconnectIntervalMs, run)) {
      const attempt = (this.#state.reconnectAttempt ?? 0) + 1
      this.#patch({ reconnectAttempt: attempt })
      // In a long outage the log must keep the entry that says when the link was lost.
      const isLogged = attempt <= 3 || attempt % 30 === 0
      if (isLogged) log.info('Reconnect attempt', { attempt, host })
      try {
        await this.#openSession(target, run)
        log.info('Reconnected; state resynchronised and subscription restored', { attempts: attempt })
        return
      } catch (error) {
        if (run.aborted) return
        // One that got as far as being read is there. And while this computer is off the network, it isn't the console
        // that went away.
        silent = this.#state.status !== 'syncing' && onNetwork(host) ? silent + 1 : 0
        if (linkLost && silent >= this.#options.lostLinkAttempts) return this.#giveUp(target)
        if (isLogged) log.warn('Reconnect attempt failed', { attempt, host, message: errorText(error) })
        this.#showRetrying(host, plainConnectError(error))
      }
    }
  }

  #showRetrying(host: string, lastError: string): void {
    this.#patch({
      status: 'reconnecting',
      lastError,
      latencyMs: undefined,
      sync: undefined,
      outdated: undefined,
      networkHint: this.#deps.networkHint?.(host),
    })
  }

  async #giveUp(target: ConnectionTarget): Promise<void> {
    const { autoReturn, log } = this.#deps
    const { identity } = this.#state
    const name = identity?.name || target.host || 'The console'
    const outlook = autoReturn?.() ? 'The app will reconnect when it is back on.' : 'Connect again when it is back on.'
    const run = this.#beginRun()
    await this.#tearDown(run, {
      save: true,
      reason: `${name} stopped answering (switched off or unplugged), so it was disconnected. ${outlook}`,
    })
    if (run.aborted) return
    log.warn('Console stayed silent; disconnected', { host: target.host, name })
    void this.#watchForReturn(target, identity?.serial, run)
  }

  /** Goes on while the preference is off, so that switching it on is enough. */
  async #watchForReturn(target: ConnectionTarget, serial: string | undefined, run: AbortSignal): Promise<void> {
    for (let look = 1; await pause(returnWatchDelay(look, this.#options.returnWatchMs), run); look++) {
      const isBack = this.#deps.autoReturn?.() && (await this.#answersAs(serial, target))
      if (run.aborted) return
      if (!isBack) continue
      this.#deps.log.info('Console is answering again; reconnecting', { host: target.host })
      await this.connect(target)
      return
    }
  }

  /** A different console at the address is left alone. */
  async #answersAs(serial: string | undefined, target: ConnectionTarget): Promise<boolean> {
    const transport = this.#deps.createTransport()
    let driver: ConsoleDriver | undefined
    try {
      await transport.open(target)
      driver = await this.#deps.createDriver(transport, target)
      const identity = await driver.identify(this.#options.identifyTimeoutMs)
      return serial === undefined || identity.serial === serial
    } catch {
      return false // still off
    } finally {
      driver?.dispose()
      await transport.close()
    }
  }

  #patch(patch: Patch<ConnectionState>): void {
    this.#state = patched(this.#state, patch)
    this.#states.emit(this.getState())
  }
}

/** One link to a console; its signal ends everything that was begun for it. */
interface Session {
  transport: OscTransport
  /** There once the console has said what it has. */
  reader?: ConsoleReader
  end: AbortController
  stops: Unsubscribe[]
  /** Heartbeats missed in a row. */
  misses: number
  lastMissedAt?: number
}

/** A longer gap between two heartbeats means that the computer slept. */
const TICK_GAP_INTERVALS = 5

/** To one decimal place. */
const smoothed = (held: number | undefined, measured: number): number =>
  Math.round((held === undefined ? measured : 0.8 * held + 0.2 * measured) * 10) / 10

const RETURN_QUICK_LOOKS = 60
const RETURN_SLOW_FACTOR = 6

/** A console that was packed away is not asked every few seconds all night. */
export const returnWatchDelay = (look: number, baseMs: number): number =>
  look <= RETURN_QUICK_LOOKS ? baseMs : baseMs * RETURN_SLOW_FACTOR
