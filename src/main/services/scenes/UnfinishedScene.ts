import { type ConnectionState, deskReading } from '../../../shared/domain/connection'
import type { EntityId } from '../../../shared/domain/entities'
import { isInaudible } from '../../../shared/domain/groupSilence'
import {
  isLivePath,
  isModelPath,
  isOn,
  isPatchPath,
  isPreampPath,
  P,
  type ParamChange,
  type ParamKey,
  type ParamValue,
  type ParamValues,
  paramKey,
  settersOf,
  splitParamKey,
} from '../../../shared/domain/params'
import { riseOf } from '../../../shared/domain/rise'
import type { UnfinishedScene as Summary } from '../../../shared/domain/scenes'
import type { Unsubscribe } from '../../../shared/ipc/results'
import { Emitter } from '../../../shared/utils/Emitter'
import { sameValue } from '../../../shared/utils/sameValue'
import type { CategoryLogger } from '../../logging/Logger'
import type { ConsoleDriver } from '../../protocol/consoleDriver'
import type { ConsoleLibraryService } from '../ConsoleLibraryService'
import type { ConsoleStateCache } from '../ConsoleStateCache'
import { reachIdleInputs } from './idleInputs'
import type { BegunScene, SceneOnItsWay, UnfinishedSceneNote } from './UnfinishedSceneNote'

interface UnfinishedSceneDeps {
  connection: {
    readonly driver: ConsoleDriver | undefined
    getState(): ConnectionState
    onState(listener: (state: ConnectionState) => void): Unsubscribe
    onSession(listener: (driver: ConsoleDriver | undefined) => void): Unsubscribe
  }
  cache: Pick<ConsoleStateCache, 'get' | 'onBatch'>
  /** Knows which scene is on. */
  library: Pick<ConsoleLibraryService, 'getState' | 'setLocalScene'>
  /** Outlives a crash. */
  note: Pick<UnfinishedSceneNote, 'read' | 'write' | 'remove'>
  log: CategoryLogger
}

export type OnAnswered = (missed?: readonly ParamKey[]) => void

interface Owed extends BegunScene {
  /** Of the session in which it was sent, or looked for last. */
  driver: ConsoleDriver | undefined
  /** On the monotonic clock. What hands have set since then is theirs. */
  askedAt: number
  /** The console has not answered for all of it yet. */
  isOnItsWay: boolean
  /** What was found missing once the console had answered for all of it, or in a later session. */
  found?: Found | undefined
}

interface Found {
  /** These stand otherwise. */
  missing: ReadonlySet<ParamKey>
  /** They, and what else hangs on a missing model or input. */
  rest: readonly ParamChange[]
  /** What the console held in place of the rest, at which inputs its gain and 48 V lie, and the faders beside its mutes. */
  held: ReadonlyMap<ParamKey, ParamValue | undefined>
  /** What somebody has set quieter at the desk during the outage, as the scene has it. */
  left: readonly ParamChange[]
}

/**
 * Remembers the scene that a console was being set to when it fell silent, and tells what is missing once the console is
 * back and has been read: half a scene looks like a whole one. Each console has its own, for when control comes back to it.
 */
export class UnfinishedScene {
  readonly #deps: UnfinishedSceneDeps
  readonly #changes = new Emitter<Summary | null>()
  /** By the console's serial number. */
  readonly #owedTo = new Map<string | undefined, Owed>()
  /** What was told last. */
  #told: Found | undefined
  #isNoting = false
  #stopHearingLoads: Unsubscribe | undefined

  constructor(deps: UnfinishedSceneDeps) {
    this.#deps = deps
    deps.connection.onState((state) => {
      this.#tellNews()
      void this.#look(state)
    })
    deps.cache.onBatch(({ origin, changes, replace }) => {
      if (replace) return
      const { found, isOnItsWay } = this.#owed ?? {}
      const isSet = ({ key, value }: ParamChange) => found?.held.has(key) && !sameValue(found.held.get(key), value)
      // Also what somebody sets back later: a microphone that he opened for a speech and closed again would open once more.
      if (found) this.#leaveAlone(changes.filter(isSet).map(({ key }) => key))
      if (isOnItsWay && origin !== 'scene') this.#leaveToHands(changes)
    })
    deps.connection.onSession((driver) => {
      this.#stopHearingLoads?.()
      this.#stopHearingLoads = driver?.library?.onLoaded(() => {
        // Whoever is still writing it finds out how much of it stands beside the scene that was loaded.
        const isOnItsWay = this.#owed?.driver === driver && this.#owed?.isOnItsWay
        if (!isOnItsWay) this.#replace(undefined)
      })
    })
    void deps.note.read().then((noted) => {
      if (noted && !this.#owedTo.has(noted.serial))
        this.#owedTo.set(noted.serial, { ...noted, driver: undefined, askedAt: 0, isOnItsWay: true })
    })
  }

  /** Of the console in control, also while that is away. */
  get #serial(): string | undefined {
    return this.#deps.connection.getState().identity?.serial
  }

  get #owed(): Owed | undefined {
    return this.#owedTo.get(this.#serial)
  }

  get(): Summary | null {
    const { scene, found } = this.#owed ?? {}
    return found
      ? { ...(scene && { name: scene.name }), missing: found.missing.size, ...this.#leftOf(found.left) }
      : null
  }

  onChange(listener: (scene: Summary | null) => void): Unsubscribe {
    return this.#changes.on(listener)
  }

  /**
   * It takes the place of whatever was under way before, but for what it leaves of that. Gives what is to be called with what is
   * missing once the console has answered for it, or is being set to something else: while it answers, nothing else is left to
   * be found out.
   */
  async begin(scene: SceneOnItsWay, askedAt: number): Promise<OnAnswered> {
    const { connection, library } = this.#deps
    const { driver } = connection
    const { activePath, localScene } = library.getState()
    const before = this.#standing(scene.changes)
    const changes = scene.changes.filter(({ key }) => !isSetByHand(key, driver, askedAt))
    const begun = { ...scene, activePath, over: localScene?.at, before, changes }
    const all = scene.leavesRest && this.#owed ? withRestOf(this.#owed, begun) : begun
    const owed: Owed = { at: Date.now(), ...all, driver, askedAt, isOnItsWay: true }
    this.#replace(owed)
    await this.#note(owed)
    return (missed = []) => {
      if (this.#owed !== owed || connection.driver !== driver) return
      const lost = new Set([...(owed.found?.missing ?? []), ...missed])
      const missing = owed.changes.map(({ key }) => key).filter((key) => lost.has(key))
      if (missing.length > 0) this.#tell(owed, restOf(owed.changes, lost), missing)
      else this.#replace(undefined)
    }
  }

  /** What was set a moment ago, or by a scene that is still arriving, is left out: it may never have reached the console. */
  #standing(changes: readonly ParamChange[]): ParamValues {
    const before: ParamValues = {}
    if (this.#owed?.isOnItsWay) return before
    const { cache, connection } = this.#deps
    const lately = performance.now() - LOST_WITHIN_MS
    const keys = changes.map(({ key }) => key).filter(isMovedByHand)
    for (const key of new Set(keys.flatMap(handsOn))) {
      const value = cache.get(key)
      if (value !== undefined && !connection.driver?.handledSince(key, lately)) before[key] = value
    }
    return before
  }

  /** A guest's song is on: he means its levels also where they stood so already. */
  decided(changes: readonly ParamChange[]): void {
    if (this.#owed?.found) this.#leaveAlone(changes.map(({ key }) => key))
  }

  /** That scene has been saved anew: what was missing of the old one belongs to it no longer. */
  replaced(id: string): void {
    if (this.#owed?.found && this.#owed.scene?.id === id) this.#replace(undefined)
  }

  /** What is left to be written. What somebody has set since the console came back stays as it is. */
  rest(): SceneOnItsWay | undefined {
    const { scene, isPart, at, found } = this.#owed ?? {}
    if (!found) return undefined
    const isLeft = (key: ParamKey) => this.#deps.cache.get(key) === found.held.get(key)
    // Whoever has only opened a strip since means the scene's level, which whistles less.
    const changes = found.rest.filter((change) =>
      (this.#turnsDown(change) ? [change.key] : this.#handsOn(change.key)).every(isLeft),
    )
    return { scene, isPart, at, changes }
  }

  #turnsDown({ key, value }: ParamChange): boolean {
    const now = this.#deps.cache.get(key)
    return splitParamKey(key).path === P.fader && !isInaudible(value) && Number(value) < Number(now)
  }

  #replace(owed: Owed | undefined): void {
    if (this.#owed && !owed) this.#deps.note.remove()
    if (owed) this.#owedTo.set(this.#serial, owed)
    else this.#owedTo.delete(this.#serial)
    if (owed?.found && !owed.isOnItsWay) void this.#noteFound()
    this.#tellNews()
  }

  /** One note at a time: a musician's own mix takes away from what is missing with each of its values. */
  async #noteFound(): Promise<void> {
    if (this.#isNoting) return
    this.#isNoting = true
    let noted: Found | undefined
    for (let owed = this.#owed; owed?.found && owed.found !== noted; owed = this.#owed) {
      if (owed.isOnItsWay) break
      const { found } = owed
      noted = found
      // Without what the console holds now, the engineer's own changes would pass for missing ones in the next run.
      const before: ParamValues = {}
      for (const [key, value] of found.held) if (value !== undefined) before[key] = value
      await this.#note({ ...owed, before, changes: found.rest })
    }
    this.#isNoting = false
  }

  async #note({ scene, isPart, activePath, over, before, changes }: BegunScene): Promise<void> {
    const serial = this.#serial
    if (serial !== undefined) await this.#deps.note.write({ scene, isPart, activePath, over, before, changes, serial })
  }

  /** Nothing is left to finish. Pages would go on naming the scene before it, and whoever saves would overwrite that one. */
  #complete({ scene, isPart, over, at }: Owed): void {
    const { library } = this.#deps
    this.#replace(undefined)
    const isNamedSince = library.getState().localScene?.at !== over
    if (!isPart && !isNamedSince) library.setLocalScene(scene, at)
  }

  #tellNews(): void {
    const found = this.#owed?.found
    if (found === this.#told) return
    this.#told = found
    this.#changes.emit(this.get())
  }

  async #look(state: ConnectionState): Promise<void> {
    const { cache, connection } = this.#deps
    const { driver } = connection
    const owed = this.#owed
    if (!owed || !driver || owed.driver === driver || deskReading(state) !== 'complete') return
    const last = owed.driver
    owed.driver = driver
    const activePath = (await driver.library?.read())?.activePath
    if (this.#owed !== owed || connection.driver !== driver) return
    // Without an answer nobody knows: better one question too many than half a scene that nobody is told of.
    if (activePath !== undefined && activePath !== owed.activePath) return this.#replace(undefined)
    // Found once, it stays so: after the next outage the engineer's own changes would pass for missing ones.
    if (!owed.isOnItsWay) return
    await reachIdleInputs(driver, owed.changes)
    // Hands were at the desk while nobody could hear of it, and while it was read. One that has restarted comes back with
    // another mix altogether.
    const changed = movedSince(owed, cache, (change) => last?.hasConfirmed(change) ?? false)
    // What whistled there must not come up again. What the scene has quieter is named before it is finished.
    const held: Held = (key) => cache.get(key)
    const scene = new Map(owed.changes.map(({ key, value }) => [key, value]))
    const quieted = new Set(
      [...changed].filter((key) => getsLouder(key, (each) => scene.get(each) ?? held(each), held)),
    )
    const moved = entitiesOf(quieted).length <= MOVED_BY_HANDS ? quieted : new Set<ParamKey>()
    const left = owed.changes.filter(({ key }) => moved.has(key))
    const isByHand = (key: ParamKey) => driver.handledSince(key, 0) || moved.has(key)
    const isSetSince = (key: ParamKey) => this.#handsOn(key).some(isByHand)
    const due = owed.changes.filter(({ key }) => !isSetSince(key))
    const doubtful = due.filter(({ key, value }) => !sameValue(cache.get(key), value))
    // The console rounds: only it can tell whether a value is the one that it was sent.
    const differing = new Set(await driver.verifyWrites(doubtful, { rounds: 0 }))
    if (this.#owed !== owed || connection.driver !== driver) return
    if (differing.size === 0) {
      this.#complete(owed)
      // Whoever was told that the console had gone would load it again, over what he has changed since.
      return this.#changes.emit({
        ...(owed.scene && { name: owed.scene.name }),
        missing: 0,
        ...this.#leftOf(left),
      })
    }
    const rest = restOf(due, differing)
    const missing = rest.map(({ key }) => key).filter((key) => differing.has(key) || !driver.hasParam(key))
    this.#tell(owed, rest, missing, left)
  }

  #leftOf(left: readonly ParamChange[]): Pick<Summary, 'left'> {
    const others = left.filter(({ key, value }) => !sameValue(this.#deps.cache.get(key), value))
    return others.length > 0 ? { left: entitiesOf(others.map(({ key }) => key)) } : {}
  }

  #tell(
    owed: Owed,
    rest: readonly ParamChange[],
    missing: readonly ParamKey[],
    left: readonly ParamChange[] = owed.found?.left ?? [],
  ): void {
    const { cache, log } = this.#deps
    log.warn('Scene is on the console only in part', { ...owed.scene, missing: missing.length })
    const held = new Map(rest.flatMap(({ key }) => handsOn(key)).map((key) => [key, cache.get(key)]))
    // Who has opened a microphone for a word since it was found first may still be speaking.
    for (const [key, value] of owed.found?.held ?? []) held.set(key, value)
    this.#replace({ ...owed, isOnItsWay: false, found: { missing: new Set(missing), rest, held, left } })
  }

  /**
   * Once a strip is muted, its fader opens nothing: left at the last band's level, the singer would be silent when he is
   * opened again.
   */
  #handsOn(key: ParamKey): ParamKey[] {
    const { entity, path } = splitParamKey(key)
    const isMuted = path === P.fader && isOn(this.#deps.cache.get(paramKey(entity, P.mute)))
    return isMuted ? [key] : handsOn(key)
  }

  /**
   * While it arrives. Whoever mutes a microphone that it has just opened leaves that as it stood before: after an outage or
   * a crash the scene's own word would pass for lost, and FINISH SCENE open it again.
   */
  #leaveToHands(changes: readonly ParamChange[]): void {
    const owed = this.#owed
    if (!owed) return
    const isTheirs = ({ key }: ParamChange) => isSetByHand(key, owed.driver, owed.askedAt)
    const theirs = new Set(changes.filter(isTheirs).map(({ key }) => key))
    if (!owed.changes.some(({ key }) => theirs.has(key))) return
    owed.changes = owed.changes.filter((change) => !isTheirs(change))
    void this.#note(owed)
  }

  /**
   * Somebody has set these since. The level of a strip that he has only opened and closed again for a line check still comes,
   * or the singer would start at the last band's.
   */
  #leaveAlone(set: readonly ParamKey[]): void {
    const owed = this.#owed
    if (!owed?.found || set.length === 0) return
    const theirs = new Set(set)
    const isLeft = (key: ParamKey) =>
      splitParamKey(key).path === P.fader ? !theirs.has(key) : !handsOn(key).some((hand) => theirs.has(hand))
    if (owed.found.rest.every(({ key }) => isLeft(key))) return
    const found = withOnly(owed.found, isLeft)
    // Whoever waits for the console's answer to it knows it by this.
    owed.found = found
    if (found || owed.isOnItsWay) this.#replace(owed)
    else this.#complete(owed)
  }
}

/** Longer than a console can be away before the link counts as lost. */
const LOST_WITHIN_MS = 10_000

/** So many strips at the most while the console is away. */
const MOVED_BY_HANDS = 4

const entitiesOf = (keys: Iterable<ParamKey>): EntityId[] => [
  ...new Set(Array.from(keys, (key) => splitParamKey(key).entity)),
]

/** A gain or 48 V changes with the input, too. */
function isMovedByHand(key: ParamKey): boolean {
  const { path } = splitParamKey(key)
  return isLivePath(path) && !isPreampPath(path)
}

/**
 * They stand neither as in the scene nor as before, or as before though the scene `hadArrived`: who mutes a microphone at the
 * desk must not find it open again.
 */
function movedSince(
  { before = {}, changes }: BegunScene,
  cache: Pick<ConsoleStateCache, 'get'>,
  hadArrived: (change: ParamChange) => boolean,
): Set<ParamKey> {
  const scene = new Map(changes.map(({ key, value }) => [key, value]))
  const moved = new Set<ParamKey>()
  for (const [name, then] of Object.entries(before)) {
    const key = name as ParamKey
    const now = cache.get(key)
    const value = scene.get(key) ?? then
    if (now === undefined || sameValue(now, value)) continue
    if (!sameValue(now, then) || hadArrived({ key, value })) moved.add(key)
  }
  return moved
}

type Held = (key: ParamKey) => ParamValue | undefined

/** Whether the scene has a strip, or its send, louder than it is now. */
function getsLouder(key: ParamKey, inScene: Held, held: Held): boolean {
  const { entity, path } = splitParamKey(key)
  const [fader, mute] = [paramKey(entity, P.fader), paramKey(entity, P.mute)]
  if (path !== P.fader && path !== P.mute) return riseOf({ key, value: inScene(key) ?? 0 }, held(key)) >= 0
  if (isOn(inScene(mute))) return false
  return isOn(held(mute)) || riseOf({ key: fader, value: inScene(fader) ?? 0 }, held(fader)) > 0
}

/** Since that time on the monotonic clock. What comes with a new model, such as an EQ's gains, would pass for a hand's, too. */
export function isSetByHand(key: ParamKey, driver: ConsoleDriver | undefined, since: number): boolean {
  return isLivePath(splitParamKey(key).path) && handsOn(key).some((hand) => driver?.handledSince(hand, since))
}

/**
 * Fader and mute open a microphone together. Whoever opens one that the scene has just muted leaves the mute as it stood
 * before: by the mute alone it would pass for one that never arrived, and he would be cut off.
 */
function handsOn(key: ParamKey): ParamKey[] {
  const { entity, path } = splitParamKey(key)
  return path === P.fader || path === P.mute ? [paramKey(entity, P.fader), paramKey(entity, P.mute)] : settersOf(key)
}

/** With what a scene that holds some sections or strips only leaves missing of the one before it. */
function withRestOf(earlier: Owed, begun: BegunScene): BegunScene & Pick<Owed, 'found'> {
  const set = new Set(begun.changes.map(({ key }) => key))
  const isLeft = (key: ParamKey) => !set.has(key)
  const found = earlier.found && withOnly(earlier.found, isLeft)
  const rest = earlier.found ? (found?.rest ?? []) : earlier.changes.filter(({ key }) => isLeft(key))
  if (rest.length === 0) return begun
  const before = { ...earlier.before, ...begun.before }
  return { ...earlier, before, changes: [...rest, ...begun.changes], found }
}

/** Absent once nothing of it is missing. */
function withOnly(found: Found, isLeft: (key: ParamKey) => boolean): Found | undefined {
  const missing = new Set([...found.missing].filter(isLeft))
  return missing.size > 0 ? { ...found, missing, rest: found.rest.filter(({ key }) => isLeft(key)) } : undefined
}

/** What was lost, and what hangs on it. */
function restOf(changes: readonly ParamChange[], lost: ReadonlySet<ParamKey>): ParamChange[] {
  const broken = new Set([...lost].filter(hasOthersBeneath).map((key) => splitParamKey(key).entity))
  return changes.filter(({ key }) => lost.has(key) || broken.has(splitParamKey(key).entity))
}

/** Another model has other parameters, and another input another preamp. */
function hasOthersBeneath(key: ParamKey): boolean {
  const { path } = splitParamKey(key)
  return isModelPath(path) || isPatchPath(path)
}
