import { CONNECT_AGAIN, type ConnectionState, RECONNECT_INTERVAL_MS } from '../../shared/domain/connection'
import { type ConnectionTarget, isSameDesk } from '../../shared/domain/console'
import type { ParamChange } from '../../shared/domain/params'
import type { Unsubscribe } from '../../shared/ipc/results'
import { Emitter } from '../../shared/utils/Emitter'
import { errorText } from '../../shared/utils/errorText'
import { type Patch, patched } from '../../shared/utils/patched'
import type { OfflineCacheRepository } from '../persistence/OfflineCacheRepository'
import type { ConsoleDriver } from '../protocol/consoleDriver'
import type { RereadOptions } from './ConsoleReader'
import { ConsoleSession, type ConsoleSessionDeps } from './ConsoleSession'
import { plainConnectError } from './connectErrors'
import { OfflineCopy } from './OfflineCopy'
import { pause } from './pause'

export interface ConnectionServiceDeps
  extends Pick<ConsoleSessionDeps, 'createTransport' | 'createDriver' | 'cache' | 'log' | 'isBeingSet'> {
  offlineCache: Pick<OfflineCacheRepository, 'load' | 'save'>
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
 * before; every link to a console within a run is a session. Whatever went on for an ended run stops at its next step
 * without touching anything.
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
  /** The last one; it may have ended. */
  #session: ConsoleSession | undefined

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

  /** There from the moment the console has said what it has until its session ends. */
  get driver(): ConsoleDriver | undefined {
    return this.#session?.driver
  }

  getState(): ConnectionState {
    const stats = this.#session?.stats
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
    this.#session?.readAgain(reason, options)
  }

  /**
   * Whether the console that was read is still the one that answers: on a network with two consoles on one address,
   * what is kept could be the other's.
   */
  async isStillThere(): Promise<boolean> {
    return (await this.#session?.isStillThere()) ?? false
  }

  /** Done when what may have been missed of late has been read, or that takes too long. */
  async caughtUp(): Promise<void> {
    await this.#session?.caughtUp()
  }

  /** From its beginning until all has been read that it changes, no scene may be saved. */
  setSceneLoading(isLoading: boolean): void {
    this.#session?.setSceneLoading(isLoading)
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
    await this.#session?.end()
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

  /** Done when the first screen can be shown. */
  async #openSession(target: ConnectionTarget, run: AbortSignal): Promise<void> {
    run.throwIfAborted()
    const { cache, onInbound = (changes) => cache.apply(changes, 'console') } = this.#deps
    this.#session = new ConsoleSession(
      {
        ...this.#deps,
        offlineCopy: this.#offlineCopy,
        takeChanges: onInbound,
        show: (state) => this.#patch(state),
        onReady: (driver) => this.#sessions.emit(driver),
        onLost: (sendError) => void this.#loseLink(target, run, sendError),
        onOtherConsole: (name) => void this.#leaveSharedAddress(name),
        onEnd: () => this.#sessions.emit(undefined),
      },
      this.#options,
    )
    await this.#session.open(target)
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

  async #loseLink(target: ConnectionTarget, run: AbortSignal, sendError: Error | undefined): Promise<void> {
    this.#deps.log.warn('Console link lost', { host: target.host })
    await this.#session?.end()
    const reason = sendError ? plainConnectError(sendError) : 'The console stopped answering.'
    if (!run.aborted) await this.#reconnect(target, run, reason, { linkLost: true })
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
    const reason = () => {
      const outlook = autoReturn?.() ? 'The app will reconnect when it is back on.' : CONNECT_AGAIN
      return `${name} stopped answering (switched off or unplugged), so it was disconnected. ${outlook}`
    }
    const run = this.#beginRun()
    await this.#tearDown(run, { save: true, reason: reason() })
    if (run.aborted) return
    log.warn('Console stayed silent; disconnected', { host: target.host, name })
    void this.#watchForReturn(target, identity?.serial, run, reason)
  }

  /** Goes on while the preference is off, so that switching it on is enough. */
  async #watchForReturn(
    target: ConnectionTarget,
    serial: string | undefined,
    run: AbortSignal,
    reason: () => string,
  ): Promise<void> {
    for (let look = 1; await pause(returnWatchDelay(look, this.#options.returnWatchMs), run); look++) {
      // Who has just switched it off would wait for a console that nobody connects.
      const lastError = reason()
      if (lastError !== this.#state.lastError) this.#patch({ lastError })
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

const RETURN_QUICK_LOOKS = 60
const RETURN_SLOW_FACTOR = 6

/** A console that was packed away is not asked every few seconds all night. */
export const returnWatchDelay = (look: number, baseMs: number): number =>
  look <= RETURN_QUICK_LOOKS ? baseMs : baseMs * RETURN_SLOW_FACTOR
