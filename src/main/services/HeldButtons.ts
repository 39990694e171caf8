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
    readonly driver: Pick<ConsoleDriver, 'verifyWrites'> | undefined
    onSession(listener: (driver: unknown) => void): void
    onLeave(listener: () => void): void
  }
  cache: Pick<ConsoleStateCache, 'get' | 'repeat'>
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
  /** How many scenes the console had loaded by the press. */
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

  constructor(deps: HeldButtonsDeps) {
    this.#deps = deps
    deps.connection.onSession((driver) => {
      if (driver) void this.#payOwed()
    })
    deps.connection.onLeave(() => this.#leaveNoneDown())
  }

  async press(key: ParamKey, down: ParamValue, up: ParamValue): Promise<IpcResult<void>> {
    const { caller, note, params, policy, scenesLoaded } = this.#deps
    const serial = this.#deps.serial()
    const holder = caller()
    if (holder.aborted) return GONE
    const change = { key, value: this.#holdOf(key, serial)?.change.value ?? up }
    const release: Release = { change, down, policy: policy(), serial, scenesLoaded: scenesLoaded(serial) }
    if (isOn(down) && this.#isMuted(release)) return ok()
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

  /** Letting go of a cough button must not open a microphone that was muted before. */
  #isMuted(release: Release): boolean {
    const { key } = release.change
    const isByButton = this.#owed.has(buttonOf(release)) || this.#holdOf(key, release.serial)
    return isMute(key) && isOn(this.#deps.cache.get(key)) && !isByButton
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
    const { note, scenesLoaded, serial } = this.#deps
    const isHere = (release: Release) => release.serial === serial() && !closesTalkback(release.change)
    const held = [...this.#held.values()].flatMap((buttons) => [...buttons.values()]).filter(isHere)
    const owed = [...this.#owed.values()].filter(isHere)
    if (held.length + owed.length === 0) return changes
    return changes.filter((change) => {
      const isSame = (release: Release) => release.change.key === change.key
      for (const release of owed.filter(isSame)) this.#settle(release)
      const down = held.filter(isSame)
      for (const release of down) {
        release.change = change
        release.scenesLoaded = scenesLoaded(release.serial)
        if (isNotable(release)) void note.add(release)
      }
      return down.length === 0
    })
  }

  /**
   * Since the press the console has loaded a scene by itself, which has set what the release would. Nobody knows whether it
   * meant a muted microphone to stay so: one that does is seen and opened by hand, one that opens is heard.
   */
  #isOverruled({ change, down, scenesLoaded, serial }: Release): boolean {
    if (closesTalkback(change) || scenesLoaded === this.#deps.scenesLoaded(serial)) return false
    const { key, value } = change
    return (isMute(key) && !isOn(value)) || !sameValue(this.#deps.cache.get(key), down)
  }

  /** Two buttons of one page for the same key are one: the first that is let go releases both. */
  release(key: ParamKey): IpcResult<void> {
    const { cache, caller } = this.#deps
    const buttons = this.#held.get(caller())
    const release = buttons?.get(key)
    buttons?.delete(key)
    // The press was refused, but the page shows the button as let go by now, whatever the console holds.
    if (!release) {
      cache.repeat([key])
      return ok()
    }
    void this.#letGo(release)
    const isToOpen = isMute(key) && !isOn(release.change.value)
    return isToOpen && this.#isOverruled(release) && isOn(cache.get(key)) ? STILL_MUTED : ok()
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
    const { log, note, scenesLoaded, serial: connected } = this.#deps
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
      void this.#letGo({ change, down, serial, policy: ADMIN_POLICY, scenesLoaded: scenesLoaded(serial) })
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
    // When the link is lost meanwhile, nobody knows whether the console has heard of it.
    const isOwed = () => connection.driver === driver && this.#owed.get(button) === release
    // Lost datagrams would leave the microphone open. While the press still echoes, it would pass for another's.
    await sleep(ECHO_MS)
    if (isOwed() && !this.#isOverruled(release)) await driver.verifyWrites([change], { rounds: RELEASE_ROUNDS })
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

const closesTalkback = ({ key, value }: ParamChange): boolean =>
  splitParamKey(key).path.startsWith('talk.') && !isOn(value)

/** Without its serial number a console isn't found again. */
const isNotable = (release: Release): release is Release & NotedRelease => release.serial !== undefined

const ECHO_MS = 300

/** Longer than a network can be silent before the link counts as lost, and it is closed at the next connection. */
const RELEASE_ROUNDS = 30

/** So many times a release is sent when nobody will be there to see whether it has arrived. */
const LAST_WORDS = 3

/** Otherwise whoever coughed through a cue would sing into a closed microphone. */
const STILL_MUTED = fail(
  'CONFLICT',
  'Still muted: the console loaded a scene while this was held, and may want it so. Open it with MUTE.',
)

/** A press that waited for its turn so long would be released by nobody. */
const GONE = fail('CONFLICT', 'Whoever pressed it has gone')
