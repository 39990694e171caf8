import { setImmediate as letFadersThrough, setTimeout as sleep } from 'node:timers/promises'
import { type ConnectionState, deskReading } from '../../shared/domain/connection'
import { isModelPath, isPatchPath, P, type ParamChange, type ParamKey, splitParamKey } from '../../shared/domain/params'
import { sameValue } from '../../shared/utils/sameValue'
import type { CategoryLogger } from '../logging/Logger'
import type { ConsoleDriver } from '../protocol/consoleDriver'
import type { ConsoleStateCache } from './ConsoleStateCache'
import { TaskChain } from './TaskChain'
import { writeThrough } from './writeThrough'

const REBUILD_LOOK_MS = 25
const REBUILD_LIMIT_MS = 2000
/** Values that a full recall leaves behind when they travel packed arrive when sent once more on their own. */
const SECOND_SENDING_MS = 400
/** A console has 17,000 values: handled in one go, they hold up faders and meters for as long as anyone can feel. */
const WRITTEN_AT_ONCE = 2000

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
}

/**
 * Sets a console to a stored state. It has to hear of the input patch first, since preamps are reached through it;
 * then of the models, since setting one rebuilds the parameters beneath it; then of everything else. Afterwards what
 * it did not take is made good in the background.
 */
export class ConsoleSetter {
  /** For whoever sets a state, or keeps what the console is set to: what happened in between would mix two states. */
  readonly turns = new TaskChain()
  readonly #connection: SettableConnection
  readonly #cache: ConsoleStateCache
  readonly #log: CategoryLogger
  #verification = new AbortController()
  /** Done when all verifications have ended. */
  #verified: Promise<unknown> = Promise.resolve()

  constructor(connection: SettableConnection, cache: ConsoleStateCache, log: CategoryLogger) {
    this.#connection = connection
    this.#cache = cache
    this.#log = log
  }

  /**
   * Yields nothing when the session has ended. What lies beneath a console's models is known only once it has been
   * read: just after the link came back, EQs and effects would be left out. The mix is set at once, and they follow as
   * soon as they are known.
   */
  async set(driver: ConsoleDriver, changes: readonly ParamChange[]): Promise<SetReport | undefined> {
    const isReading = () => this.#connection.driver === driver && deskReading(this.#connection.getState()) === 'running'
    if (!isReading() || changes.every(({ key }) => driver.hasParam(key))) return this.#apply(driver, changes)

    const families = new Set(changes.filter(isModel).map(({ key }) => familyBelow(key)))
    const isFollowing = (change: ParamChange) => isModel(change) || families.has(familyOf(change.key))
    const mix = await this.#apply(
      driver,
      changes.filter((change) => !isFollowing(change)),
    )
    // The next application ends the verification of this one.
    await this.#verified
    while (isReading()) await sleep(REBUILD_LOOK_MS)
    const rest = mix && (await this.#apply(driver, changes.filter(isFollowing)))
    return rest && { changed: mix.changed + rest.changed, taken: mix.taken + rest.taken }
  }

  /**
   * Sends what was written once more, reads it back and sends again what is missing; a burst of datagrams can lose
   * some. Yields the keys that the console did not take, and none when another state has taken over meanwhile.
   */
  async verify(written: readonly ParamChange[], rewrite = written.map(({ key }) => key)): Promise<ParamKey[]> {
    const { driver } = this.#connection
    if (!driver) return []
    const { signal } = this.#verification
    const verifying = driver.verifyWrites(written, { signal, rewriteAfterMs: SECOND_SENDING_MS, rewrite })
    this.#verified = Promise.allSettled([this.#verified, verifying])
    return verifying
  }

  /** Done when the console has taken whatever it is being set to. */
  async settled(): Promise<void> {
    await this.turns.run(async () => {})
    await this.#verified
  }

  /** For whenever the console's state is no longer ours: another scene, another session. */
  cancelVerification(): void {
    this.#verification.abort()
    this.#verification = new AbortController()
  }

  /** Values held already are sent too, since a change at the desk may have escaped us. */
  async #apply(driver: ConsoleDriver, wanted: readonly ParamChange[]): Promise<SetReport | undefined> {
    this.cancelVerification()
    // Until all of the last application has left and been answered: its models would be taken for those of this one.
    await this.#verified
    if (this.#connection.driver !== driver) return undefined
    const isKnown = ({ key }: ParamChange) => driver.hasParam(key)
    const isHeld = ({ key, value }: ParamChange) => sameValue(this.#cache.get(key), value)

    const patch = this.#write(driver, wanted.filter(isPatch).filter(isKnown))

    const selected = wanted.filter(isModel).filter(isKnown)
    const toLoad = selected.filter((model) => !isHeld(model))
    const models = this.#write(driver, toLoad)
    if (models.length > 0) await this.#writeMissed(driver, [...patch, ...models])
    const rebuilt = new Set(models.map(({ key }) => familyBelow(key)))
    const isRebuilt = ({ key }: ParamChange) => rebuilt.has(familyOf(key))
    if (rebuilt.size > 0) await this.#untilKnown(driver, wanted.filter(isRebuilt))
    if (this.#connection.driver !== driver) return undefined

    const rest = wanted.filter((change) => !isPatch(change) && !isModel(change) && isKnown(change))
    const sent: ParamChange[] = []
    const changed: ParamKey[] = []
    for (let from = 0; from < rest.length; from += WRITTEN_AT_ONCE) {
      await letFadersThrough()
      if (this.#connection.driver !== driver) return undefined
      const part = rest.slice(from, from + WRITTEN_AT_ONCE)
      const changing = new Set(part.filter((change) => isRebuilt(change) || !isHeld(change)))
      for (const change of this.#write(driver, part)) {
        sent.push(change)
        if (changing.has(change)) changed.push(change.key)
      }
    }

    void this.#verifyInBackground([...patch, ...models, ...sent], changed)
    const modelsInPlace = selected.length - toLoad.length + models.length
    return { changed: changed.length + models.length, taken: patch.length + modelsInPlace + sent.length }
  }

  #write(driver: ConsoleDriver, changes: readonly ParamChange[]): readonly ParamChange[] {
    return writeThrough(driver, this.#cache, changes, { mode: 'bulk', origin: 'scene' }).sent
  }

  /**
   * A single lost datagram would leave many strips on their old models and inputs. It has to be made good now: a model
   * that is set again later loses the parameters that were set beneath it, and phantom power would reach the old input.
   */
  async #writeMissed(driver: ConsoleDriver, written: readonly ParamChange[]): Promise<void> {
    const missed = new Set(await driver.verifyWrites(written, { rounds: 0 }))
    const again = written.filter(({ key }) => missed.has(key))
    if (this.#connection.driver === driver) this.#write(driver, again)
  }

  async #untilKnown(driver: ConsoleDriver, changes: readonly ParamChange[]): Promise<void> {
    const deadline = performance.now() + REBUILD_LIMIT_MS
    const isPending = () => this.#connection.driver === driver && !changes.every(({ key }) => driver.hasParam(key))
    while (isPending() && performance.now() < deadline) await sleep(REBUILD_LOOK_MS)
  }

  async #verifyInBackground(written: readonly ParamChange[], rewrite: ParamKey[]): Promise<void> {
    const { signal } = this.#verification
    try {
      const missed = await this.verify(written, rewrite)
      if (!signal.aborted) this.#log.info('Scene write verified', { written: written.length, missed: missed.length })
    } catch (err) {
      if (!signal.aborted) this.#log.warn('Scene write verification failed', { err })
    }
  }
}

const isModel = ({ key }: ParamChange) => isModelPath(splitParamKey(key).path)
const isPatch = ({ key }: ParamChange) => isPatchPath(splitParamKey(key).path)

/** "ch.1/gate." for "ch.1/gate.threshold". */
const familyOf = (key: ParamKey) => key.slice(0, key.indexOf('.', key.indexOf('/')) + 1)

/** The parameters that the console rebuilds when this model changes. */
export function familyBelow(model: ParamKey): string {
  const { entity, path } = splitParamKey(model)
  return path === P.fxModel ? `${entity}/param.` : familyOf(model)
}
