import type { ConsoleTopology } from '../../../shared/domain/console'
import type { ParamKey, ParamValue } from '../../../shared/domain/params'
import { SILENCE_MS } from './requests'
import { writtenValueMatches } from './valueCodec'
import { WingAddressMap } from './WingAddressMap'
import type { WingBinding } from './WingBinding'

/** A coalesced write leaves this much later at most. */
const WRITE_DELAY_MS = 10

/** The console repeats what it gets within this time. */
const ECHO_MS = 1000

/** What a hand has set here lately. */
interface ByHand {
  /** For so long the console has told nothing of that control; absent once it has. */
  unheardSince?: number | undefined
  /** The value of which it told before that. */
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

  readonly #touchedAt = new Map<ParamKey, number>()
  readonly #changedAt = new Map<ParamKey, number>()
  readonly #byHand = new Map<ParamKey, ByHand>()

  /** Somebody set it here, and it leaves at once. */
  setByHand(key: ParamKey, value: ParamValue, now: number): void {
    const hand = this.#byHand.get(key) ?? { sent: [] }
    this.#byHand.set(key, hand)
    if (hand.unheardSince === undefined) {
      hand.unheardSince = now
      hand.told = this.values.get(key)
      hand.sent = hand.sent.filter(({ at }) => now - at < ECHO_MS)
    }
    if (now - hand.unheardSince < SILENCE_MS) hand.sent.push({ value, at: now })
    this.#written(key, value, now)
    this.#touchedAt.set(key, now)
  }

  /** What the console told last of a control of which it has told nothing since a hand has set it here. */
  unheard(key: ParamKey): { since: number; told: ParamValue | undefined } | undefined {
    const { unheardSince: since, told } = this.#byHand.get(key) ?? {}
    return since === undefined ? undefined : { since, told }
  }

  /**
   * The console tells a value, asked or not. One that it didn't get from here was set at its surface, also where the network
   * has lost the word of it. Our own one that it repeats is no such news: a later one may still be on its way, or lost.
   */
  heard({ key, descriptor }: WingBinding, value: ParamValue, now: number, isAsked: boolean): void {
    if (!isAsked) this.#changedAt.set(key, now)
    const hand = this.#byHand.get(key)
    const isValue = (ours: ParamValue) => writtenValueMatches(descriptor, ours, value)
    const echoed = hand?.sent.findIndex((ours) => isValue(ours.value)) ?? -1
    const isOld = isAsked && (hand?.told === undefined || isValue(hand.told))
    if (echoed < 0 && !isOld) this.#touchedAt.set(key, now)
    if (!hand) return
    // It repeats each of them once.
    if (!isAsked) hand.sent.splice(0, echoed + 1)
    hand.unheardSince = undefined
    hand.told = undefined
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
