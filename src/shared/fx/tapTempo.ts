import { fxId } from '../domain/entities'
import { fxParamPath, P, type ParamChange, type ParamKey, type ParamValue, paramKey } from '../domain/params'
import { clamp } from '../utils/faderLaw'
import { fxParamSpec } from './catalog'

/** A longer pause starts a new count: the console's longest delay is 3 s. */
export const TAP_RESTART_MS = 3200
export const TAP_AVERAGED_GAPS = 4
/** A gap so much longer than the others is a pause: counted as a beat, it would spoil the next four taps. */
const PAUSE_OF_BEATS = 1.8
export const TAP_FLASH_MS = 90

/** Counts the taps on one effect slot. */
export class TapTempo {
  readonly #taps: number[] = []

  /** Takes the time of a tap on any steady clock; gives the time between taps from the second one on. */
  tap(now: number): number | undefined {
    const taps = this.#taps
    const previous = taps.at(-1)
    if (previous !== undefined && (now < previous || now - previous > TAP_RESTART_MS)) taps.length = 0
    taps.push(now)
    taps.splice(0, taps.findLastIndex(followsPause))
    if (taps.length > TAP_AVERAGED_GAPS + 1) taps.shift()
    return taps.length < 2 ? undefined : (now - (taps[0] ?? now)) / (taps.length - 1)
  }
}

function followsPause(at: number, index: number, taps: readonly number[]): boolean {
  const [first = at] = taps
  const gap = at - (taps[index - 1] ?? at)
  const others = (taps.at(-1) ?? at) - first - gap
  return others > 0 && gap > (PAUSE_OF_BEATS * others) / (taps.length - 2)
}

interface ParamLookup {
  get(key: ParamKey): ParamValue | undefined
}

export interface TapTarget {
  key: ParamKey
  min: number
  max: number
}

export function fxModelKey(slot: number): ParamKey {
  return paramKey(fxId(slot), P.fxModel)
}

export function fxTimeKey(slot: number): ParamKey {
  return paramKey(fxId(slot), fxParamPath('time'))
}

/** What a tap on this slot would set; nothing where no delay with a time in milliseconds is loaded. */
export function tapTarget(values: ParamLookup, slot: number): TapTarget | undefined {
  const model = values.get(fxModelKey(slot))
  const time = typeof model === 'string' ? fxParamSpec(model, 'time') : undefined
  if (time?.unit !== 'ms' || time.min === undefined || time.max === undefined) return undefined
  return { key: fxTimeKey(slot), min: time.min, max: time.max }
}

export function tappedTime(ms: number, { min, max }: TapTarget): number {
  return Math.round(clamp(ms, min, max))
}

/** The taps on all effect slots: two buttons for one slot count together. */
export class SlotTaps {
  readonly #slots = new Map<number, { tempo: TapTempo; lastAt: number }>()

  /** Gives the delay's new time from the second tap on, and nothing where no delay is loaded. */
  tap(slot: number, now: number, values: ParamLookup): ParamChange | undefined {
    const target = tapTarget(values, slot)
    if (!target) return undefined
    const { tempo } = this.#slots.get(slot) ?? { tempo: new TapTempo() }
    this.#slots.set(slot, { tempo, lastAt: now })
    const ms = tempo.tap(now)
    return ms === undefined ? undefined : { key: target.key, value: tappedTime(ms, target) }
  }

  /** 0 before the first tap. */
  lastTapAt(slot: number): number {
    return this.#slots.get(slot)?.lastAt ?? 0
  }
}

/** Whether a light that flashes every `periodMs` from `since` on is lit. */
export function tapLit(now: number, since: number, periodMs: number): boolean {
  if (!(periodMs > 0)) return false
  const phase = (((now - since) % periodMs) + periodMs) % periodMs
  return phase < Math.min(TAP_FLASH_MS, periodMs / 2)
}
