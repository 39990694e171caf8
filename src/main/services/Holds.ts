import {
  isLevelPath,
  type ParamChange,
  type ParamKey,
  type ParamValue,
  splitParamKey,
} from '../../shared/domain/params'
import { sameValue } from '../../shared/utils/sameValue'

/** A gesture that never ends lets go this long after its last move. */
const MAX_HOLD_MS = 15_000

/** The echo of a move is here by then: what the console still reports under a resting finger is somebody else's move. */
const REST_MS = 1000

/** A hand that pulls slowly stands still for less. */
const MOVING_MS = 300

/** Nobody hears less. The console's rounding alone would take the fader from the finger. */
const HEARD_DB = 1

/** A timer may fire a little before the clock says so. */
const TIMER_SLACK_MS = 10

/** Whoever moves the controls of one page. */
export interface Hand {
  /** Ends when the page has gone, or is so far behind that what its hand does is no longer meant. */
  readonly now: AbortSignal
}

/** What is done to a control. One without a record is free. */
interface Hold {
  /** `released`: the console's echoes of the gesture still arrive. */
  state: 'held' | 'released'
  by: ReadonlySet<Hand>
  until: number
  /** Where the hands have put it of late, the latest last. */
  put: { value: ParamValue; at: number }[]
  /** The last report that was taken for an echo. */
  missed?: ParamValue
  /** Since the last move the console has loaded a scene, or has told where it stands: what it reports is no echo. */
  isReplaced?: boolean
  /** The last step that was dropped as outdated. A page that goes on so for a second must not lose the fader. */
  outdated?: { from: ParamValue; since: number } | undefined
}

interface HoldsDeps {
  /** How long after a release the console's echoes of the gesture still arrive. */
  graceMs: number
  /** A monotonic clock: a change of the computer's time must not stretch a hold. */
  now: () => number
  /** Where the screens have a control. */
  shown: (key: ParamKey) => ParamValue | undefined
  /** Controls that are free again or only rested on, with the last report of each that was kept from the screens meanwhile. */
  onFree: (missed: readonly ParamChange[]) => void
}

/** The controls that users have taken hold of. */
export class Holds {
  readonly #deps: HoldsDeps
  readonly #holds = new Map<ParamKey, Hold>()
  /**
   * Gestures that were cut off, by their session's end or their page's silence, and until when. The rest of one counts
   * from where the control stood at the press: it would throw away what others have done since.
   */
  readonly #strays = new WeakMap<Hand, Map<ParamKey, number>>()
  readonly #watched = new WeakSet<AbortSignal>()
  #timer: NodeJS.Timeout | undefined

  constructor(deps: HoldsDeps) {
    this.#deps = deps
  }

  /** A page that has yet to hear where a level has been moved begins the pull where it was: `seen` tells. */
  begin(keys: readonly ParamKey[], hand: Hand, seen: readonly ParamChange[]): void {
    const until = this.#deps.now() + MAX_HOLD_MS
    if (hand.now.aborted) {
      for (const key of keys) this.#straysOf(hand).set(key, until)
      return
    }
    this.#watch(hand)
    const now = this.#deps.now()
    const seenAt = new Map(seen.map(({ key, value }) => [key, value]))
    for (const key of keys) {
      this.#strays.get(hand)?.delete(key)
      const hold = this.#holds.get(key)
      const others = hold?.state === 'held' ? hold.by : []
      const places = [this.#deps.shown(key), seenAt.get(key)].filter((value) => value !== undefined)
      const put = [...(hold?.put ?? []), ...places.map((value) => ({ value, at: now }))]
      const by = new Set([...others, hand])
      this.#holds.set(key, { ...hold, put, state: 'held', by, until, outdated: undefined })
    }
    if (!this.#timer) this.#planSweep()
  }

  /** Yields those whose gesture has reached the console. */
  end(keys: readonly ParamKey[], hand: Hand): ParamKey[] {
    const ended = keys.filter((key) => !this.#strays.get(hand)?.delete(key))
    for (const key of ended) this.#letGo(key, hand)
    this.#planSweep()
    return ended
  }

  /** Each move keeps a gesture alive. A late one must not take hold again of what has been released. */
  moved(changes: readonly ParamChange[], fast: boolean): void {
    if (this.#holds.size === 0) return
    const now = this.#deps.now()
    let hasRested = false
    for (const { key, value } of changes) {
      const hold = this.#holds.get(key)
      if (!hold) continue
      if (fast) {
        while (hold.put[0] && hold.put[0].at < now - REST_MS) hold.put.shift()
        hold.put.push({ value, at: now })
      }
      if (hold.state !== 'held') continue
      hasRested ||= isResting(hold, now)
      hold.until = now + MAX_HOLD_MS
      hold.isReplaced = false
    }
    if (hasRested) this.#planSweep()
  }

  /** Those moves that belong to a gesture that was cut off. They keep it alive. */
  strays(changes: readonly ParamChange[], hand: Hand): ParamKey[] {
    if (hand.now.aborted) return changes.map(({ key }) => key)
    const strays = this.#strays.get(hand)
    if (!strays) return []
    const now = this.#deps.now()
    return changes.flatMap(({ key }) => {
      if ((strays.get(key) ?? now) <= now) return []
      strays.set(key, now + MAX_HOLD_MS)
      return key
    })
  }

  /**
   * Those steps that still count from where a level was before somebody else or a scene moved it: they left before their
   * page had heard of that, and would throw it back.
   */
  outdated(steps: readonly ParamChange[]): ParamKey[] {
    if (this.#holds.size === 0) return []
    const now = this.#deps.now()
    return steps.flatMap(({ key, value }) => {
      const hold = this.#holds.get(key)
      const put = hold?.put.at(-1)
      const shown = this.#deps.shown(key)
      if (!hold || !put || shown === undefined) return []
      if (!hold.isReplaced && !isLevelPath(splitParamKey(key).path)) return []
      const distance = (one: ParamValue, other: ParamValue) => Math.abs(Number(one) - Number(other))
      const { from, since } = hold.outdated ?? { from: put.value, since: now }
      delete hold.outdated
      const isMoved = distance(from, shown) >= HEARD_DB && !isAbout(from, shown)
      const isOutdated = isMoved && distance(value, from) < distance(value, shown)
      if (!isOutdated || now - since > REST_MS) return []
      // The next of them counts from here, and one that is far from it is no such step any more.
      hold.outdated = { from: value, since }
      return key
    })
  }

  isHeld(key: ParamKey): boolean {
    return this.#holds.get(key)?.state === 'held'
  }

  /** Somebody pulls it just now. */
  isMoving(key: ParamKey): boolean {
    const hold = this.#holds.get(key)
    const movedAt = hold?.put.at(-1)?.at ?? Number.NEGATIVE_INFINITY
    return hold?.state === 'held' && this.#deps.now() - movedAt < MOVING_MS
  }

  /** The console has loaded a scene. Yields the last reports that were taken for echoes: they may be of that scene. */
  sceneLoaded(): ParamChange[] {
    return [...this.#holds].flatMap(([key, hold]) => {
      hold.isReplaced = true
      return hold.missed === undefined ? [] : [{ key, value: hold.missed }]
    })
  }

  /** What the console reports of it next is no echo. */
  replaced(key: ParamKey): void {
    const hold = this.#holds.get(key)
    if (hold) hold.isReplaced = true
  }

  isReplaced(key: ParamKey): boolean {
    return this.#holds.get(key)?.isReplaced === true
  }

  /**
   * What the console reports, without what would fight the finger on a control. Where somebody moves the same one at the
   * console, the finger has to go on from there, or the level would jump between the two hands.
   */
  withoutEchoes(reports: readonly ParamChange[]): readonly ParamChange[] {
    if (this.#holds.size === 0) return reports
    const now = this.#deps.now()
    return reports.filter(({ key, value }) => {
      const hold = this.#holds.get(key)
      if (!hold) return true
      if (hold.until <= now) {
        this.#holds.delete(key)
        return true
      }
      if (isResting(hold, now) || !isEcho(hold, value)) return true
      hold.missed = value
      return false
    })
  }

  endSession(): void {
    for (const [key, { state, by, until }] of this.#holds) {
      if (state === 'held') for (const hand of by) this.#straysOf(hand).set(key, until)
    }
    this.#holds.clear()
  }

  /** With its page gone or silent, a hand must not keep the control from everybody else's screens. */
  #watch(hand: Hand): void {
    const signal = hand.now
    if (this.#watched.has(signal)) return
    this.#watched.add(signal)
    signal.addEventListener('abort', () => {
      for (const [key, hold] of this.#holds)
        if (hold.state === 'held' && hold.by.has(hand)) this.#cutOff(key, hold, hand)
      this.#planSweep()
    })
  }

  #cutOff(key: ParamKey, { until }: Hold, hand: Hand): void {
    this.#straysOf(hand).set(key, until)
    this.#letGo(key, hand)
  }

  /** Whoever else has a finger on it goes on holding it. */
  #letGo(key: ParamKey, hand: Hand): void {
    const hold = this.#holds.get(key)
    const others = new Set(hold?.by)
    others.delete(hand)
    if (hold && others.size > 0) this.#holds.set(key, { ...hold, by: others })
    else
      this.#holds.set(key, {
        put: [],
        ...hold,
        state: 'released',
        by: others,
        until: this.#deps.now() + this.#deps.graceMs,
      })
  }

  #straysOf(hand: Hand): Map<ParamKey, number> {
    const strays = this.#strays.get(hand) ?? new Map<ParamKey, number>()
    this.#strays.set(hand, strays)
    return strays
  }

  #planSweep(): void {
    clearTimeout(this.#timer)
    this.#timer = undefined
    if (this.#holds.size === 0) return
    const now = this.#deps.now()
    const isMoving = (hold: Hold) => hold.state === 'held' && !isResting(hold, now)
    const next = Math.min(...[...this.#holds.values()].map((hold) => (isMoving(hold) ? restsAt(hold) : hold.until)))
    this.#timer = setTimeout(() => this.#sweep(), Math.max(0, next - now) + TIMER_SLACK_MS)
  }

  #sweep(): void {
    const now = this.#deps.now()
    const missed: ParamChange[] = []
    for (const [key, hold] of this.#holds) {
      if (hold.until > now && !isResting(hold, now)) continue
      if (hold.until <= now) this.#holds.delete(key)
      if (hold.missed !== undefined) missed.push({ key, value: hold.missed })
      delete hold.missed
    }
    this.#planSweep()
    if (missed.length > 0) this.#deps.onFree(missed)
  }
}

const isEcho = ({ put }: Hold, reported: ParamValue) => put.some(({ value }) => isAbout(value, reported))

/** The console keeps values on a grid of its own, which is coarsest for times and frequencies. */
const isAbout = (written: ParamValue, held: ParamValue) =>
  typeof written === 'number' && typeof held === 'number'
    ? Math.abs(written - held) <= Math.max(0.05, Math.abs(written) * 0.03)
    : sameValue(written, held)

const restsAt = ({ until }: Hold) => until - MAX_HOLD_MS + REST_MS
const isResting = (hold: Hold, now: number) => hold.state === 'held' && now > restsAt(hold)
