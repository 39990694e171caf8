import type { ConnectionState, SyncProgress } from '../../shared/domain/connection'
import type { LogData } from '../../shared/domain/logs'
import type { Patch } from '../../shared/utils/patched'
import type { CategoryLogger } from '../logging/Logger'
import type { ConsoleDriver, SyncReport, SyncTier } from '../protocol/consoleDriver'
import { pause } from './pause'

interface ConsoleReaderDeps {
  driver: ConsoleDriver
  /** Ends with the session. */
  signal: AbortSignal
  log: CategoryLogger
  /** Tells how well the console is known. */
  show: (known: Patch<Pick<ConnectionState, 'sync' | 'firstRead' | 'readIncomplete' | 'outdated'>>) => void
  /** From a failed read of the rest to the second attempt. */
  retryMs: number
}

export interface RereadOptions {
  /** Whether the screen tells how far it has got. */
  isShown?: boolean
}

/**
 * Reads the console of one session, and nobody else does: two reads at once lose each other's answers. What is asked
 * for during a read follows as one more, since the read may have passed what has changed.
 */
export class ConsoleReader {
  readonly driver: ConsoleDriver
  readonly #deps: Omit<ConsoleReaderDeps, 'driver'>
  /** From the start: a session begins with its first read. */
  #isReading = true
  // On the monotonic clock. A read that has succeeded brought all that was asked for or missed before it began.
  #readAt = Number.NEGATIVE_INFINITY
  #askedAt = Number.NEGATIVE_INFINITY
  #missedAt = Number.NEGATIVE_INFINITY
  #restsUntil = Number.NEGATIVE_INFINITY
  #isSceneLoading = false

  constructor({ driver, ...deps }: ConsoleReaderDeps) {
    this.driver = driver
    this.#deps = deps
  }

  /** What the first screen needs. Fails when the console doesn't answer. */
  async readFirstScreen(): Promise<void> {
    const begunAt = performance.now()
    await this.#sync([0])
    this.#readAt = begunAt
  }

  /** Screens stay locked on a part-read console until this has succeeded, or failed for good. */
  async readRest(): Promise<void> {
    const { retryMs, show, signal } = this.#deps
    let isRead = false
    for (let attempt = 1; !isRead && attempt <= REST_READ_ATTEMPTS; attempt++) {
      if (attempt > 1) {
        show({ sync: STARTING })
        if (!(await pause(retryMs, signal))) return
      }
      isRead = await this.#sync([1, 2]).then(
        () => true,
        (err) => this.#failed('Background sync failed', { err, attempt }),
      )
      if (signal.aborted) return
    }
    show({ sync: undefined, firstRead: undefined, readIncomplete: isRead ? undefined : true })
    this.#ended(isRead)
  }

  /** Reads everything again. Until that is done, no scene may be saved. */
  readAgain(reason: string, { isShown = true }: RereadOptions = {}): void {
    this.#askedAt = performance.now()
    this.#deps.show({ outdated: this.#isOutdated })
    if (!this.#isReading) void this.#readAll(reason, isShown)
  }

  /** While a scene is loaded at the console, it changes more than it tells. Whoever says so asks for the reads. */
  setSceneLoading(isLoading: boolean): void {
    this.#isSceneLoading = isLoading
    this.#deps.show({ outdated: this.#isOutdated })
  }

  /** Changes may have got lost on their way. The next quiet moment of the link makes them good. */
  missChanges(): void {
    this.#missedAt = performance.now()
  }

  /** The computer slept, or was held up. A read that went on then may be what held it up: another must not follow at once. */
  missTime(): void {
    if (this.#isReading) this.missChanges()
    else this.readAgain('heartbeat gap')
  }

  /**
   * The link is quiet. The state shows nothing of a read for missed changes: on a network that goes on losing
   * datagrams, hardly a scene could be saved.
   */
  catchUp(): void {
    if (!this.#isBehind || this.#isReading || performance.now() < this.#restsUntil) return
    void this.#readAll('changes may have been missed')
  }

  /**
   * For whoever saves a scene, and can't wait for a quiet moment. On a network that goes on losing datagrams he would wait
   * for ever: after a while he takes what is known by then.
   */
  async caughtUp(): Promise<void> {
    const { signal } = this.#deps
    // Before any heartbeat has failed.
    if (!this.#isBehind && this.driver.wasSilentSince(this.#readAt)) this.missChanges()
    const missedAt = this.#missedAt
    const deadline = performance.now() + CATCH_UP_LIMIT_MS
    while (missedAt > this.#readAt && !signal.aborted && performance.now() < deadline) {
      if (!this.#isReading) void this.#readAll('changes may have been missed')
      await pause(LOOK_MS, signal)
    }
  }

  get #isBehind(): boolean {
    return this.#isAsked || this.#missedAt > this.#readAt
  }

  get #isAsked(): boolean {
    return this.#askedAt > this.#readAt
  }

  get #isOutdated(): true | undefined {
    return this.#isSceneLoading || this.#isAsked || undefined
  }

  async #readAll(reason: string, isShown = false): Promise<void> {
    const { log, show, signal } = this.#deps
    this.#isReading = true
    const begunAt = performance.now()
    log.info('Re-reading the console', { reason })
    if (isShown) show({ sync: STARTING })
    // It carries only what changes while it is alive.
    this.driver.startSubscription()
    const report = await this.#sync([0, 1, 2], isShown).catch((err) => this.#failed('Re-read failed', { err }))
    if (signal.aborted) return
    const isRead = report !== false
    if (isRead) this.#readAt = begunAt
    const endedAt = performance.now()
    const hasFound = isRead && report.changed > 0
    this.#restsUntil = hasFound ? endedAt : endedAt + Math.min(endedAt - begunAt, REST_MAX_MS)
    show({ sync: undefined, outdated: this.#isOutdated, ...(isRead && { readIncomplete: undefined }) })
    this.#ended(isRead)
  }

  /** What was asked for meanwhile follows at once, unless the read failed: then it waits until the console answers. */
  #ended(isRead: boolean): void {
    this.#isReading = false
    if (isRead && this.#isAsked) void this.#readAll('asked for during a read')
  }

  #failed(message: string, data: LogData): false {
    const { log, signal } = this.#deps
    if (!signal.aborted) log.warn(message, data)
    return false
  }

  async #sync(priorities: readonly SyncTier[], isShown = true): Promise<SyncReport> {
    const { show, signal } = this.#deps
    const onProgress = (sync: SyncProgress) => show({ sync })
    const report = await this.driver.sync({ priorities, signal, ...(isShown && { onProgress }) })
    signal.throwIfAborted()
    return report
  }
}

const LOOK_MS = 25
/** Nobody can load another scene meanwhile. */
const CATCH_UP_LIMIT_MS = 4000
const STARTING = { done: 0, total: 0 }
const REST_READ_ATTEMPTS = 2

/**
 * On a link so slow that a read costs heartbeats, one read for missed changes would follow the other: after one that
 * has found none, it rests for as long as that took, and no longer than this.
 */
const REST_MAX_MS = 30_000
