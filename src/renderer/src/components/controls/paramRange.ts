import type { ParamRange } from '../../../../shared/domain/params'
import { clamp, dbToFaderPos, faderPosToDb } from '../../../../shared/utils/faderLaw'

/** A value as a place on the control's travel: 0 at the range's start, 1 at its end, beyond them outside it. */
export function valueToNorm(value: number, { min, max, scale }: ParamRange): number {
  if (scale === 'log' && min > 0) return Math.log(value / min) / Math.log(max / min)
  if (scale === 'fader') return (dbToFaderPos(value) - dbToFaderPos(min)) / (dbToFaderPos(max) - dbToFaderPos(min))
  return (value - min) / (max - min)
}

/** The value at a place on the travel. */
export function normToValue(norm: number, range: ParamRange): number {
  return onSteps(valueAt(clamp(norm, 0, 1), range), range)
}

function valueAt(place: number, { min, max, scale }: ParamRange): number {
  if (scale === 'log' && min > 0) return min * (max / min) ** place
  const between = (from: number, to: number) => from + place * (to - from)
  // In dB, half of the travel would lie below anything audible.
  return scale === 'fader' ? faderPosToDb(between(dbToFaderPos(min), dbToFaderPos(max))) : between(min, max)
}

/** The nearest value on the range's steps, which count from zero. */
export function onSteps(raw: number, { min, max, step }: ParamRange): number {
  const stepped = step > 0 ? Math.round(raw / step) * step : raw
  // Adding 0 turns -0 into 0.
  return clamp(Math.round(stepped * 10_000) / 10_000 + 0, min, max)
}

/** Where to draw a value. Values that have no place on the range, such as 0 Hz, stand at its start. */
export function shownNorm(value: number, range: ParamRange): number {
  const norm = valueToNorm(value, range)
  return Number.isNaN(norm) ? 0 : clamp(norm, 0, 1)
}

/** The nearest value that a knob on this range can give. */
export function snapToRange(value: number, range: ParamRange): number {
  if (!Number.isFinite(value)) return range.min
  return normToValue(valueToNorm(clamp(value, range.min, range.max), range), range)
}

/** A value moved by a part of the whole travel, as a knob's keys and wheel do. */
export function nudgeAlongTravel(value: number, part: number, range: ParamRange): number {
  const next = normToValue(shownNorm(value, range) + part, range)
  return atLeastOneStep(value, next, Math.sign(part), range)
}

/** A value moved as the keys of a handle on a drawing do: by a ratio where the range is logarithmic, else by steps. */
export function nudgeBySteps(value: number, direction: 1 | -1, fine: boolean, range: ParamRange): number {
  const next =
    range.scale === 'log' && value > 0
      ? value * (1 + direction * (fine ? 0.01 : 0.05))
      : value + direction * range.step * (fine ? 1 : 4)
  return atLeastOneStep(value, snapToRange(next, range), direction, range)
}

function atLeastOneStep(value: number, next: number, direction: number, range: ParamRange): number {
  const step = range.step || 1
  // The console rounds to 32 bits: 1.2 comes back as 1.2000000477, from where 1.2 is no move at all.
  const moved = (next - value) * direction > step / 100
  return moved ? next : snapToRange(value + direction * step, range)
}
