import { setTimeout as sleep } from 'node:timers/promises'
import { isOn, P, type ParamChange, type ParamKey, type ParamValue, splitParamKey } from '../../shared/domain/params'
import { fail, type IpcResult, ok } from '../../shared/ipc/results'
import { ADMIN_POLICY, type PermissionPolicy } from '../../shared/permissions/permissions'
import { sameValue } from '../../shared/utils/sameValue'
import type { CategoryLogger } from '../logging/Logger'
import type { ConsoleDriver } from '../protocol/consoleDriver'
import type { ConsoleStateCache } from './ConsoleStateCache'
import type { HeldButtonsNote, NotedRelease } from './HeldButtonsNote'
import type { ParameterService } from './ParameterService'

interface HeldButtonsDeps {
  connection: {
    readonly driver: Pick<ConsoleDriver, 'handledSince' | 'verifyWrites'> | undefined
    onSession(listener: (driver: unknown) => void): void
    onLeave(listener: () => void): void
  }
  cache: Pick<ConsoleStateCache, 'get' | 'repeat' | 'snapshot' | 'switchedAt'>
  params: Pick<ParameterService, 'set'>
  log: CategoryLogger
  policy: () => PermissionPolicy
  /** Of the connected console. */
  serial: () => string | undefined
  /** Outlives a crash. */
  note: Pick<HeldButtonsNote, 'add' | 'of' | 'remove'>
  /** Ends when whoever makes the current call has gone: a tablet that lost its link, a window that closed or reloaded. */
  caller: () => AbortSignal
  /** Goes up whenever that console loads a scene of its own. */
  scenesLoaded: (serial: string | undefined) => number
}

/** What is still to be written for a button that is down. */
interface Release {
  change: ParamChange
  down: ParamValue
  /** As it was at the press: whoever has lost his rights meanwhile must not leave the microphone open. */
  policy: PermissionPolicy
  serial: string | undefined
  /** Absent when nobody knows any more what the console has been set to since. */
  since: Moment | undefined
}

/** The press, or a later scene of this computer that has changed what the button comes back to. */
interface Moment {
  at: number
  driver: HeldButtonsDeps['connection']['driver']
  /** How many scenes the console had loaded. */
  scenesLoaded: number
}

/**
 * Buttons that act while they are held, such as talkback. Whoever holds one and goes lets go of it. What several hold
 * stays down until the last of them lets go.
 */
export class HeldButtons {
  readonly #deps: HeldButtonsDeps
  readonly #held = new Map<AbortSignal, Map<ParamKey, Release>>()
  /** Let go, but the console may still have them down: it was away, or has not said yet that it took the release. */
  readonly #owed = new Map<string, Release>()
  #lostAt = Number.NEGATIVE_INFINITY

  constructor(deps: HeldButtonsDeps) {
    this.#deps = deps
    deps.connection.onSession((driver) => {
      if (!driver) {
        this.#lostAt = performance.now()
        return
      }
      this.#doubtOwn()
      void this.#payOwed()
    })
    deps.connection.onLeave(() => this.#leaveNoneDown())
  }

  async press(key: ParamKey, down: ParamValue, up: ParamValue): Promise<IpcResult<void>> {
    const { caller, note, params, policy } = this.#deps
    const serial = this.#deps.serial()
    const holder = caller()
    if (holder.aborted) return GONE
    const value =
      this.#holdOf(key, serial)?.change.value ?? (isCough(key, down) && this.#isMuted(key, serial) ? down : up)
    const release: Release = { change: { key, value }, down, policy: policy(), serial, since: this.#moment(serial) }
    const buttons = this.#heldBy(holder)
    buttons.set(key, release)
    if (isNotable(release)) await note.add(release)
    // Let go before it could act.
    if (buttons.get(key) !== release) return ok()
    const pressed = params.set([{ key, value: down }], false, release.policy)
    if (pressed.ok) this.#owed.delete(buttonOf(release))
    else {
      buttons.delete(key)
      if (isNotable(release)) note.remove(release)
    }
    return pressed
  }

  /** Letting go of a cough button must not open a microphone that was muted before, unless by the last cough. */
  #isMuted(key: ParamKey, serial: string | undefined): boolean {
    const owed = this.#owed.get(`${serial} ${key}`)
    const isByButton = owed && opensChannel(owed.change) && !this.#isOverruled(owed)
    return isOn(this.#deps.cache.get(key)) && !isByButton
  }

  #moment(serial: string | undefined): Moment {
    const { connection, scenesLoaded } = this.#deps
    return { at: performance.now(), driver: connection.driver, scenesLoaded: scenesLoaded(serial) }
  }

  #allHeld(): Release[] {
    return [...this.#held.values()].flatMap((buttons) => [...buttons.values()])
  }

  /** Of whoever holds it. */
  #holdOf(key: ParamKey, serial: string | undefined): Release | undefined {
    return [...this.#held.values()]
      .flatMap((buttons) => buttons.get(key) ?? [])
      .find((release) => release.serial === serial && !this.#isOverruled(release))
  }

  /**
   * Yields what a scene of this computer may set now. What it brings for a button that is down comes when that is let go:
   * a cough must not be heard in the middle, nor a microphone be opened afterwards that the scene has muted.
   */
  withoutHeld(changes: readonly ParamChange[]): readonly ParamChange[] {
    const { note, serial } = this.#deps
    const isHere = (release: Release) => release.serial === serial() && !closesTalkback(release.change)
    const held = this.#allHeld().filter(isHere)
    const owed = [...this.#owed.values()].filter(isHere)
    if (held.length + owed.length === 0) return changes
    return changes.filter((change) => {
      const isSame = (release: Release) => release.change.key === change.key
      // Whoever has spoken through it closes it, also where the scene would leave it open.
      if ([...held, ...owed].some((release) => isSame(release) && closesChannel(release))) return false
      for (const release of owed.filter(isSame)) this.#settle(release)
      const down = held.filter(isSame)
      for (const release of down) {
        release.change = change
        release.since = this.#moment(release.serial)
        if (isNotable(release)) void note.add(release)
      }
      return down.length === 0
    })
  }

  /** What those that are down come back to: a scene that is saved meanwhile must not keep a microphone open. */
  comingBack(): ReadonlyMap<ParamKey, ParamValue> {
    const serial = this.#deps.serial()
    const isDown = (release: Release) => release.serial === serial && !this.#isOverruled(release)
    const held = this.#allHeld().filter(isDown)
    return new Map(held.map(({ change: { key, value } }) => [key, value]))
  }

  /**
   * Since the press somebody has muted the channel or opened it, or the console has loaded a scene by itself, which has set
   * what the release would. Nobody knows whether it meant a muted microphone to stay so: one that does is seen and opened by
   * hand, one that opens is heard.
   */
  #isOverruled({ change, down, serial, since }: Release): boolean {
    const { cache, connection, scenesLoaded } = this.#deps
    const { key } = change
    if (closesTalkback(change)) return false
    const isByHand = since && [since.driver, connection.driver].some((driver) => driver?.handledSince(key, since.at))
    if (isCough(key, down) && isByHand) return true
    if (since?.scenesLoaded === scenesLoaded(serial)) return false
    return opensChannel(change) || !sameValue(cache.get(key), down)
  }

  /**
   * The console is back. If it was off, or hands have been at work there, a muted channel may be so on purpose: only after
   * a short outage that has left the other mutes alone is it still the button's own.
   */
  #doubtOwn(): void {
    const { cache, serial } = this.#deps
    const releases = [...this.#allHeld(), ...this.#owed.values()]
    if (releases.length === 0) return
    const own = new Set(releases.map(({ change }) => change.key))
    const isSwitched = (key: ParamKey) => isMute(key) && !own.has(key) && cache.switchedAt(key) > this.#lostAt
    const isLong = performance.now() - this.#lostAt > SHORT_OUTAGE_MS
    const isOtherState = isLong || (Object.keys(cache.snapshot()) as ParamKey[]).some(isSwitched)
    for (const release of releases) if (isOtherState || release.serial !== serial()) release.since = undefined
  }

  /** Two buttons of one page for the same key are one: the first that is let go releases both. */
  release(key: ParamKey): IpcResult<void> {
    const { cache, caller, connection } = this.#deps
    const buttons = this.#held.get(caller())
    const release = buttons?.get(key)
    buttons?.delete(key)
    // The press was refused, but the page shows the button as let go by now, whatever the console holds.
    if (!release) {
      cache.repeat([key])
      return ok()
    }
    void this.#letGo(release)
    if (!isCough(key, release.down) || !isOn(cache.get(key))) return ok()
    if (!opensChannel(release.change) || this.#isOverruled(release)) return STILL_MUTED
    return connection.driver ? ok() : AWAY
  }

  /** The computer goes to sleep or ends, and with it whoever holds a button: what is sent now may be the last. */
  letGoOfAll(): void {
    for (const release of this.#takeHeld()) void this.#letGo(release, LAST_WORDS)
  }

  /**
   * Nobody at the next console would see that a microphone is open on this one, nor could close it. Nor can anybody ask
   * any more whether a release has arrived, so that one lost datagram must not matter. A console that was silent just then
   * has heard none of them: when it is back, its talkback is closed once more. Its channels stay as they are, since by then
   * somebody may sing through them.
   */
  #leaveNoneDown(): void {
    const serial = this.#deps.serial()
    const owed = [...this.#owed.values()].filter((release) => release.serial === serial)
    for (const release of [...owed, ...this.#takeHeld()]) {
      const { change, policy } = release
      if (!this.#isOverruled(release)) this.#deps.params.set(Array(LAST_WORDS).fill(change), false, policy)
      if (closesTalkback(change)) this.#owed.set(buttonOf(release), release)
      else this.#settle(release, 0)
    }
  }

  /** Nobody sees the pages of a linked desk, nor would close the talkback that it has kept open. `close` reaches that one. */
  async closeLinked(serial: string | undefined, close: (change: ParamChange) => Promise<boolean>): Promise<void> {
    for (const release of [...this.#owed.values()]) {
      if (release.serial !== serial || !closesTalkback(release.change)) continue
      this.#owed.delete(buttonOf(release))
      if (await close(release.change)) this.#settle(release)
      else void this.#letGo(release)
    }
  }

  /** Those that are down at the connected console. Nobody holds them any more. */
  #takeHeld(): Release[] {
    const serial = this.#deps.serial()
    const releases: Release[] = []
    for (const buttons of this.#held.values()) {
      for (const [key, release] of buttons) {
        if (release.serial !== serial) continue
        buttons.delete(key)
        releases.push(release)
      }
    }
    return releases
  }

  /** Of this run, and of one that has crashed. */
  async #payOwed(): Promise<void> {
    const { log, note, serial: connected } = this.#deps
    for (const release of [...this.#owed.values()]) void this.#letGo(release)
    const serial = connected()
    if (serial === undefined) return
    const isHeld = (key: ParamKey) => [...this.#held.values()].some((buttons) => buttons.get(key)?.serial === serial)
    const isKnown = (key: ParamKey) => this.#owed.has(`${serial} ${key}`) || isHeld(key)
    const left = (await note.of(serial)).filter(({ key }) => !isKnown(key))
    if (left.length > 0)
      log.warn('Letting go of buttons that the last run may have left down', { keys: left.map(({ key }) => key) })
    for (const change of left) {
      const down = !isOn(change.value)
      void this.#letGo({ change, down, serial, policy: ADMIN_POLICY, since: this.#moment(serial) })
    }
  }

  async #letGo(release: Release, copies = 1): Promise<void> {
    const { cache, connection, params, serial } = this.#deps
    const { change, policy } = release
    const isDown = this.#holdOf(change.key, release.serial) !== undefined
    // The page of whoever has let go shows it as up, and would hear of no change.
    if (isDown || cache.get(change.key) === change.value) cache.repeat([change.key])
    if (isDown) return
    const button = buttonOf(release)
    if (this.#isOverruled(release)) {
      cache.repeat([change.key])
      this.#settle(release)
      return
    }
    this.#owed.set(button, release)
    const { driver } = connection
    // On another console somebody else may hold it: this one waits until its own is back.
    if (!driver || serial() !== release.serial) return
    params.set(Array(copies).fill(change), false, policy)
    const releasedAt = performance.now()
    // When the link is lost meanwhile, nobody knows whether the console has heard of it.
    const isOwed = () => connection.driver === driver && this.#owed.get(button) === release
    // Lost datagrams would leave the microphone open. While the press still echoes, what the console says proves nothing.
    await sleep(ECHO_MS)
    if (isOwed() && !this.#isOverruled(release))
      await driver.verifyWrites([change], { rounds: RELEASE_ROUNDS, since: releasedAt })
    if (isOwed()) this.#settle(release)
  }

  #settle(release: Release, noteKeptMs?: number): void {
    this.#owed.delete(buttonOf(release))
    if (isNotable(release)) this.#deps.note.remove(release, noteKeptMs)
  }

  #heldBy(holder: AbortSignal): Map<ParamKey, Release> {
    const known = this.#held.get(holder)
    if (known) return known
    const buttons = new Map<ParamKey, Release>()
    this.#held.set(holder, buttons)
    holder.addEventListener('abort', () => {
      this.#held.delete(holder)
      const releases = [...buttons.values()]
      buttons.clear() // a press that is still being noted must not follow its release
      for (const release of releases) void this.#letGo(release)
    })
    return buttons
  }
}

/** The talkback of one console is not that of another. */
const buttonOf = ({ change, serial }: Release): string => `${serial} ${change.key}`

const isMute = (key: ParamKey): boolean => splitParamKey(key).path === P.mute

const isCough = (key: ParamKey, down: ParamValue): boolean => isMute(key) && isOn(down)

const opensChannel = ({ key, value }: ParamChange): boolean => isMute(key) && !isOn(value)

const closesChannel = ({ change: { key, value }, down }: Release): boolean => isMute(key) && isOn(value) && !isOn(down)

const closesTalkback = ({ key, value }: ParamChange): boolean =>
  splitParamKey(key).path.startsWith('talk.') && !isOn(value)

/**
 * Without its serial number a console isn't found again. And days after a crash nobody may open a channel that a cough has
 * left muted: that is seen, and done by hand.
 */
const isNotable = (release: Release): release is Release & NotedRelease =>
  release.serial !== undefined && !isCough(release.change.key, release.down)

const ECHO_MS = 300

/** Longer than a network can be silent before the link counts as lost, and it is closed at the next connection. */
const RELEASE_ROUNDS = 30

/** After a longer one somebody at the desk has decided about every microphone. */
const SHORT_OUTAGE_MS = 10_000

/** So many times a release is sent when nobody will be there to see whether it has arrived. */
const LAST_WORDS = 3

/** Otherwise whoever coughed through a cue, or on a microphone that was muted before, would sing into a closed one. */
export const STILL_MUTED = fail(
  'CONFLICT',
  'Somebody or a scene has muted it, or the console was away. Open it with MUTE.',
)

const AWAY = fail('NOT_CONNECTED', 'The console isn’t answering. Look at the channel’s MUTE when it is back.')

/** A press that waited for its turn so long would be released by nobody. */
const GONE = fail('CONFLICT', 'Whoever pressed it has gone')
