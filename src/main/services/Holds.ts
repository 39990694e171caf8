import type { ParamChange, ParamKey, ParamValue } from '../../shared/domain/params'

/** A gesture that never ends (a window reloaded mid-drag) lets go this long after its last move. */
const MAX_HOLD_MS = 15_000

/** A timer may fire a little before the clock says so. */
const TIMER_SLACK_MS = 10

/** What somebody's hand does to a control. A control without a record is free. */
type Hold = { until: number } & (
  | {
      /** `released`: the console's echoes of the gesture still arrive. */
      state: 'held' | 'released'
      /** The last report that was taken for an echo. */
      missed?: ParamValue
    }
  /** The gesture has outlived its session, and the rest of it is not meant for the next one. */
  | { state: 'stray' }
)

interface HoldsDeps {
  /** How long after a release the console's echoes of the gesture still arrive. */
  graceMs: number
  /** A monotonic clock: a change of the computer's time must not stretch a hold. */
  now: () => number
  /** Controls that are free again, with the last report of each that was kept from the screens meanwhile. */
  onFree: (missed: readonly ParamChange[]) => void
}

/** The controls that users have taken hold of. */
export class Holds {
  readonly #deps: HoldsDeps
  readonly #holds = new Map<ParamKey, Hold>()
  #timer: NodeJS.Timeout | undefined

  constructor(deps: HoldsDeps) {
    this.#deps = deps
  }

  begin(keys: readonly ParamKey[]): void {
    const until = this.#deps.now() + MAX_HOLD_MS
    for (const key of keys) this.#holds.set(key, { ...this.#holds.get(key), state: 'held', until })
    if (!this.#timer) this.#planSweep()
  }

  /** Yields those whose gesture has reached the console. */
  end(keys: readonly ParamKey[]): ParamKey[] {
    const until = this.#deps.now() + this.#deps.graceMs
    const ended = keys.filter((key) => {
      const hold = this.#holds.get(key)
      if (hold?.state === 'stray') {
        this.#holds.delete(key)
        return false
      }
      this.#holds.set(key, { ...hold, state: 'released', until })
      return true
    })
    this.#planSweep()
    return ended
  }

  /** Each move keeps a gesture alive. A late one must not take hold again of what has been released. */
  moved(changes: readonly ParamChange[]): void {
    if (this.#holds.size === 0) return
    const until = this.#deps.now() + MAX_HOLD_MS
    for (const { key } of changes) {
      const hold = this.#holds.get(key)
      if (hold?.state === 'held') hold.until = until
    }
  }

  /** Those moves that belong to the gesture of an ended session. They keep it alive. */
  strays(changes: readonly ParamChange[]): ParamKey[] {
    if (this.#holds.size === 0) return []
    const now = this.#deps.now()
    return changes.flatMap(({ key }) => {
      const hold = this.#holds.get(key)
      if (hold?.state !== 'stray' || hold.until <= now) return []
      hold.until = now + MAX_HOLD_MS
      return key
    })
  }

  isHeld(key: ParamKey): boolean {
    return this.#holds.get(key)?.state === 'held'
  }

  /** What the console reports, without what would fight the finger on a control. */
  withoutEchoes(reports: readonly ParamChange[]): readonly ParamChange[] {
    if (this.#holds.size === 0) return reports
    const now = this.#deps.now()
    return reports.filter(({ key, value }) => {
      const hold = this.#holds.get(key)
      if (!hold || hold.state === 'stray') return true
      if (hold.until > now) {
        hold.missed = value
        return false
      }
      this.#holds.delete(key)
      return true
    })
  }

  endSession(): void {
    for (const [key, { state, until }] of this.#holds) {
      if (state === 'released') this.#holds.delete(key)
      else this.#holds.set(key, { state: 'stray', until })
    }
  }

  #planSweep(): void {
    clearTimeout(this.#timer)
    this.#timer = undefined
    if (this.#holds.size === 0) return
    let firstEnd = Number.POSITIVE_INFINITY
    for (const { until } of this.#holds.values()) firstEnd = Math.min(firstEnd, until)
    this.#timer = setTimeout(() => this.#sweep(), Math.max(0, firstEnd - this.#deps.now()) + TIMER_SLACK_MS)
  }

  #sweep(): void {
    const now = this.#deps.now()
    const missed: ParamChange[] = []
    for (const [key, hold] of this.#holds) {
      if (hold.until > now) continue
      this.#holds.delete(key)
      if (hold.state !== 'stray' && hold.missed !== undefined) missed.push({ key, value: hold.missed })
    }
    this.#planSweep()
    if (missed.length > 0) this.#deps.onFree(missed)
  }
}
