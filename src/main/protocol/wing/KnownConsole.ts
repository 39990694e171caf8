import type { ConsoleTopology } from '../../../shared/domain/console'
import type { ParamKey, ParamValue } from '../../../shared/domain/params'
import { SILENCE_MS } from './requests'
import { writtenValueMatches } from './valueCodec'
import { WingAddressMap } from './WingAddressMap'
import type { WingBinding } from './WingBinding'

/** A coalesced write leaves this much later at most. */
const WRITE_DELAY_MS = 10

/** What a hand has set here since the console last told of that control. */
interface Unheard {
  since: number
  told: ParamValue | undefined
  /** What may have reached it. */
  sent: ParamValue[]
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

  readonly #touchedAt = new Map<ParamKey, number>()
  readonly #changedAt = new Map<ParamKey, number>()
  readonly #unheard = new Map<ParamKey, Unheard>()

  /** The console pushed a value. */
  pushed(key: ParamKey, now: number): void {
    this.#touchedAt.set(key, now)
    this.#changedAt.set(key, now)
  }

  /** Somebody set it here, and it leaves at once. */
  setByHand(key: ParamKey, value: ParamValue, now: number): void {
    const unheard = this.#unheard.get(key) ?? { since: now, told: this.values.get(key), sent: [] }
    this.#unheard.set(key, unheard)
    if (now - unheard.since < SILENCE_MS) unheard.sent.push(value)
    this.#written(key, value, now)
    this.#touchedAt.set(key, now)
  }

  unheard(key: ParamKey): Readonly<Unheard> | undefined {
    return this.#unheard.get(key)
  }

  /**
   * The console tells a value, asked or not. One that it neither told before nor got from here was set at its surface, and
   * the network has lost the word of it.
   */
  heard({ key, descriptor }: WingBinding, value: ParamValue, now: number): void {
    const unheard = this.#unheard.get(key)
    this.#unheard.delete(key)
    if (unheard?.told === undefined) return
    const isOurs = [unheard.told, ...unheard.sent].some((ours) => writtenValueMatches(descriptor, ours, value))
    if (!isOurs) this.#touchedAt.set(key, now)
  }

  /** It comes with a recall. */
  recalled(key: ParamKey, value: ParamValue, now: number): void {
    this.queued(key, value)
    this.#touchedAt.set(key, now)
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

  /** It has changed since, whoever did it: the console has told us, or our own write has left. */
  changedSince(key: ParamKey, time: number): boolean {
    return (this.#changedAt.get(key) ?? Number.NEGATIVE_INFINITY) >= time
  }

  #written(key: ParamKey, value: ParamValue, leavesAt: number): void {
    this.values.set(key, value)
    this.unverified.add(key)
    this.#changedAt.set(key, leavesAt)
  }
}
