import type { ParamChange, ParamKey, ParamValue } from '../../shared/domain/params'
import { emptiedBy } from '../../shared/fx/inserts'
import { fail, type IpcResult, ok } from '../../shared/ipc/results'
import { canWriteParam, type PermissionPolicy } from '../../shared/permissions/permissions'
import { sameValue } from '../../shared/utils/sameValue'
import type { CategoryLogger } from '../logging/Logger'
import type { ConsoleDriver } from '../protocol/consoleDriver'
import type { ConsoleStateCache } from './ConsoleStateCache'
import { type Hand, Holds } from './Holds'
import { LastHeard } from './LastHeard'
import { permittedChanges } from './permittedChanges'
import { writeThrough } from './writeThrough'

/** The driver is there once the console has said what it has, until its session ends. */
interface WritableConnection {
  readonly driver: Pick<ConsoleDriver, 'hasParam' | 'refresh' | 'tellNow' | 'write'> | undefined
}

interface ParameterServiceOptions {
  /** How long after a release the console's echoes of the gesture still arrive. */
  releaseGraceMs?: number
  /** A monotonic clock: a change of the computer's time must not stretch a hold. */
  now?: () => number
  /** Whose gesture the current call belongs to. */
  hand?: () => Hand
}

const ONLY_HAND: Hand = { now: new AbortController().signal }

/** Writes of users go out here, and what the console reports comes in here. */
export class ParameterService {
  readonly #connection: WritableConnection
  readonly #cache: ConsoleStateCache
  readonly #policy: () => PermissionPolicy
  readonly #log: CategoryLogger
  readonly #holds: Holds
  readonly #lastHeard: LastHeard
  readonly #hand: () => Hand
  /** Where gestures have put their controls: a scene may move those on under the finger. */
  readonly #pulled = new Map<ParamKey, ParamValue>()
  /** The driver of the session that the holds belong to. */
  #session: WritableConnection['driver']

  constructor(
    connection: WritableConnection,
    cache: ConsoleStateCache,
    policy: () => PermissionPolicy,
    log: CategoryLogger,
    { releaseGraceMs = 300, now = () => performance.now(), hand = () => ONLY_HAND }: ParameterServiceOptions = {},
  ) {
    this.#connection = connection
    this.#cache = cache
    this.#policy = policy
    this.#log = log
    this.#hand = hand
    this.#lastHeard = new LastHeard(cache)
    this.#holds = new Holds({
      graceMs: releaseGraceMs,
      now,
      shown: (key) => cache.get(key),
      onFree: (missed) => this.#catchUp(missed),
    })
  }

  /**
   * `fast` marks a step of a gesture, which its release logs as a whole. A button that acts while it is held brings the
   * rights of whoever has pressed it.
   */
  set(given: readonly ParamChange[], fast: boolean, holder?: PermissionPolicy): IpcResult<void> {
    const driver = this.#followSession()
    if (!driver) return fail('NOT_CONNECTED', 'No console connected')
    // A step that has come in together with the news of another place would pass for one that counts from there.
    if (fast) driver.tellNow()
    const changes = fast ? this.#withoutStrays(given) : given
    if (changes.length === 0) return ok()

    const policy = holder ?? this.#policy()
    const { allowed, denied } = permittedChanges(changes, policy, this.#log)
    if (denied.length > 0) {
      if (fast) this.#takeBackSteps(denied)
      if (allowed.length === 0) return fail('PERMISSION_DENIED', 'Not permitted for the current user', { denied })
    }

    this.#lastHeard.moving(allowed)
    const mode = holder ? 'held' : fast ? 'coalesced' : 'immediate'
    const { sent, skipped } = writeThrough(driver, this.#cache, allowed, { mode, origin: 'user' })
    if (skipped.length > 0) this.#log.debug('Writes skipped by driver', { keys: skipped.slice(0, 20) })
    if (sent.length === 0) return fail('VALIDATION', 'Those parameters are not available on this console')
    const left = emptiedBy(sent, (key) => this.#cache.get(key)).filter(({ key }) => canWriteParam(policy, key))
    this.#lastHeard.moving(left)
    writeThrough(driver, this.#cache, left, { mode, origin: 'user' })

    this.#holds.moved(sent, fast)
    if (fast) for (const { key, value } of sent) this.#pulled.set(key, value)
    else this.#log.info('User change', { changes: sent.slice(0, 10).map(asText), total: sent.length })
    return denied.length > 0 ? fail('PERMISSION_DENIED', 'Some changes were not permitted', { denied }) : ok()
  }

  /**
   * The user has taken hold of these controls. The console tells of a change once, and one application only: what is shown
   * may be minutes old, and the pull has to begin where the level is. `seen` tells where their page shows them.
   */
  beginTouch(keys: readonly ParamKey[], seen: readonly ParamChange[] = []): void {
    const driver = this.#followSession()
    const existing = keys.filter((key) => this.#exists(key))
    const free = existing.filter((key) => !this.#holds.isHeld(key))
    if (existing.length > 0) driver?.refresh(free)
    for (const key of free) this.#pulled.delete(key)
    this.#holds.begin(existing, this.#hand(), seen)
  }

  endTouch(keys: readonly ParamKey[]): void {
    this.#followSession()
    const existing = keys.filter((key) => this.#exists(key))
    for (const key of this.#holds.end(existing, this.#hand())) {
      const value = this.#pulled.get(key)
      this.#pulled.delete(key)
      if (value !== undefined) this.#log.info('User change', { changes: [asText({ key, value })], gesture: true })
    }
  }

  isMoving = (key: ParamKey): boolean => this.#holds.isMoving(key)

  /** Everything that the console reports. Echoes of a held control would fight the finger on it. */
  handleInbound(changes: readonly ParamChange[]): void {
    this.#followSession()
    this.#lastHeard.heard(changes)
    // As the console's own they would pass for echoes in the window whose finger was there a moment ago.
    const ofScene = changes.filter(({ key }) => this.#holds.isReplaced(key))
    this.#cache.apply(ofScene, 'scene')
    this.#cache.apply(this.#holds.withoutEchoes(changes), 'console')
  }

  /**
   * The console holds another value than a pull has counted from: the finger goes on from there. Where it has left the
   * control, its user is told.
   */
  overruled(change: ParamChange): void {
    const { key } = change
    this.#holds.replaced(key)
    if (this.#holds.isHeld(key)) this.handleInbound([change])
    else {
      this.#lastHeard.heard([change])
      this.#cache.apply([change], 'late')
      // Shown already or not.
      this.#cache.repeat([key], 'late')
    }
  }

  /** The console has loaded a scene: a fader that is held goes on from there. */
  sceneLoaded(): void {
    this.#catchUp(this.#holds.sceneLoaded())
  }

  /** The console has stopped answering: what it never confirmed is shown no longer. */
  linkLost(): void {
    const lost = this.#lastHeard.takeBack()
    // Otherwise the log would go on saying that the user has made the change.
    if (lost.length > 0) this.#log.warn('User change lost with the link', { changes: lost.map(asText) })
  }

  /** Whoever sends a million made-up keys must not fill the memory with them. */
  #exists(key: ParamKey): boolean {
    const { driver } = this.#connection
    return driver ? driver.hasParam(key) : this.#cache.get(key) !== undefined
  }

  /**
   * Not every dropped report was an echo: somebody at the desk may have moved the same fader, and nothing would ever
   * tell of it again. Where the last one differs from what is shown, the console is asked for the value that holds.
   */
  #catchUp(missed: readonly ParamChange[]): void {
    const doubtful = missed.filter(({ key, value }) => !sameValue(this.#cache.get(key), value))
    if (doubtful.length > 0) this.#connection.driver?.refresh(doubtful.map(({ key }) => key))
  }

  /** Nobody waits for an answer to a step: the window that drags would go on showing what the console never got. */
  #takeBackSteps(keys: readonly ParamKey[]): void {
    this.#cache.repeat(keys.filter((key) => this.#holds.isHeld(key)))
  }

  /**
   * A gesture ends with its session. After an outage, or on another console, the rest of it would make the level jump
   * to where the hand has got to meanwhile.
   */
  #followSession(): WritableConnection['driver'] {
    const { driver } = this.#connection
    if (driver === this.#session) return driver
    this.#session = driver
    this.#holds.endSession()
    if (driver) this.#lastHeard.forget()
    return driver
  }

  #withoutStrays(changes: readonly ParamChange[]): readonly ParamChange[] {
    const strays = this.#holds.strays(changes, this.#hand())
    const outdated = this.#holds.outdated(changes)
    if (strays.length + outdated.length === 0) return changes
    // The window shows where the hand went, but none of it has reached this console.
    this.#cache.repeat(strays)
    // Where the hand has been a moment ago, it would pass for an echo, and the pull go on counting from elsewhere.
    this.#cache.repeat(outdated, 'scene')
    return changes.filter(({ key }) => !strays.includes(key) && !outdated.includes(key))
  }
}

const asText = ({ key, value }: ParamChange) => `${key}=${value}`
