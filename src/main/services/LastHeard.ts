import type { ParamChange, ParamKey, ParamValue } from '../../shared/domain/params'
import { sameValue } from '../../shared/utils/sameValue'
import type { ConsoleStateCache } from './ConsoleStateCache'

/**
 * What the console last said of the controls that somebody has moved here. When it has fallen silent, a MUTE that never
 * reached it would stay red on every screen while the microphone is open.
 */
export class LastHeard {
  readonly #cache: Pick<ConsoleStateCache, 'apply' | 'get'>
  readonly #values = new Map<ParamKey, ParamValue>()

  constructor(cache: Pick<ConsoleStateCache, 'apply' | 'get'>) {
    this.#cache = cache
  }

  /** To be called before the cache takes what somebody sets. */
  moving(changes: readonly ParamChange[]): void {
    for (const { key } of changes) {
      const value = this.#values.has(key) ? undefined : this.#cache.get(key)
      if (value !== undefined) this.#values.set(key, value)
    }
  }

  heard(changes: readonly ParamChange[]): void {
    if (this.#values.size === 0) return
    for (const { key, value } of changes) if (this.#values.has(key)) this.#values.set(key, value)
  }

  forget(): void {
    this.#values.clear()
  }

  /** Shows again what the console had said, and yields what was shown in its place. */
  takeBack(): ParamChange[] {
    const values = Array.from(this.#values, ([key, value]) => ({ key, value }))
    this.#values.clear()
    const isShownOtherwise = ({ key, value }: ParamChange) => {
      const shown = this.#cache.get(key)
      return shown !== undefined && !sameValue(shown, value)
    }
    const due = values.filter(isShownOtherwise)
    const missed = due.map(({ key, value }) => ({ key, value: this.#cache.get(key) ?? value }))
    this.#cache.apply(due, 'console')
    return missed
  }
}
