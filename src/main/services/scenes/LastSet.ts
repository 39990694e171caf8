import type { ParamChange, ParamChangeBatch, ParamKey, ParamValue } from '../../../shared/domain/params'
import type { ConsoleDriver } from '../../protocol/consoleDriver'
import type { ConsoleStateCache } from '../ConsoleStateCache'

/**
 * What scenes have set last on one console, this computer's and its own ones: where it stands otherwise, a hand has been.
 * The console says that it has loaded a scene, not which of its changes that brought.
 */
export class LastSet {
  readonly #cache: Pick<ConsoleStateCache, 'entries' | 'movedHereAt'>
  readonly #values = new Map<ParamKey, ParamValue>()
  /** What the console has told of late. */
  #told: { at: number; changes: readonly ParamChange[] }[] = []
  #loadedAt = Number.NEGATIVE_INFINITY

  constructor(cache: Pick<ConsoleStateCache, 'entries' | 'movedHereAt'>) {
    this.#cache = cache
  }

  get isEmpty(): boolean {
    return this.#values.size === 0
  }

  /** Until then the console tells of the scene that it has loaded: nobody knows a hand's change from that. */
  get toldUntil(): number {
    return this.#loadedAt + TELLS_WITHIN_MS
  }

  get = (key: ParamKey): ParamValue | undefined => this.#values.get(key)

  set(changes: readonly ParamChange[]): void {
    for (const { key, value } of changes) this.#values.set(key, value)
  }

  /** The console loads a scene. What none has set before counts from here. */
  loaded(): void {
    for (const [key, value] of this.#cache.entries()) if (!this.#values.has(key)) this.#values.set(key, value)
    this.#loadedAt = performance.now()
    for (const { at, changes } of this.#told) if (this.#loadedAt - at < BEFORE_ITS_NAME_MS) this.set(changes)
  }

  heard({ origin, changes, replace }: ParamChangeBatch, driver: Pick<ConsoleDriver, 'handledSince'> | undefined): void {
    if (origin === 'user' || replace) return
    const at = performance.now()
    // The console rounds what it is sent, and tells that: a hand's EQ would pass for the scene's.
    const news = changes.filter(({ key }) => at - this.#cache.movedHereAt(key) > ECHO_MS)
    // Once it has told of its scene, only reading finds more of that: what it tells unasked is a hand's at its surface.
    const isOfScene = ({ key }: ParamChange) => !driver?.handledSince(key, this.toldUntil)
    if (at - this.#loadedAt < ARRIVES_WITHIN_MS) this.set(news.filter(isOfScene))
    this.#told = [...this.#told.filter((each) => at - each.at < BEFORE_ITS_NAME_MS), { at, changes: news }]
  }
}

/** A scene's first values may come before the word that it is loaded. */
const BEFORE_ITS_NAME_MS = 1000
const TELLS_WITHIN_MS = 2000
/** Until the console has been read a second time: it doesn't tell of all that a scene changes. */
const ARRIVES_WITHIN_MS = 6000
const ECHO_MS = 1000
