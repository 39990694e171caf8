import { setImmediate as letFadersThrough, setTimeout as sleep } from 'node:timers/promises'
import { type ConnectionState, deskReading, liveSerial } from '../../shared/domain/connection'
import type { StripId } from '../../shared/domain/entities'
import {
  isFaderOrMute,
  isLivePath,
  isModelPath,
  isOn,
  isPatch,
  isPreamp,
  P,
  type ParamChange,
  type ParamKey,
  type ParamValue,
  type PlannedChange,
  paramKey,
  splitParamKey,
} from '../../shared/domain/params'
import { inputOf } from '../../shared/domain/strips'
import { type Held, hostOf, insertSlotKey, isInsertSlot, namedSlot } from '../../shared/fx/inserts'
import { sameValue } from '../../shared/utils/sameValue'
import type { CategoryLogger } from '../logging/Logger'
import type { ConsoleDriver, VerifyOptions } from '../protocol/consoleDriver'
import type { ConsoleStateCache } from './ConsoleStateCache'
import { mayRefuse } from './mayRefuse'
import { pause } from './pause'
import { quietFirst } from './quietFirst'
import { silenceOf } from './silenceOf'
import { TaskChain } from './TaskChain'
import { writeThrough } from './writeThrough'

const REBUILD_LOOK_MS = 25
const REBUILD_LIMIT_MS = 2000
/** Values that a full recall leaves behind when they travel packed arrive when sent once more on their own. */
const SECOND_SENDING_MS = 400
/** A console has 17,000 values: handled in one go, they hold up faders and meters for as long as anyone can feel. */
const WRITTEN_AT_ONCE = 2000
/** Whoever hears nothing for so long presses on, or plays on. */
const START_LIMIT_MS = 5000
/** Whoever saves a scene holds up the next one for so long at most. */
const ARRIVAL_LIMIT_MS = 4000
/** A model or patch that got lost is sent so many times more before all that depends on it. */
const RESENDINGS = 2

/** Its `driver` is absent while no console is connected. */
export interface SettableConnection {
  readonly driver: ConsoleDriver | undefined
  getState(): ConnectionState
}

export interface SetReport {
  /** Values that the console held differently, as far as we know. */
  changed: number
  /** Values that it holds now; the others it has no place for. */
  taken: number
  /** Levels, mutes and sends that hands were on as it came, and that stay otherwise than it has them. */
  leftToHands: readonly ParamKey[]
  /**
   * Done when the console has answered for them, is being set to something else, or has gone. Yields what has not reached
   * it though it was sent again.
   */
  verified: Promise<readonly ParamKey[]>
  /** Aborted when the console has loaded a scene of its own in place of the rest, or has gone. */
  overruled: AbortSignal
}

/**
 * Sets a console to a stored state. It has to hear of the input patch first, since preamps are reached through it;
 * then of the models, since setting one rebuilds the parameters beneath it; then of everything else. Afterwards what
 * it did not take is made good in the background.
 */
export class ConsoleSetter {
  /** For whoever sets a state, or keeps what the console is set to: what happened in between would mix two states. */
  readonly turns = new TaskChain()
  /** Leaves out what somebody holds down at the moment. */
  withoutHeld = (changes: readonly ParamChange[]) => changes
  /** Whether somebody pulls it just now: he may be holding down what whistles. */
  isMoving = (_key: ParamKey) => false
  readonly #statesSet = new Map<string | undefined, number>()
  readonly #connection: SettableConnection
  readonly #cache: ConsoleStateCache
  readonly #log: CategoryLogger
  #verification = new AbortController()
  /** What is being verified: of the latest state, and of earlier ones that it leaves alone. */
  #unconfirmed: readonly Unconfirmed[] = []
  /** Done when the verification has ended. */
  #verified: Promise<unknown> = Promise.resolve()
  /** The console may still hold something of the state before. */
  #isArriving = false
  /** Not aborted while somebody waits to set the console to something else altogether. */
  #successor = AbortSignal.abort()
  /** What was shown before the latest state went out. */
  #before = new Map<ParamKey, ParamValue | undefined>()

  constructor(connection: SettableConnection, cache: ConsoleStateCache, log: CategoryLogger) {
    this.#connection = connection
    this.#cache = cache
    this.#log = log
  }

  /** Goes up with each scene, or whatever else sets the whole mix of the console with that serial number. */
  statesSetOn(serial: string | undefined): number {
    return this.#statesSet.get(serial) ?? 0
  }

  /**
   * Yields nothing when the session has ended. What lies beneath a console's models is known only once it has been
   * read: just after the link came back, EQs and effects would be left out. The mix is set at once, and they follow as
   * soon as they are known. What hands have set since the state was asked for stays as it is.
   */
  async set(
    driver: ConsoleDriver,
    changes: readonly ParamChange[],
    askedAt = performance.now(),
  ): Promise<SetReport | undefined> {
    const serial = liveSerial(this.#connection.getState())
    this.#statesSet.set(serial, this.statesSetOn(serial) + 1)
    this.#before = new Map()
    const isReading = () => this.#connection.driver === driver && deskReading(this.#connection.getState()) === 'running'
    if (!isReading() || changes.every(({ key }) => driver.hasParam(key))) return this.#apply(driver, changes, askedAt)

    const families = new Set(changes.filter(isModel).map(({ key }) => familyBelow(key)))
    const isFollowing = (change: ParamChange) => isModel(change) || families.has(familyOf(change.key))
    const mix = await this.#apply(
      driver,
      changes.filter((change) => !isFollowing(change)),
      askedAt,
    )
    if (!mix) return undefined
    // The next application ends the verification of this one.
    let isVerified = false
    void mix.verified.then(() => {
      isVerified = true
    })
    while (!mix.overruled.aborted && (!isVerified || isReading())) {
      // What is left would only hold up the scene that takes its place.
      if (!this.#successor.aborted) return mix
      await sleep(REBUILD_LOOK_MS)
    }
    if (mix.overruled.aborted) return undefined
    const rest = await this.#apply(driver, changes.filter(isFollowing), askedAt)
    if (!rest) return undefined
    const verified = Promise.all([mix.verified, rest.verified]).then((missed) => missed.flat())
    return {
      changed: mix.changed + rest.changed,
      taken: mix.taken + rest.taken,
      leftToHands: [...mix.leftToHands, ...rest.leftToHands],
      verified,
      overruled: rest.overruled,
    }
  }

  /**
   * For a state that went out to a console that had fallen silent: open microphones would be shown as muted. What it has
   * confirmed before that stays: a mute of the scene's would pass for a hand's press that got lost. Yields what may be missing.
   */
  takeBack(driver: ConsoleDriver, changes: readonly ParamChange[], askedAt: number): ParamKey[] {
    const isDoubtful = (change: ParamChange) => {
      const { key, value } = change
      const held = this.#before.get(key)
      if (held === undefined || sameValue(held, value) || driver.hasConfirmed(change)) return false
      return sameValue(this.#cache.get(key), value) || !driver.handledSince(key, askedAt)
    }
    const doubtful = changes.filter(isDoubtful).map(({ key }) => key)
    this.#takeBack(driver, changes, doubtful, this.#before)
    this.tellMissed(driver, doubtful)
    return doubtful
  }

  /** Pages name the microphones that a scene should have closed, also where the console's own word has come before. */
  tellMissed(driver: ConsoleDriver, keys: readonly ParamKey[]): void {
    if (keys.length === 0 || (this.#connection.driver && this.#connection.driver !== driver)) return
    driver.tellNow()
    this.#cache.repeat(keys, 'unconfirmed')
  }

  /**
   * Writes a few changes and yields what the console has not taken, read back from it: all of them when it has gone. Nothing
   * of that stays on the screens, and nothing is sent later. They take their turn among the scenes, unless they belong to the
   * one whose turn it is.
   */
  async setConfirmed(asked: readonly PlannedChange[], { inTurn = false } = {}): Promise<ParamKey[]> {
    // Of two values for one key the first would pass for lost, and be sent again over the second.
    const changes = [...new Map(asked.map((change) => [change.key, change])).values()]
    const keys = changes.map(({ key }) => key)
    const { driver } = this.#connection
    if (!driver) return keys
    const done = new AbortController()
    const silence = silenceOf(driver, done.signal)
    const before = new Map<ParamKey, ParamValue | undefined>()
    let inPlace: readonly ParamChange[] = []
    const missingOf = async (due: readonly ParamChange[], options: VerifyOptions) => {
      const missed = new Set(await driver.verifyWrites(due, { ...options, strict: true }))
      if (this.#connection.driver !== driver) return keys
      const taken = new Set(due.map(({ key }) => key).filter((key) => !missed.has(key) && driver.hasParam(key)))
      return keys.filter((key) => !taken.has(key))
    }
    const silent = new Promise((resolve) => silence.addEventListener('abort', resolve)).then(async () => {
      // Perhaps only its answers were lost: nobody may read that 48V has not gone on where it has.
      await this.#untilAnswered(driver)
      return missingOf(inPlace, { rounds: 0 })
    })
    const confirm = async () => {
      // What is still sent again of the last scene would end up beneath the new model.
      if (changes.some(isModel)) await this.#verified
      // A scene before them may have given the strip another input.
      const inputNow = (key: ParamKey) => inputOf(entityOf(key) as StripId, (each) => this.#cache.get(each))
      inPlace = changes.filter(({ key, input }) => !input || input === inputNow(key))
      for (const { key } of inPlace) before.set(key, this.#cache.get(key))
      const written = await this.#write(driver, inPlace, Number.POSITIVE_INFINITY, silence)
      const missing = written ? await missingOf([...written.sent, ...written.held], { signal: silence }) : keys
      return silence.aborted ? silent : missing
    }
    const confirming = inTurn ? confirm() : this.turns.run(confirm)
    const missing = await Promise.race([confirming, silent]).finally(() => done.abort())
    this.#takeBack(driver, changes, missing, before)
    // Whoever asked shows again what was there before, and that may be another input's.
    this.#cache.repeat(missing)
    return missing
  }

  /** Whether something is still to be sent, or may be sent again. */
  get isAtWork(): boolean {
    return !this.turns.isIdle || this.#unconfirmed.length > 0
  }

  /** Done when the console has taken whatever it is being set to. */
  async settled(): Promise<void> {
    await this.turns.run(async () => {})
    await this.#verified
  }

  /** Whether the console has taken what the last state has changed, or takes it soon. For whoever has the turn. */
  async hasArrived(): Promise<boolean> {
    const deadline = performance.now() + ARRIVAL_LIMIT_MS
    while (this.#isArriving && performance.now() < deadline) await sleep(REBUILD_LOOK_MS)
    return !this.#isArriving
  }

  /**
   * For what changes the whole mix: later, it would come in the middle of another song. Yields nothing when its turn has
   * not come in time, nor does it come then. `replacesAll`: nothing is left of the scene before it.
   */
  async runSoon<T>(job: () => Promise<T>, replacesAll: boolean | Promise<boolean>): Promise<T | undefined> {
    const waiting = new AbortController()
    let isGivenUp = false
    const result = this.turns.run(async () => {
      waiting.abort()
      return isGivenUp ? undefined : job()
    })
    void Promise.resolve(replacesAll).then((isSuccessor) => {
      if (isSuccessor && !waiting.signal.aborted) this.#successor = waiting.signal
    })
    await pause(START_LIMIT_MS, waiting.signal)
    isGivenUp = !waiting.signal.aborted
    waiting.abort()
    return isGivenUp ? undefined : result
  }

  /**
   * Done when all that was asked for until now has been written: a scene that the console then loads stays as it is. Yields
   * whether that was soon enough to load one.
   */
  async makeWay(): Promise<boolean> {
    const isMade = await this.runSoon(async () => {
      this.cancelVerification()
      return true
    }, true)
    return isMade === true
  }

  /** For whenever the console's state is no longer ours: another scene, another session. */
  cancelVerification(): void {
    this.#verification.abort()
    this.#verification = new AbortController()
    this.#unconfirmed = []
  }

  async #apply(driver: ConsoleDriver, wanted: readonly ParamChange[], askedAt: number): Promise<SetReport | undefined> {
    const earlier = this.#unconfirmed
    this.cancelVerification()
    const { signal } = this.#verification
    // Until all of the last application has left and been answered: its models would be taken for those of this one.
    await this.#verified
    const written = await this.#write(driver, wanted, askedAt, signal)
    if (!written) return undefined
    const left = earlier.map(({ changes, since }) => ({ changes: leftAlone(changes, wanted), since }))
    const verified = this.#verify(driver, written, left)
    this.#verified = verified
    return {
      changed: written.changed.length + written.switched,
      taken: written.sent.length + written.held.length,
      leftToHands: written.left
        .filter(({ key, value }) => !sameValue(this.#cache.get(key), value))
        .map(({ key }) => key),
      verified,
      overruled: signal,
    }
  }

  /**
   * Everything in the order that the console needs. Values held already are sent too, since a change at the desk may have
   * escaped us; a model would lose what is set beneath it. Texts held already are only read back: most names are empty, and
   * each would take a datagram of its own. Yields nothing when the session has ended or `end` has come.
   */
  async #write(
    driver: ConsoleDriver,
    wanted: readonly ParamChange[],
    askedAt: number,
    end: AbortSignal,
  ): Promise<Written | undefined> {
    const isOver = () => this.#connection.driver !== driver || end.aborted
    if (isOver()) return undefined
    const state = this.#connection.getState()
    const isUpToDate = deskReading(state) === 'complete' && !state.subscriptionContended
    const isKnown = ({ key }: ParamChange) => driver.hasParam(key)
    const get = (key: ParamKey) => this.#cache.get(key)
    const isHeld = (change: ParamChange) => sameValue(get(change.key), change.value) && !comesBack(change, wanted, get)
    // Whoever mutes a microphone that whistles, or opens one for its word, while the scene is still arriving.
    const isInHand = ({ key, value }: ParamChange) => {
      const { entity, path } = splitParamKey(key)
      if (isLivePath(path) && (driver.handledSince(key, askedAt) || this.isMoving(key))) return true
      // Opened now, it would be heard where the hand has the fader, and not where the scene has it.
      const isOpened = path === P.mute && !isOn(value)
      const fader = paramKey(entity, P.fader)
      return isOpened && (this.isMoving(fader) || driver.handledSince(fader, performance.now() - MOVING_MS))
    }
    const rebuilt = new Set<string>()
    const isRebuilt = ({ key }: ParamChange) => rebuilt.has(familyOf(key))
    const sent: ParamChange[] = []
    const changed: ParamKey[] = []
    const left: ParamChange[] = []
    /** Yields whether it may go on. */
    const sendInParts = async (changes: readonly ParamChange[]): Promise<boolean> => {
      for (let from = 0; from < changes.length; from += WRITTEN_AT_ONCE) {
        await letFadersThrough()
        if (isOver()) return false
        const part = changes.slice(from, from + WRITTEN_AT_ONCE).filter((change) => {
          const isLeft = isInHand(change)
          if (isLeft && !isPreamp(change)) left.push(change)
          return !isLeft
        })
        const changing = new Set(part.filter((change) => isRebuilt(change) || !isHeld(change)))
        const toSend = part.filter((change) => changing.has(change) || typeof change.value !== 'string')
        const written = this.#send(driver, toSend)
        sent.push(...written, ...part.filter((change) => typeof change.value === 'string' && !changing.has(change)))
        for (const change of written) if (changing.has(change)) changed.push(change.key)
      }
      return true
    }
    const { quieter, preamps, others, louder } = quietFirst(wanted, (key) => this.#cache.get(key))
    if (!(await sendInParts(quieter.filter(isKnown)))) return undefined

    const patches = wanted.filter((change) => isPatch(change) && isKnown(change) && !isInHand(change))
    const repatched = patches.filter((change) => !isHeld(change)).length
    const patch = this.#send(driver, patches)

    const selected = wanted.filter(isModel).filter(isKnown)
    const held = selected.filter(isHeld)
    const toLoad = selected.filter((model) => !held.includes(model))
    const models = this.#send(driver, toLoad)
    const first = [...patch, ...models]
    const missed = repatched + models.length > 0 ? await this.#sendMissed(driver, first, isInHand, isOver) : []
    const refused = await this.#refusedOf(driver, missed.filter(isModel))
    // What the console refuses brings no parameters: waiting for them would keep the band muted for seconds.
    const loaded = models.filter((model) => !refused.has(model) || isHeld(model))
    for (const { key } of loaded) rebuilt.add(familyBelow(key))
    if (rebuilt.size > 0) await this.#untilKnown(driver, wanted.filter(isRebuilt))
    if (isOver()) return undefined

    const unpatched = new Set(missed.filter(isPatch).map(({ key }) => entityOf(key)))
    const isAtOtherInput = (change: ParamChange) => isPreamp(change) && unpatched.has(entityOf(change.key))
    const rest = [...preamps, ...others, ...louder].filter(
      (change) => !isPatch(change) && !isModel(change) && isKnown(change) && !isAtOtherInput(change),
    )
    if (!(await sendInParts(rest))) return undefined
    const due = first.filter((change) => !refused.has(change))
    const late = wanted.filter((change) => (isRebuilt(change) && !isKnown(change)) || isAtOtherInput(change))
    const switched = repatched + models.length
    return { sent: [...due, ...sent], changed, switched, held, late, left, isInHand, isUpToDate }
  }

  #send(driver: ConsoleDriver, changes: readonly ParamChange[]): readonly ParamChange[] {
    for (const { key } of changes) if (!this.#before.has(key)) this.#before.set(key, this.#cache.get(key))
    const { sent } = writeThrough(driver, this.#cache, this.withoutHeld(changes), { mode: 'bulk', origin: 'scene' })
    // Also those that stand so already: a window that warns of an open microphone learns that it is meant to be open.
    this.#cache.repeat(sent.map(({ key }) => key).filter(isFaderOrMute), 'scene')
    return sent
  }

  /**
   * A single lost datagram would leave many strips on their old models and inputs. It has to be made good now: a model
   * that is set again later loses the parameters that were set beneath it, and phantom power would reach the old input.
   * Yields what the console does not take.
   */
  async #sendMissed(
    driver: ConsoleDriver,
    written: readonly ParamChange[],
    isInHand: Written['isInHand'],
    isOver: () => boolean | undefined,
  ) {
    let missed = written
    for (let resendings = RESENDINGS; ; resendings--) {
      const keys = new Set(await driver.verifyWrites(missed, { rounds: 0, strict: true }))
      missed = missed.filter((change) => keys.has(change.key) && !isInHand(change))
      if (missed.length === 0 || resendings === 0 || isOver()) return missed
      this.#send(driver, missed)
    }
  }

  /** Another firmware has other models. Later nobody could ask for it: a model that is set again starts anew. */
  async #refusedOf(driver: ConsoleDriver, models: readonly ParamChange[]): Promise<ReadonlySet<ParamChange>> {
    if (models.length === 0) return new Set()
    const lost = new Set(await driver.verifyWrites(models, { rounds: 0, strict: true, mayRefuse: () => true }))
    return new Set(models.filter(({ key }) => !lost.has(key)))
  }

  async #untilKnown(driver: ConsoleDriver, changes: readonly ParamChange[]): Promise<void> {
    const deadline = performance.now() + REBUILD_LIMIT_MS
    const isPending = () => this.#connection.driver === driver && !changes.every(({ key }) => driver.hasParam(key))
    while (isPending() && performance.now() < deadline) await sleep(REBUILD_LOOK_MS)
  }

  /** Or until its session has ended. */
  async #untilAnswered(driver: ConsoleDriver): Promise<void> {
    while (this.#connection.driver === driver && !(await driver.identify().catch(() => undefined)))
      await sleep(REBUILD_LOOK_MS)
  }

  /** After the end of the session the next one reads what holds. */
  #takeBack(
    driver: ConsoleDriver,
    changes: readonly ParamChange[],
    missing: readonly ParamKey[],
    before: ReadonlyMap<ParamKey, ParamValue | undefined>,
  ): void {
    if (missing.length === 0 || (this.#connection.driver && this.#connection.driver !== driver)) return
    const keys = new Set(missing)
    const due = changes.flatMap(({ key, value }) => {
      const held = before.get(key)
      return keys.has(key) && held !== undefined && this.#cache.get(key) === value ? [{ key, value: held }] : []
    })
    this.#cache.apply(due, 'console')
  }

  async #sendLate(
    driver: ConsoleDriver,
    { late, sent, isInHand }: Written,
    signal: AbortSignal,
  ): Promise<readonly ParamChange[]> {
    if (late.length === 0) return []
    await driver.settled()
    const patches = late.some(isPreamp) ? sent.filter(isPatch) : []
    const unpatched = new Set((await driver.verifyWrites(patches, { signal, strict: true })).map(entityOf))
    if (signal.aborted) return []
    const isInPlace = (change: ParamChange) => !isPreamp(change) || !unpatched.has(entityOf(change.key))
    return this.#send(
      driver,
      late.filter((change) => driver.hasParam(change.key) && isInPlace(change) && !isInHand(change)),
    )
  }

  /** Reads everything back and sends again what is missing: a burst of datagrams can lose some. */
  async #verify(
    driver: ConsoleDriver,
    written: Written,
    earlier: readonly Unconfirmed[],
  ): Promise<readonly ParamKey[]> {
    const { signal } = this.#verification
    const ours = written.sent.filter((change) => !written.isInHand(change))
    this.#unconfirmed = [...earlier, { changes: ours, since: performance.now() }]
    this.#isArriving = true
    try {
      const late = await this.#sendLate(driver, written, signal)
      if (signal.aborted) return []
      const sent = [...ours, ...late]
      const changed = new Set([...written.changed, ...late.map(({ key }) => key)])
      const isNew = (change: ParamChange) => changed.has(change.key) || isPatch(change) || isModel(change)
      const options = {
        signal,
        since: performance.now(),
        mayRefuse: (key: ParamKey) => !isModelPath(splitParamKey(key).path) && mayRefuse(this.#cache, key),
      }
      // Whoever saves a scene waits for what is new. All the rest takes a full console seconds to tell.
      const [missedOfNew] = await Promise.all([
        driver.verifyWrites(sent.filter(isNew), {
          ...options,
          rewriteAfterMs: SECOND_SENDING_MS,
          rewrite: [...changed],
        }),
        ...earlier.map(({ changes, since }) => driver.verifyWrites(changes, { signal, since })),
      ])
      this.#isArriving = false
      const held = sent.filter((change) => !isNew(change))
      // An EQ or a name that it had already, and that differs by now, is somebody's: the network has lost the word of it.
      // Other texts weren't sent, and may differ since before the scene: it would leave a microphone out of its mute group.
      const isLeft = ({ key, value }: ParamChange) => {
        const { path } = splitParamKey(key)
        return written.isUpToDate && (typeof value === 'string' ? path === P.name : !isLivePath(path))
      }
      const due = held.filter((change) => !isLeft(change))
      const missed = [...missedOfNew, ...(await driver.verifyWrites(due, options))]
      await driver.verifyWrites(held.filter(isLeft), { signal, rounds: 0 })
      if (signal.aborted) return []
      this.#unconfirmed = []
      this.#log.info('Scene write verified', { written: sent.length, missed: missed.length })
      return missed
    } catch (err) {
      if (!signal.aborted) this.#log.warn('Scene write verification failed', { err })
      return []
    } finally {
      this.#isArriving = false
    }
  }
}

interface Unconfirmed {
  changes: readonly ParamChange[]
  /** On the monotonic clock. What somebody has changed since then is his. */
  since: number
}

interface Written {
  sent: readonly ParamChange[]
  /** What the console held differently, as far as we know, beside models and inputs. */
  changed: ParamKey[]
  /** So many models and inputs were others before. */
  switched: number
  /** Models that it held already, and that weren't sent. */
  held: readonly ParamChange[]
  /** What lies beneath new models and inputs of which the console had not told in time: a bad network takes longer. */
  late: readonly ParamChange[]
  /** Levels, mutes and sends that hands were on. */
  left: readonly ParamChange[]
  /** Somebody has set it since the state was asked for. */
  isInHand(change: ParamChange): boolean
  /** What the console held before is known: it had been read, and tells no other client what hands do there. */
  isUpToDate: boolean
}

/**
 * The console goes on naming an effect in the insert that it was taken from. It works there again only once it is set there
 * anew; an older scene may name it where it works now, too.
 */
function comesBack({ key, value }: ParamChange, wanted: readonly ParamChange[], held: Held): boolean {
  const slot = isInsertSlot(key) && namedSlot(value)
  if (!slot) return false
  const host = hostOf(slot, held)
  const hostKey = host && insertSlotKey(host)
  return hostKey !== key && !wanted.some((other) => other.key === hostKey && other.value === value)
}

/** At the console's surface: a hand that pulls there is told of without a break. */
const MOVING_MS = 300

const entityOf = (key: ParamKey) => splitParamKey(key).entity
const isModel = ({ key }: ParamChange) => isModelPath(splitParamKey(key).path)

/**
 * A musician who loads his own mix right after a scene must not be the reason that a lost datagram of the scene is never
 * made good. What lies beneath a new model is another parameter, and strips may share the preamp of an input.
 */
function leftAlone(earlier: readonly ParamChange[], wanted: readonly ParamChange[]): ParamChange[] {
  const rebuilt = new Set(wanted.filter(isModel).map(({ key }) => familyBelow(key)))
  const areInputsSet = wanted.some((change) => isPatch(change) || isPreamp(change))
  return earlier.filter((change) => !rebuilt.has(familyOf(change.key)) && !(areInputsSet && isPreamp(change)))
}

/** "ch.1/gate." for "ch.1/gate.threshold". */
const familyOf = (key: ParamKey) => key.slice(0, key.indexOf('.', key.indexOf('/')) + 1)

/** The parameters that the console rebuilds when this model changes. */
export function familyBelow(model: ParamKey): string {
  const { entity, path } = splitParamKey(model)
  return path === P.fxModel ? `${entity}/param.` : familyOf(model)
}
