import type { ParamChange, ParamKey, ParamValue } from '../../shared/domain/params'
import { fail, type IpcResult, ok } from '../../shared/ipc/results'
import { type PermissionPolicy, writableBy } from '../../shared/permissions/permissions'
import { sameValue } from '../../shared/utils/sameValue'
import type { CategoryLogger } from '../logging/Logger'
import type { ConsoleDriver } from '../protocol/consoleDriver'
import type { ConsoleStateCache } from './ConsoleStateCache'

/** A held control whose gesture never ends (a window reloaded mid-drag) is let go this long after its last move. */
const MAX_HOLD_MS = 15_000

/** A timer may fire a little before the clock says so. */
const TIMER_SLACK_MS = 10

/** The driver is there while a console has identified itself. */
export interface WritableConnection {
  readonly driver: Pick<ConsoleDriver, 'write' | 'refresh'> | undefined
}

export interface ParameterServiceOptions {
  /** How long after a release the console's echoes of the gesture still arrive. */
  releaseGraceMs?: number
  /** A monotonic clock: a change of the computer's time must not stretch a hold. */
  now?: () => number
}

/** Writes of users go out here, and what the console reports comes in here. */
export class ParameterService {
  readonly #connection: WritableConnection
  readonly #cache: ConsoleStateCache
  readonly #policy: () => PermissionPolicy
  readonly #log: CategoryLogger
  readonly #releaseGraceMs: number
  readonly #now: () => number
  /** Until when the console's own reports of a key are echoes to be dropped. */
  readonly #heldUntil = new Map<ParamKey, number>()
  /** The last report of each key that was dropped as an echo. */
  readonly #dropped = new Map<ParamKey, ParamValue>()
  /** Until when the steps of a gesture that has outlived its session are dropped: they are not meant for the next one. */
  readonly #strayUntil = new Map<ParamKey, number>()
  /** The driver of the session that the holds belong to. */
  #session: WritableConnection['driver']
  #catchUpTimer: NodeJS.Timeout | undefined

  constructor(
    connection: WritableConnection,
    cache: ConsoleStateCache,
    policy: () => PermissionPolicy,
    log: CategoryLogger,
    { releaseGraceMs = 300, now = () => performance.now() }: ParameterServiceOptions = {},
  ) {
    this.#connection = connection
    this.#cache = cache
    this.#policy = policy
    this.#log = log
    this.#releaseGraceMs = releaseGraceMs
    this.#now = now
  }

  /** `fast` marks a step of a gesture, which its release logs as a whole. */
  set(given: readonly ParamChange[], fast: boolean): IpcResult<void> {
    const driver = this.#followSession()
    if (!driver) return fail('NOT_CONNECTED', 'No console connected')
    const changes = fast ? this.#withoutStrays(given) : given
    if (changes.length === 0) return ok()

    const policy = this.#policy()
    const mayWrite = writableBy(policy)
    const allowed: ParamChange[] = []
    const denied: ParamKey[] = []
    for (const change of changes) {
      if (mayWrite(change.key)) allowed.push(change)
      else denied.push(change.key)
    }
    if (denied.length > 0) {
      this.#log.warn('Denied parameter writes', { role: policy.role, keys: denied.slice(0, 20) })
      if (allowed.length === 0) return fail('PERMISSION_DENIED', 'Not permitted for the current user', { denied })
    }

    const { skipped } = driver.write(allowed, fast ? 'coalesced' : 'immediate')
    const sent = skipped.length === 0 ? allowed : without(allowed, new Set(skipped))
    if (skipped.length > 0) this.#log.debug('Writes skipped by driver', { keys: skipped.slice(0, 20) })
    // What the console doesn't have must not enter the cache: from there it would get into scenes.
    if (sent.length === 0) return fail('VALIDATION', 'Those parameters are not available on this console')

    this.#renewHolds(sent)
    this.#cache.apply(sent, 'user')
    if (!fast) this.#log.info('User change', { changes: sent.slice(0, 10).map(asText) })
    return denied.length > 0 ? fail('PERMISSION_DENIED', 'Some changes were not permitted', { denied }) : ok()
  }

  /** The user has taken hold of these controls. */
  beginTouch(keys: readonly ParamKey[]): void {
    this.#followSession()
    const until = this.#now() + MAX_HOLD_MS
    for (const key of keys) {
      this.#heldUntil.set(key, until)
      this.#strayUntil.delete(key)
    }
  }

  endTouch(keys: readonly ParamKey[]): void {
    this.#followSession()
    const now = this.#now()
    // The console may never report a released key again, and nothing else would take it off the map.
    for (const [key, until] of this.#heldUntil) if (until <= now) this.#heldUntil.delete(key)
    for (const key of keys) {
      if (this.#strayUntil.delete(key)) continue
      this.#heldUntil.set(key, now + this.#releaseGraceMs)
      const value = this.#cache.get(key)
      if (value !== undefined) this.#log.info('User change', { changes: [asText({ key, value })], gesture: true })
    }
    this.#planCatchUp()
  }

  /** Everything that the console reports. Echoes of a held control would fight the finger on it. */
  handleInbound(changes: readonly ParamChange[]): void {
    this.#followSession()
    this.#cache.apply(this.#heldUntil.size === 0 ? changes : this.#withoutEchoes(changes), 'console')
  }

  #withoutEchoes(changes: readonly ParamChange[]): ParamChange[] {
    const now = this.#now()
    return changes.filter(({ key, value }) => {
      const until = this.#heldUntil.get(key)
      if (until === undefined) return true
      if (until > now) {
        this.#dropped.set(key, value)
        if (!this.#catchUpTimer) this.#planCatchUp()
        return false
      }
      this.#heldUntil.delete(key)
      this.#dropped.delete(key)
      return true
    })
  }

  /**
   * Not every dropped report was an echo: somebody at the desk may have moved the same fader, and nothing would ever
   * tell of it again. Where the last one differs from what is shown, the console is asked for the value that holds.
   */
  #catchUp(): void {
    const now = this.#now()
    const doubtful: ParamKey[] = []
    for (const [key, value] of this.#dropped) {
      if ((this.#heldUntil.get(key) ?? now) > now) continue
      this.#dropped.delete(key)
      if (!sameValue(this.#cache.get(key), value)) doubtful.push(key)
    }
    if (doubtful.length > 0) this.#connection.driver?.refresh(doubtful)
    this.#planCatchUp()
  }

  /** For when the first hold ends, released or not: a window that is reloaded during a gesture never tells of its end. */
  #planCatchUp(): void {
    clearTimeout(this.#catchUpTimer)
    this.#catchUpTimer = undefined
    if (this.#dropped.size === 0) return
    const now = this.#now()
    const firstEnd = Math.min(...Array.from(this.#dropped.keys(), (key) => this.#heldUntil.get(key) ?? now))
    this.#catchUpTimer = setTimeout(() => this.#catchUp(), Math.max(0, firstEnd - now) + TIMER_SLACK_MS)
  }

  /**
   * A gesture ends with its session. After an outage, or on another console, the rest of it would make the level jump
   * to where the hand has got to meanwhile.
   */
  #followSession(): WritableConnection['driver'] {
    const { driver } = this.#connection
    if (driver === this.#session) return driver
    this.#session = driver
    const now = this.#now()
    for (const [key, until] of this.#heldUntil) if (this.#isRunning(until, now)) this.#strayUntil.set(key, until)
    this.#heldUntil.clear()
    this.#dropped.clear()
    this.#planCatchUp()
    return driver
  }

  #withoutStrays(changes: readonly ParamChange[]): readonly ParamChange[] {
    if (this.#strayUntil.size === 0) return changes
    const now = this.#now()
    const strays = changes.map(({ key }) => key).filter((key) => (this.#strayUntil.get(key) ?? now) > now)
    if (strays.length === 0) return changes
    for (const key of strays) this.#strayUntil.set(key, now + MAX_HOLD_MS)
    // The window shows where the hand went, but none of it has reached this console.
    this.#cache.repeat(strays)
    return without(changes, new Set(strays))
  }

  /** A released control is held for the grace only. */
  #isRunning(until: number, now: number): boolean {
    return until > now + this.#releaseGraceMs
  }

  /** Each move keeps a running gesture alive, but a late one must not revive a released control. */
  #renewHolds(sent: readonly ParamChange[]): void {
    if (this.#heldUntil.size === 0) return
    const now = this.#now()
    for (const { key } of sent) {
      const until = this.#heldUntil.get(key)
      if (until !== undefined && this.#isRunning(until, now)) this.#heldUntil.set(key, now + MAX_HOLD_MS)
    }
  }
}

const without = (changes: readonly ParamChange[], keys: ReadonlySet<ParamKey>) =>
  changes.filter(({ key }) => !keys.has(key))

const asText = ({ key, value }: ParamChange) => `${key}=${value}`
