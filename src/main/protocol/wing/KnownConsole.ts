import type { ConsoleTopology } from '../../../shared/domain/console'
import {
  isLivePath,
  type ParamChange,
  type ParamKey,
  type ParamValue,
  settersOf,
  splitParamKey,
} from '../../../shared/domain/params'
import { sameValue } from '../../../shared/utils/sameValue'
import { SILENCE_MS } from './requests'
import { writtenValueMatches } from './valueCodec'
import { WingAddressMap } from './WingAddressMap'
import type { WingBinding } from './WingBinding'

/** A coalesced write leaves this much later at most. */
const WRITE_DELAY_MS = 10

/** The console repeats what it gets within this time. */
const ECHO_MS = 1000

/** What has been set here lately. */
interface Lately {
  /** For so long the console has told nothing of that control; absent once it has. */
  unheardSince?: number | undefined
  /** The value of which it told last; absent where a recall has set another since. */
  told?: ParamValue | undefined
  /** What may have reached it. */
  sent: { value: ParamValue; at: number }[]
}

/** What the driver knows of its console. All modules of one driver work on the same. */
export class KnownConsole {
  readonly params = new WingAddressMap()
  topology: ConsoleTopology | undefined
  /** The last value of each key: read, pushed by the console or written by us. */
  readonly values = new Map<ParamKey, ParamValue>()
  /** Written by us and not heard back: the console may have rounded them. */
  readonly unverified = new Set<ParamKey>()
  /** How many values an answer has shown to be other than the console had told. */
  corrections = 0
  /** A read of the whole console is under way. */
  syncing = false

  readonly #heardAt = new Map<ParamKey, number>()
  readonly #touchedAt = new Map<ParamKey, number>()
  readonly #changedAt = new Map<ParamKey, number>()
  readonly #handledAt = new Map<ParamKey, number>()
  readonly #lately = new Map<ParamKey, Lately>()

  /** Somebody set it here, and it leaves at once. A button that is held puts it there for a moment only. */
  setByHand(key: ParamKey, value: ParamValue, now: number, { isHeld = false } = {}): void {
    const lately = this.#latelyAt(key, now)
    if (lately.unheardSince === undefined) {
      lately.unheardSince = now
      const shown = this.values.get(key)
      const isOurs = this.unverified.has(key) && shown !== undefined
      // It repeats what a recall has written a moment ago, too.
      if (isOurs) lately.sent.push({ value: shown, at: now })
      else lately.told = shown
    }
    if (now - lately.unheardSince < SILENCE_MS) lately.sent.push({ value, at: now })
    this.#written(key, value, now)
    if (isHeld) {
      // As a hand's own it would keep a scene away that mutes the channel for good.
      this.#touchedAt.set(key, now)
      return
    }
    // Two strips may share an input: a scene would set its gain again by the other one.
    for (const shared of this.params.getByAddress(this.params.getByKey(key)?.address ?? ''))
      this.#handled(shared.key, now)
  }

  /** What the console told last of a control of which it has told nothing since a hand has set it here. */
  unheard(key: ParamKey): { since: number; told: ParamValue | undefined } | undefined {
    const { unheardSince: since, told } = this.#lately.get(key) ?? {}
    return since === undefined ? undefined : { since, told }
  }

  /**
   * The console tells a value, asked or not. One that it didn't get from here was set at its surface, also where the network
   * has lost the word of it: it yields that. Our own one that it repeats is no such news: a later one may still be on its
   * way, or lost.
   */
  heard({ key, descriptor }: WingBinding, value: ParamValue, now: number, isAsked: boolean): boolean {
    this.#heardAt.set(key, now)
    if (!isAsked) this.#changedAt.set(key, now)
    const isValue = (ours: ParamValue | undefined) => ours !== undefined && writtenValueMatches(descriptor, ours, value)
    const isLast = this.unverified.has(key) && isValue(this.values.get(key))
    const lately = this.#lately.get(key)
    const echoed = lately?.sent.findIndex((ours) => isValue(ours.value)) ?? -1
    // Of an input that two strips share it repeats what each of them has sent.
    const isOld = lately?.told === undefined ? isAsked : isValue(lately.told)
    const isAtSurface = !isLast && echoed < 0 && !isOld
    if (isAtSurface) this.#handled(key, now)
    if (!lately) return isAtSurface
    // It repeats each of them once.
    if (!isAsked) lately.sent.splice(0, echoed + 1)
    lately.unheardSince = undefined
    lately.told = value
    return isAtSurface
  }

  /** The key stands for another control from now on: what that one holds would pass for a hand's change of the last one. */
  moved(key: ParamKey): void {
    this.#lately.delete(key)
    this.#heardAt.delete(key)
    this.#handledAt.delete(key)
  }

  /** Whoever takes hold of it has to know where it stands now. */
  doubt(key: ParamKey): void {
    this.#heardAt.delete(key)
  }

  /** When the console has last told of it. */
  heardAt(key: ParamKey): number {
    return this.#heardAt.get(key) ?? Number.NEGATIVE_INFINITY
  }

  /** What it may hold there, unless somebody has moved it without our hearing of it. */
  expected(key: ParamKey): ParamValue[] {
    const { unheardSince, told, sent = [] } = this.#lately.get(key) ?? {}
    const onTheirWay = unheardSince === undefined ? [] : sent.map(({ value }) => value)
    return [this.values.get(key), told, ...onTheirWay].filter((value) => value !== undefined)
  }

  /** It comes with a recall. */
  recalled(key: ParamKey, value: ParamValue, now: number): void {
    const isLive = isLivePath(splitParamKey(key).path)
    const isHeard = this.#heardAt.has(key) && !this.unverified.has(key)
    const isHeld = isLive && isHeard && sameValue(this.values.get(key), value)
    // Repeated after the next scene has come, it would pass for a hand, and keep that one away.
    if (isLive) this.#latelyAt(key, now).sent.push({ value, at: now })
    const lately = this.#lately.get(key)
    // Another value than it has held all along isn't that of a lost datagram, but a hand's.
    if (lately) lately.told = isHeld ? value : undefined
    this.queued(key, value)
    this.#touchedAt.set(key, now)
  }

  /** The console has told this value since a recall has written it. A new model may still set an EQ or the like anew. */
  hasConfirmed({ key, value }: ParamChange): boolean {
    const { told } = this.#lately.get(key) ?? {}
    const binding = this.params.getByKey(key)
    if (!binding || told === undefined || !isLivePath(splitParamKey(key).path)) return false
    return writtenValueMatches(binding.descriptor, value, told)
  }

  /** A second word of the console would pass for somebody at its surface. */
  sentAgain(key: ParamKey, value: ParamValue, now: number): void {
    this.#lately.get(key)?.sent.push({ value, at: now })
    this.queued(key, value)
  }

  /** It waits for its turn: until it has left, the console can only tell what was before. */
  queued(key: ParamKey, value: ParamValue): void {
    this.#written(key, value, Number.POSITIVE_INFINITY)
  }

  left(key: ParamKey, now: number): void {
    this.#changedAt.set(key, now)
  }

  /** Written by us before that time, and still not heard back: the write may be lost. */
  unconfirmedSince(time: number): ParamKey[] {
    return [...this.unverified].filter((key) => !this.changedSince(key, time))
  }

  /**
   * The console tells of every change of it: another value there is one that we missed. Without a word it only rounds
   * what we write, and derives what can't be written.
   */
  isReported({ key, descriptor }: WingBinding): boolean {
    return this.values.has(key) && !this.unverified.has(key) && !descriptor.readOnly
  }

  /** Our last write left after a read that was sent at that time: its answer is out of date. */
  hasOvertaken(key: ParamKey, askedAt: number): boolean {
    return this.unverified.has(key) && this.changedSince(key, askedAt - WRITE_DELAY_MS)
  }

  /** Somebody set it anew, at the console, by hand or with a recall: what was written before is not sent again. */
  touchedSince(key: ParamKey, time: number): boolean {
    return (this.#touchedAt.get(key) ?? Number.NEGATIVE_INFINITY) >= time
  }

  /** Somebody set it anew, at the console or by hand here. */
  handledSince(key: ParamKey, time: number): boolean {
    return settersOf(key).some((setter) => (this.#handledAt.get(setter) ?? Number.NEGATIVE_INFINITY) >= time)
  }

  /** It has changed since, whoever did it: the console has told us, or our own write has left. */
  changedSince(key: ParamKey, time: number): boolean {
    return (this.#changedAt.get(key) ?? Number.NEGATIVE_INFINITY) >= time
  }

  #latelyAt(key: ParamKey, now: number): Lately {
    const lately = this.#lately.get(key) ?? { sent: [] }
    this.#lately.set(key, lately)
    if (lately.unheardSince === undefined) lately.sent = lately.sent.filter(({ at }) => now - at < ECHO_MS)
    return lately
  }

  #handled(key: ParamKey, now: number): void {
    this.#touchedAt.set(key, now)
    this.#handledAt.set(key, now)
  }

  #written(key: ParamKey, value: ParamValue, leavesAt: number): void {
    this.values.set(key, value)
    this.unverified.add(key)
    this.#changedAt.set(key, leavesAt)
  }
}
