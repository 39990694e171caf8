import type { ConsoleTopology } from '../../shared/domain/console'
import type {
  ChangeOrigin,
  ParamChange,
  ParamChangeBatch,
  ParamKey,
  ParamValue,
  ParamValues,
} from '../../shared/domain/params'
import { isSwitched } from '../../shared/domain/switches'
import type { Unsubscribe } from '../../shared/ipc/results'
import { Emitter } from '../../shared/utils/Emitter'

interface ConsoleStateCacheOptions {
  /** How long changes gather before they leave as one batch. */
  batchMs?: number
  /** Wall clock, in ms since 1970. */
  now?: () => number
}

/** Everything that we know of one console. Changes leave it as one batch an origin at a time. */
export class ConsoleStateCache {
  readonly #batchMs: number
  readonly #now: () => number
  readonly #batches = new Emitter<ParamChangeBatch>()
  readonly #replaced = new Emitter<ParamChange & { origin: ChangeOrigin }>()
  readonly #values = new Map<ParamKey, ParamValue>()
  readonly #switchedAt = new Map<ParamKey, number>()
  readonly #movedHereAt = new Map<ParamKey, number>()
  #topology: ConsoleTopology | undefined
  #fromOfflineCache = false
  #dirty = false
  /** The newest change of each key, by origin, in order of arrival. */
  #pending = new Map<ChangeOrigin, Map<ParamKey, ParamChange>>()
  #timer: NodeJS.Timeout | undefined

  constructor({ batchMs = 16, now = Date.now }: ConsoleStateCacheOptions = {}) {
    this.#batchMs = batchMs
    this.#now = now
  }

  get size(): number {
    return this.#values.size
  }

  get(key: ParamKey): ParamValue | undefined {
    return this.#values.get(key)
  }

  /** When anybody switched it last, on the clock of `performance.now()`. */
  switchedAt(key: ParamKey): number {
    return this.#switchedAt.get(key) ?? Number.NEGATIVE_INFINITY
  }

  /** When a user has set it here last, on the same clock. */
  movedHereAt(key: ParamKey): number {
    return this.#movedHereAt.get(key) ?? Number.NEGATIVE_INFINITY
  }

  entries(): Iterable<[ParamKey, ParamValue]> {
    return this.#values.entries()
  }

  snapshot(): ParamValues {
    return Object.fromEntries(this.#values)
  }

  getTopology(): ConsoleTopology | undefined {
    return this.#topology
  }

  setTopology(topology: ConsoleTopology | undefined): void {
    this.#topology = topology
  }

  /** Nothing has been heard of the console yet: the values are those of an earlier session. */
  isFromOfflineCache(): boolean {
    return this.#fromOfflineCache
  }

  /** A value has changed since the last `markClean`. */
  isDirty(): boolean {
    return this.#dirty
  }

  markClean(): void {
    this.#dirty = false
  }

  onBatch(listener: (batch: ParamChangeBatch) => void): Unsubscribe {
    return this.#batches.on(listener)
  }

  /** Hears each value that a change of that origin takes the place of, at once. */
  onReplaced(listener: (replaced: ParamChange & { origin: ChangeOrigin }) => void): Unsubscribe {
    return this.#replaced.on(listener)
  }

  /** Yields the changes that changed a value. */
  apply(changes: readonly ParamChange[], origin: ChangeOrigin): ParamChange[] {
    const changed = changes.filter(({ key, value }) => {
      const before = this.#values.get(key)
      if (before === value) return false
      if (isSwitched(before, value)) this.#switchedAt.set(key, performance.now())
      if (origin === 'user') this.#movedHereAt.set(key, performance.now())
      this.#values.set(key, value)
      if (before !== undefined && this.#replaced.size > 0) this.#replaced.emit({ key, value: before, origin })
      return true
    })
    if (changed.length === 0) return changed
    this.#dirty = true
    if (origin !== 'cache') this.#fromOfflineCache = false
    this.#queue(changed, origin)
    return changed
  }

  /** Tells the values again, for a window that may show others. */
  repeat(keys: readonly ParamKey[], origin: ChangeOrigin = 'console'): void {
    const held = keys.flatMap((key) => {
      const value = this.#values.get(key)
      return value === undefined ? [] : [{ key, value }]
    })
    if (held.length > 0) this.#queue(held, origin)
  }

  /** Takes an offline copy in place of everything held. */
  hydrate(values: ParamValues, topology: ConsoleTopology | undefined): void {
    this.clear()
    for (const key in values) this.#values.set(key as ParamKey, values[key as ParamKey] as ParamValue)
    this.#topology = topology
    this.#fromOfflineCache = true
    this.#dirty = false
    this.#replaceAll('cache')
  }

  /** Another console has answered. */
  reset(): void {
    this.clear()
    this.#replaceAll('console')
  }

  /** Forgets everything and tells nobody. */
  clear(): void {
    this.#values.clear()
    this.#switchedAt.clear()
    this.#movedHereAt.clear()
    this.#topology = undefined
    this.#fromOfflineCache = false
    this.#pending.clear()
  }

  flush(): void {
    clearTimeout(this.#timer)
    this.#timer = undefined
    const pending = this.#pending
    if (pending.size === 0) return
    this.#pending = new Map()
    const at = this.#now()
    for (const [origin, changes] of pending) {
      if (changes.size > 0) this.#batches.emit({ origin, changes: [...changes.values()], at })
    }
  }

  #queue(changes: readonly ParamChange[], origin: ChangeOrigin): void {
    let bucket = this.#pending.get(origin)
    if (!bucket) {
      bucket = new Map()
      this.#pending.set(origin, bucket)
    }
    // Batches leave one after the other: an older value in a later one would stay on every screen.
    for (const other of this.#pending.values()) {
      if (other !== bucket && other.size > 0) for (const { key } of changes) other.delete(key)
    }
    for (const change of changes) bucket.set(change.key, change)
    this.#timer ??= setTimeout(() => this.flush(), this.#batchMs)
  }

  /** At once: a window may have read the old state a moment ago, and a later read reports only what differs. */
  #replaceAll(origin: ChangeOrigin): void {
    clearTimeout(this.#timer)
    this.#timer = undefined
    const changes = Array.from(this.#values, ([key, value]) => ({ key, value }))
    this.#batches.emit({ origin, changes, replace: true, at: this.#now() })
  }
}
