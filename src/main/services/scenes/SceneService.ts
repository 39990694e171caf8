import { setImmediate as letFadersThrough, setTimeout as sleep } from 'node:timers/promises'
import { deskReading } from '../../../shared/domain/connection'
import { type EntityId, isStripId } from '../../../shared/domain/entities'
import {
  isPatch,
  isPreamp,
  P,
  type ParamChange,
  type ParamKey,
  type ParamValue,
  paramKey,
  splitParamKey,
} from '../../../shared/domain/params'
import {
  FULL_SCENE_SCOPE,
  type LocalScene,
  type RecallEffects,
  type RecallForecast,
  SCENE_SECTIONS,
  type SceneRecallResult,
  type SceneScope,
  type SceneSection,
  type SceneSummary,
  setsWholeMix,
  type UnfinishedScene as UnfinishedSummary,
} from '../../../shared/domain/scenes'
import { type Held, isLeftBehind } from '../../../shared/fx/inserts'
import type {
  BlankConsoleRequest,
  BlankConsoleResult,
  RecallSceneRequest,
  SaveSceneRequest,
} from '../../../shared/ipc/records'
import { fail, type IpcFailure, type IpcResult, NOT_PERMITTED, ok, type Unsubscribe } from '../../../shared/ipc/results'
import {
  type Capability,
  mayLoadConsoleScenes,
  type PermissionPolicy,
  writableBy,
} from '../../../shared/permissions/permissions'
import { createId } from '../../../shared/utils/createId'
import { Emitter } from '../../../shared/utils/Emitter'
import { sameValue } from '../../../shared/utils/sameValue'
import { uniqueName } from '../../../shared/utils/uniqueName'
import type { CategoryLogger } from '../../logging/Logger'
import { absentWhenMissing, absentWhenUnreadable, isMissing } from '../../persistence/JsonFileStore'
import { type SceneRepository, summaryOf } from '../../persistence/SceneRepository'
import type { ConsoleDriver } from '../../protocol/consoleDriver'
import type { ConsoleSetter, SettableConnection } from '../ConsoleSetter'
import type { ConsoleStateCache } from '../ConsoleStateCache'
import { refuseWithout } from '../refuseWithout'
import { ConsoleReset } from './ConsoleReset'
import { altInputs, idleInputs, preampsOf } from './idleInputs'
import { LastSet } from './LastSet'
import { recallEffects } from './recallEffects'
import { BEING_READ_AGAIN, refuseWhileReading } from './refuseWhileReading'
import { runsDesk, SceneShare } from './SceneShare'
import { CONNECTION_LOST, SceneWriter, settings } from './SceneWriter'
import { inSceneScope } from './sceneScope'
import { forAllPlayers } from './sharedInputs'
import type { UnfinishedScene } from './UnfinishedScene'
import type { SceneOnItsWay } from './UnfinishedSceneNote'
import { type HandsWatch, watchHands } from './watchHands'

interface ReadConsole extends SettableConnection {
  /** Asks the console, since what we hold could be another's or out of date. */
  isStillThere(): Promise<boolean>
  /** Done when what may have been missed of late has been read, or that takes too long. */
  caughtUp(): Promise<void>
}

interface SceneServiceDeps {
  repository: SceneRepository
  cache: ConsoleStateCache
  connection: ReadConsole
  setter: ConsoleSetter
  unfinished: UnfinishedScene
  /** What somebody holds down at the moment, as it is once he lets go. */
  comingBack: () => ReadonlyMap<ParamKey, ParamValue>
  /** Of this computer, also from an earlier run. */
  heldSceneId: () => string | undefined
  /** Goes up whenever that console is set to another scene, its own or one of this computer. */
  scenesLoaded: (serial: string | undefined) => number
  /** The scene that the console holds from now on; none when it was blanked. One that is finished was recalled earlier. */
  onHeld: (scene: Pick<SceneSummary, 'id' | 'name'> | undefined, at?: number) => void
  /** All that the console holds has been saved as this scene. */
  onSaved: (scene: Pick<SceneSummary, 'id' | 'name'>) => void
  onRenamed: (scene: Pick<SceneSummary, 'id' | 'name'>) => void
  log: CategoryLogger
  /** Of whoever the current call is for. */
  policy: () => PermissionPolicy
  now?: () => number
}

/** What scenes have done to one console. */
interface Past {
  lastSet: LastSet
  /** What the console was set to before it was blanked last. */
  beforeBlank?: SceneSummary
}

/** Local scenes: what the console was set to, kept on this computer. */
export class SceneService {
  readonly #setter: ConsoleSetter
  readonly #repository: SceneRepository
  readonly #cache: ConsoleStateCache
  readonly #connection: ReadConsole
  readonly #log: CategoryLogger
  readonly #policy: () => PermissionPolicy
  readonly #unfinished: UnfinishedScene
  readonly #share: SceneShare
  readonly #writer: SceneWriter
  readonly #reset: ConsoleReset
  readonly #comingBack: SceneServiceDeps['comingBack']
  /** By the console's serial number. */
  readonly #pasts = new Map<string | undefined, Past>()
  readonly #heldSceneId: SceneServiceDeps['heldSceneId']
  readonly #scenesLoaded: SceneServiceDeps['scenesLoaded']
  readonly #onHeld: SceneServiceDeps['onHeld']
  readonly #onSaved: SceneServiceDeps['onSaved']
  readonly #onRenamed: SceneServiceDeps['onRenamed']
  readonly #now: () => number
  readonly #held = (key: ParamKey) => this.#cache.get(key)
  readonly #changes = new Emitter<void>()

  constructor({
    repository,
    cache,
    connection,
    setter,
    unfinished,
    comingBack,
    heldSceneId,
    scenesLoaded,
    onHeld,
    onSaved,
    onRenamed,
    log,
    policy,
    now = Date.now,
  }: SceneServiceDeps) {
    this.#setter = setter
    this.#repository = repository
    this.#cache = cache
    this.#connection = connection
    this.#unfinished = unfinished
    this.#comingBack = comingBack
    this.#heldSceneId = heldSceneId
    this.#scenesLoaded = scenesLoaded
    this.#onHeld = onHeld
    this.#onSaved = onSaved
    this.#onRenamed = onRenamed
    this.#log = log
    this.#policy = policy
    this.#now = now
    const held = this.#held
    this.#share = new SceneShare({ policy, held })
    const deps = { connection, setter, unfinished, policy, share: this.#share }
    this.#writer = new SceneWriter(deps)
    this.#reset = new ConsoleReset({ ...deps, writer: this.#writer, held })
    cache.onBatch((batch) => this.#past.lastSet.heard(batch, this.#connection.driver))
  }

  async list(): Promise<IpcResult<SceneSummary[]>> {
    return ok(await this.#repository.list())
  }

  onChanged(listener: () => void): Unsubscribe {
    return this.#changes.on(listener)
  }

  /**
   * After a cue the console is read again for some seconds. Whoever saves it meanwhile waits for that between two turns, so
   * that he holds up nobody's next scene. Once that is on, it would be saved under the name of the one before.
   */
  async save(request: SaveSceneRequest): Promise<IpcResult<SceneSummary>> {
    const serial = () => this.#connection.getState().identity?.serial
    const desk = serial()
    const loaded = () => this.#scenesLoaded(desk)
    const isReadAgain = () => refuseWhileReading(this.#connection.getState()) === BEING_READ_AGAIN
    const giveUpAt = performance.now() + READ_AGAIN_LIMIT_MS
    let meant: number | undefined
    let hands: HandsWatch | undefined
    try {
      for (;;) {
        const saved = await this.#setter.turns.run(async () => {
          // The other desk's microphones would stand under this one's name.
          if (desk !== undefined && serial() !== undefined && serial() !== desk) return DESK_CHANGED
          meant ??= loaded()
          hands ??= watchHands({
            cache: this.#cache,
            driver: this.#connection.driver,
            comingBack: this.#comingBack(),
            toldUntil: this.#past.lastSet.toldUntil,
          })
          return loaded() === meant ? this.#save(request, [], hands.before) : OVERTAKEN
        })
        if (saved !== BEING_READ_AGAIN || performance.now() > giveUpAt) return saved
        while (isReadAgain() && loaded() === meant && performance.now() < giveUpAt) await sleep(LOOK_AGAIN_MS)
      }
    } finally {
      hands?.stop()
    }
  }

  rename(id: string, name: string): Promise<IpcResult<SceneSummary>> {
    return this.#setter.turns.run(async () => {
      const refusal = this.#refuse('scenes.manage')
      if (refusal) return refusal
      const trimmed = name.trim()
      if (!trimmed) return NAME_REQUIRED
      const scene = await this.#repository.get(id).catch(absentWhenUnreadable)
      if (!scene) return fail('NOT_FOUND', 'Scene not found')
      const renamed = { ...scene, name: trimmed, updatedAt: this.#now() }
      await this.#repository.save(renamed)
      this.#changes.emit()
      this.#log.info('Scene renamed', { id, from: scene.name, to: trimmed })
      this.#onRenamed(renamed)
      return ok(summaryOf(renamed))
    })
  }

  delete(id: string, confirmed: boolean): Promise<IpcResult<void>> {
    return this.#setter.turns.run(async () => {
      const refusal = this.#refuse('scenes.manage')
      if (refusal) return refusal
      if (confirmed !== true) return fail('VALIDATION', 'Scene deletion must be confirmed')
      if (!(await this.#repository.exists(id))) return fail('NOT_FOUND', 'Scene not found')
      const scene = (await this.#repository.list()).find((each) => each.id === id)
      await this.#repository.remove(id)
      this.#changes.emit()
      this.#log.info('Scene deleted', { id, name: scene?.name })
      // What is on has no name any more by which anybody could find it.
      this.#onRenamed({ id, name: '' })
      return ok()
    })
  }

  async recall({
    id,
    scope,
    confirmed,
    comparedAt = performance.now(),
  }: RecallSceneRequest): Promise<IpcResult<SceneRecallResult>> {
    const refusal = this.#refuse('scenes.recall')
    if (refusal) return refusal
    if (confirmed !== true) return fail('VALIDATION', 'Scene recall must be confirmed')
    const { driver } = this.#connection
    if (!driver) return NOT_CONNECTED
    const startedAt = performance.now()
    // Whoever presses for another scene while the last one waits until the console has been read means the other one.
    const replacesAll = deskReading(this.#connection.getState()) === 'running' && this.#replacesAll(id, scope)
    // In turn before the scene is read: otherwise whatever is asked for meanwhile would overtake it.
    const recalled = await this.#setter.runSoon(async () => {
      const scene = await this.#read(id)
      if (!scene.ok) return scene
      await letFadersThrough()
      const { name, values } = scene.value
      const all = changesOf(values)
      const chosen = scope ?? scene.value.scope
      const isChosen = ({ key }: ParamChange) => inSceneScope(key, chosen)
      if (!all.some(isChosen)) return NOTHING_CHOSEN
      const changes = this.#share.withoutOthersEffects(all, scene.value.scope, chosen)
      if (!changes.some(isChosen)) return EFFECTS_ELSEWHERE
      // A musician's recall changes his own mix, and a correction its own strips: the song stays the one that it was.
      const isForAll = runsDesk(this.#policy()) && [chosen, scene.value.scope].every(holdsAllStrips)
      const permitted = this.#share.permitted(changes, chosen)
      const withheld = this.#share.withheld(changes, permitted, chosen)
      const leaves = this.#share.leaves(changes, permitted, withheld, chosen)
      // Its names alone don't make it the scene that is on.
      const isLevel = (section: SceneSection) => section === 'mix' || section === 'sends'
      const setsMix = chosen.sections.some(isLevel) || !scene.value.scope.sections.some(isLevel)
      const isPart = !isForAll || !setsMix
      const scopes = [chosen, scene.value.scope]
      const leavesRest = !scopes.every(setsWholeMix)
      const endsLast = !leavesRest && !scopes.every(isOfAll) && mayLoadConsoleScenes(this.#policy())
      const cutOff = endsLast ? this.#unfinished.rest() : undefined
      const asked = { scene: { id, name }, isPart, leavesRest, changes }
      const applied = await this.#writer.apply(driver, asked, chosen, comparedAt)
      if (!applied.ok) return applied
      const { verified, changed, skipped, leftToHands } = applied.value
      // One that holds the mix alone, or a volunteer's own strips, leaves what others have set.
      this.#past.lastSet.set(permitted)
      const groupsLeft = this.#share.groupsLeft(withheld)
      const { strips } = this.#policy().scope
      const mayWrite = writableBy(this.#policy())
      const leftAlone = withheld
        .filter((change) => isPreamp(change) && mayWrite(change.key))
        .map(({ key }) => splitParamKey(key).entity)
      // One that stays on another input keeps that one's gain, whoever else plays it.
      const isShared = (strip: EntityId) => leftAlone.includes(strip) && !leaves?.patched.includes(strip)
      const preampsLeft = strips === 'all' ? [] : strips.filter(isShared)
      const result = {
        sceneId: id,
        changed,
        skipped: skipped + all.length - changes.length,
        withheld: withheld.length,
        ...(groupsLeft.length > 0 && { groupsLeft }),
        ...(leaves && { leaves }),
        ...(preampsLeft.length > 0 && { preampsLeft }),
        ...(leftToHands.length > 0 && { leftToHands }),
        ...this.#neverArrived(cutOff, permitted),
        durationMs: elapsedMs(startedAt),
      }
      this.#log.info('Scene recalled', { id, name, ...result })
      if (!isPart && (withheld.length === 0 || changed > 0)) this.#onHeld({ id, name })
      return ok({ result, verified })
    }, replacesAll)
    if (!recalled) return this.#tooLate(id)
    if (!recalled.ok) return recalled
    const { result, verified } = recalled.value
    // A musician isn't offered to finish it: he would take a microphone that it has left open for muted.
    if (mayLoadConsoleScenes(this.#policy())) return ok(result)
    const missing = (await verified).length
    if (missing === 0) return ok(result)
    return this.#connection.driver === driver ? notArrived(missing) : CONNECTION_LOST
  }

  /** The console has loaded a scene of its own. */
  consoleLoaded(): void {
    this.#past.lastSet.loaded()
  }

  /** It did while nobody heard of it: its values would pass for a hand's, and the question name every strip. */
  consoleHadLoaded(): void {
    this.#past.lastSet = new LastSet(this.#cache)
  }

  async compare(id: string, scope: SceneScope): Promise<IpcResult<RecallForecast>> {
    const refusal = this.#refuse('scenes.recall')
    if (refusal) return refusal
    const { driver } = this.#connection
    const comparedAt = performance.now()
    const scene = await this.#read(id)
    if (!scene.ok) return scene
    await this.#remember()
    const all = this.#share.withoutOthersEffects(changesOf(scene.value.values), scene.value.scope, scope)
    const permitted = this.#share.permitted(all, scope)
    const due = this.#share.due(all, permitted)
    await this.#readComing(due)
    // It stays: whoever mutes the piano right after his yes would be asked whether to open it.
    const isMutedSince = (key: ParamKey) => key.endsWith(`/${P.mute}`) && driver?.handledSince(key, comparedAt)
    const changes = due.filter(({ key }) => !isMutedSince(key))
    const withheld = this.#share.withheld(all, permitted, scope)
    const leaves = this.#share.leaves(all, permitted, withheld, scope)
    const leavesOthers = this.#share.leavesOthers(changes, withheld)
    return ok({ ...this.#effectsOf(changes), ...(leaves && { leaves }), leavesOthers, comparedAt })
  }

  /** Sets the console to its reset values, once what it was set to has been saved as a scene. */
  async blank({ keepRouting, confirmed }: BlankConsoleRequest): Promise<IpcResult<BlankConsoleResult>> {
    const refusal = this.#refuse('scenes.recall') ?? this.#refuse('scenes.manage')
    if (refusal) return refusal
    if (confirmed !== true) return fail('VALIDATION', 'Blanking the console must be confirmed')
    const { driver } = this.#connection
    if (!driver) return NOT_CONNECTED
    const reading = refuseWhileReading(this.#connection.getState())
    if (reading) return reading

    const askedAt = performance.now()
    const unfinished = this.#unfinished.get()
    // Once more after one that the console has only in part: what it holds now is nothing to go back to.
    const before = unfinished && unfinished.name === undefined ? this.#past.beforeBlank : undefined
    return this.#setter.turns.run(async () => {
      const backup = await this.#save(
        {
          // Who blanks twice in a minute must find the scene from before the first one.
          name: uniqueName(`Before blank ${localMinute(new Date(this.#now()))}`, await this.#repository.list()),
          notes: 'Saved automatically before the console was blanked; recall it to undo.',
          scope: FULL_SCENE_SCOPE,
        },
        keepRouting ? [] : [...idleInputs(driver.resetState(), this.#held), ...altInputs(FULL_SCENE_SCOPE, this.#held)],
      )
      if (!backup.ok) return backup
      const kept = before ?? backup.value
      this.#past.beforeBlank = kept
      const startedAt = performance.now()
      const applied = await this.#reset.apply(driver, keepRouting, askedAt)
      if (!applied.ok) return applied
      // A volunteer blanks his own strips only: the song is still on, and GO has to ask before it loads another.
      if (runsDesk(this.#policy())) this.#onHeld(undefined)
      const { changed, leftToHands } = applied.value
      const durationMs = elapsedMs(startedAt)
      this.#log.warn('Console blanked', { keepRouting, backup: backup.value.id, changed, durationMs })
      const left = leftToHands.length > 0 && { leftToHands }
      return ok({ backup: kept, ...(before && { since: backup.value }), changed, ...left })
    })
  }

  /** An input may keep the last band's gain and 48 V: this scene doesn't hold them, and nobody waits for the one before. */
  #neverArrived(
    cutOff: SceneOnItsWay | undefined,
    given: readonly ParamChange[],
  ): Pick<SceneRecallResult, 'neverArrived'> {
    if (!cutOff) return {}
    const set = new Set(given.map(({ key }) => key))
    const lost = cutOff.changes.filter(({ key, value }) => !set.has(key) && !sameValue(this.#held(key), value))
    if (lost.length === 0) return {}
    const { scene } = cutOff
    return {
      neverArrived: { ...(scene && { name: scene.name }), missing: lost.length, effects: this.#effectsOf(lost) },
    }
  }

  getUnfinished(): IpcResult<UnfinishedSummary | null> {
    return ok(this.#withEffects(this.#unfinished.get()))
  }

  onUnfinished(listener: (scene: UnfinishedSummary | null) => void): void {
    this.#unfinished.onChange((scene) => listener(this.#withEffects(scene)))
  }

  #withEffects(scene: UnfinishedSummary | null): UnfinishedSummary | null {
    const rest = this.#unfinished.rest()
    return scene && rest ? { ...scene, effects: this.#effectsOf(rest.changes) } : scene
  }

  /** Writes what is missing of the scene during which the console fell silent. Yields how many settings that changed. */
  async finish(): Promise<IpcResult<number>> {
    const refusal = this.#refuse('scenes.recall')
    if (refusal) return refusal
    const { driver } = this.#connection
    if (!driver) return NOT_CONNECTED
    const askedAt = performance.now()
    const finished = await this.#setter.turns.run(async () => {
      const policy = this.#policy()
      const mayWrite = writableBy(policy)
      const rest = this.#unfinished.rest()
      if (!rest) return fail('CONFLICT', 'Nothing is left to finish')
      // Finished in part, it would pass for whole.
      if (!mayLoadConsoleScenes(policy) || !rest.changes.every(({ key }) => mayWrite(key))) return NOT_PERMITTED
      const applied = await this.#writer.apply(driver, rest, FULL_SCENE_SCOPE, askedAt)
      if (!applied.ok) return applied
      const { changed, skipped } = applied.value
      this.#log.info('Scene finished', { ...rest.scene, changed, skipped })
      if (!rest.isPart) this.#onHeld(rest.scene, rest.at)
      return applied
    })
    if (!finished.ok) return finished
    // It has failed to arrive before: whoever asks for it once more waits for the console's word.
    const missing = (await finished.value.verified).length
    return missing > 0 ? notArrived(missing) : ok(finished.value.changed)
  }

  /**
   * `idle`: inputs that no strip plays, and whose preamps it is to hold as well. `before`: what has changed since it was asked
   * for, and isn't meant.
   */
  async #save(
    { id, name, notes, scope, overwrite }: SaveSceneRequest,
    idle: readonly EntityId[] = [],
    before: ReadonlyMap<ParamKey, ParamValue> = new Map(),
  ): Promise<IpcResult<SceneSummary>> {
    const refusal = this.#refuse('scenes.manage')
    if (refusal) return refusal
    const trimmed = name.trim()
    if (!trimmed) return NAME_REQUIRED
    const existing = id === undefined ? undefined : await this.#repository.get(id).catch(absentWhenMissing)
    const { driver } = this.#connection
    if (!driver) return fail('NOT_CONNECTED', 'Connect to a console before saving a scene')
    if (!(await this.#connection.isStillThere()))
      return fail('NOT_CONNECTED', this.#connection.getState().lastError ?? NOT_ANSWERING)
    // Of what got lost on its way the console still holds the last song, and both would end up in one scene. And what a
    // hand has muted there in a short gap of the network would be open in it.
    const [hasArrived] = await Promise.all([this.#setter.hasArrived(), this.#connection.caughtUp()])
    if (!hasArrived) return STILL_ARRIVING
    // A scene that is saved right after a model was loaded would hold the settings of the last one.
    await driver.settled()
    const reading = refuseWhileReading(this.#connection.getState())
    if (reading) return reading
    if (existing && overwrite !== true) return fail('CONFLICT', `Scene "${existing.name}" already exists`)

    const now = this.#now()
    const alts = altInputs(scope, this.#held)
    await Promise.all([driver.reachInputs(idle), inTime(driver.reachInputs(alts), SAVE_WAITS_MS)])
    const comingBack = this.#comingBack()
    const meant = (key: ParamKey) => before.get(key) ?? comingBack.get(key) ?? this.#cache.get(key)
    const held = [...this.#capture(driver, scope, meant), ...preampsOf([...new Set([...idle, ...alts])], meant)]
    if (held.length === 0) return NOTHING_TO_SAVE
    const serial = this.#connection.getState().identity?.serial
    const scene: LocalScene = {
      id: id ?? createId(),
      name: trimmed,
      source: 'local',
      ...(notes !== undefined && { notes }),
      createdAt: existing?.createdAt ?? now,
      updatedAt: now,
      ...(serial !== undefined && { consoleSerial: serial }),
      paramCount: held.length,
      scope,
      values: Object.fromEntries(held),
    }
    await letFadersThrough()
    await this.#repository.save(scene)
    this.#changes.emit()
    const message = existing ? 'Scene overwritten' : 'Scene saved'
    this.#log.info(message, { id: scene.id, name: trimmed, params: scene.paramCount })
    if (existing) this.#unfinished.replaced(scene.id)
    // The engineer would read a volunteer's scene as the song that he has recalled.
    if (isOfAll(scope) && runsDesk(this.#policy())) this.#onSaved({ id: scene.id, name: trimmed })
    return ok(summaryOf(scene))
  }

  #capture(driver: ConsoleDriver, scope: SceneScope, meant: Held): [ParamKey, ParamValue][] {
    const held: [ParamKey, ParamValue][] = []
    for (const { key, snapshot, readOnly } of driver.getDescriptors()) {
      if (!snapshot || readOnly || !inSceneScope(key, scope) || this.#share.isOthersEffect(key, scope)) continue
      // A recall would bring an effect back to where it was taken from.
      const value = isLeftBehind(key, this.#held) ? 'NONE' : meant(key)
      if (value !== undefined) held.push([key, value])
    }
    return held
  }

  /** After a restart nobody knows what a hand has set since the last scene, but which scene that was. */
  async #remember(): Promise<void> {
    const { lastSet } = this.#past
    const id = this.#heldSceneId()
    if (!lastSet.isEmpty || !id) return
    const scene = await this.#read(id)
    if (scene.ok && lastSet.isEmpty) lastSet.set(changesOf(scene.value.values))
  }

  get #past(): Past {
    const serial = this.#connection.getState().identity?.serial
    const past = this.#pasts.get(serial) ?? { lastSet: new LastSet(this.#cache) }
    this.#pasts.set(serial, past)
    return past
  }

  #effectsOf(changes: readonly ParamChange[]): RecallEffects {
    return recallEffects(forAllPlayers(changes, this.#held), this.#held, this.#past.lastSet.get)
  }

  /**
   * Nobody knows the gain and 48 V of an input that no strip has as its main one now. A line input has none, and would be
   * asked for them in vain; nor does a slow console hold up the question.
   */
  async #readComing(changes: readonly ParamChange[]): Promise<void> {
    const { driver } = this.#connection
    if (!driver) return
    const withPreamp = new Set(changes.filter(isPreamp).map(({ key }) => splitParamKey(key).entity))
    const patches = changes.filter((change) => isPatch(change) && withPreamp.has(splitParamKey(change.key).entity))
    const coming = idleInputs(new Map(patches.map(({ key, value }) => [key, value])), this.#held)
    const alts = [...withPreamp].filter((entity) => !isStripId(entity))
    const unread = [...coming, ...alts].filter((input) => !driver.hasParam(paramKey(input, P.preampPhantom)))
    if (unread.length > 0) await inTime(driver.reachInputs(unread), QUESTION_WAITS_MS)
  }

  /** Whether nothing is left of the scene before it. */
  async #replacesAll(id: string, scope = FULL_SCENE_SCOPE): Promise<boolean> {
    if (!mayLoadConsoleScenes(this.#policy()) || !isOfAll(scope)) return false
    const scene = await this.#read(id)
    return scene.ok && isOfAll(scene.value.scope)
  }

  async #tooLate(id: string): Promise<IpcFailure> {
    const scene = await this.#read(id)
    if (!scene.ok) return scene
    const { name } = scene.value
    this.#log.warn('Scene not recalled: the console was busy', { id, name })
    return fail('CONFLICT', `The console was busy, so “${name}” wasn’t recalled. Recall it again.`)
  }

  async #read(id: string): Promise<IpcResult<LocalScene>> {
    try {
      return ok(await this.#repository.get(id))
    } catch (error) {
      return fail(isMissing(error) ? 'NOT_FOUND' : 'IO', 'Scene not found')
    }
  }

  #refuse(capability: Capability): IpcFailure | undefined {
    return refuseWithout([capability], this.#policy(), this.#log, 'Denied scene action')
  }
}

const LOOK_AGAIN_MS = 250
const QUESTION_WAITS_MS = 200
/** A cue takes five to seven seconds, on a slow network more. */
const READ_AGAIN_LIMIT_MS = 12_000
/** A playback track as alt source has no preamp, and would be waited for in vain. */
const SAVE_WAITS_MS = 1000
const inTime = (reading: Promise<void>, limitMs: number) => Promise.race([reading, sleep(limitMs)])

const NAME_REQUIRED = fail('VALIDATION', 'Scene name is required')
const NOT_CONNECTED = fail('NOT_CONNECTED', 'No console connected')
const NOT_ANSWERING = 'The console isn’t answering, so no scene was saved; try again when it does'
const STILL_ARRIVING = fail('CONFLICT', 'The last scene is still arriving at the console; try again in a few seconds')
const DESK_CHANGED = fail('CONFLICT', 'Control went to another desk before this one had been read')
const OVERTAKEN = fail('CONFLICT', 'Another scene came before this one had been read')

const notArrived = (missing: number) =>
  fail('CONFLICT', `${settings(missing)} of the scene did not arrive; recall it again`)

const NOTHING_CHOSEN = fail('VALIDATION', 'Nothing was recalled: the scene holds none of the chosen sections')

const EFFECTS_ELSEWHERE = fail(
  'VALIDATION',
  'Nothing was recalled: the effects in this scene work on none of its strips now',
)

const NOTHING_TO_SAVE = fail('VALIDATION', 'Nothing to save: the chosen strips have none of the chosen settings')

const holdsAllStrips = ({ strips }: Pick<SceneScope, 'strips'>) => strips === 'all'
const isOfAll = ({ sections, strips }: SceneScope) => strips === 'all' && sections.length === SCENE_SECTIONS.length

function changesOf(values: LocalScene['values']): ParamChange[] {
  const changes: ParamChange[] = []
  for (const key in values) changes.push({ key: key as ParamKey, value: values[key as ParamKey] as ParamValue })
  return changes
}

const elapsedMs = (startedAt: number) => Math.round(performance.now() - startedAt)

/** "2026-01-31 21:05" */
function localMinute(date: Date): string {
  const two = (part: number) => String(part).padStart(2, '0')
  const day = [date.getFullYear(), two(date.getMonth() + 1), two(date.getDate())].join('-')
  return `${day} ${two(date.getHours())}:${two(date.getMinutes())}`
}
