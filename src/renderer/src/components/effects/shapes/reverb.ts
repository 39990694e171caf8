/*
 * Turns a reverb's parameters into a level curve, early reflections and an optional pass band.
 * reverbShape first fixes pre-delay and decay, from which the duration follows, and then samples
 * the level function chosen by the model's code. Codes with an entry in ENVELOPES end abruptly and
 * get no reflections; the others fall exponentially.
 */
import { clamp } from '../../../../../shared/utils/faderLaw'
import { type FxValues, numberOf, steps, type TimePoints, TOKENS } from './fxValues'

/** Times in seconds, heights from 0 to 1. */
export interface ReverbShape {
  duration: number
  preDelay: number
  decay: number
  envelope: TimePoints
  reflections: TimePoints
  /** What the reverb lets through, in Hz. */
  band?: readonly [low: number, high: number]
}

const PEAK = 0.85
const REFLECTION_TOKENS = ['ecl', 'ecr', 'erl', 'err', 'rfl', 'rfr']
/** Of a room of middling size, in ms, for models that don't tell theirs. */
const TYPICAL_REFLECTIONS_MS = [7, 13, 19, 29, 37]

/** How the level goes on once the sound has arrived. */
const ENVELOPES: Readonly<Record<string, (t: number, decay: number) => number>> = {
  // Holds until the decay time, then drops in a straight line to 0: with a decay of 1 s it gets
  // there at 1.09 s.
  GATED: (t, decay) => PEAK * (t <= decay ? 1 : Math.max(0, 1 - (t - decay) / (0.08 * decay + 0.01))),
  REVERSE: (t, decay) => (t <= decay ? 0.1 + PEAK * (t / decay) ** 2 : 0),
}

/** 60 dB less after the decay time, with a short build-up. */
const falling = (t: number, decay: number) =>
  PEAK * 10 ** ((-3 * t) / decay) * Math.min(1, t / Math.min(0.03, decay / 10) + 0.15)

export function reverbShape(code: string, values: FxValues): ReverbShape {
  const preDelay = clamp(numberOf(values, TOKENS.preDelay, 20), 0, 1000) / 1000
  const decay = clamp(numberOf(values, TOKENS.decay, 2), 0.05, 30)
  // A cut envelope gets 1.4 decay times, so that the silence after the cut is part of the curve.
  const isCut = code in ENVELOPES
  const duration = preDelay + (isCut ? 1.4 : 1.1) * decay
  const level = ENVELOPES[code] ?? falling
  const band = passBand(values)
  return {
    duration,
    preDelay,
    decay,
    envelope: [
      [0, 0],
      [preDelay, 0],
      ...steps(120).map((part) => {
        const t = part * (duration - preDelay)
        return [preDelay + t, level(t, decay)] as const
      }),
    ],
    reflections: isCut
      ? []
      : reflectionsMs(values)
          .map((ms, i) => [preDelay + ms / 1000, Math.max(0.3, 0.95 - 0.12 * i)] as const)
          .filter(([seconds]) => seconds < duration),
    ...(band && { band }),
  }
}

/**
 * A reflection of 0 ms counts as not told. Without told ones the typical times are scaled by size:
 * 50 leaves them as they are, 100 doubles 7 ms to 14 ms.
 */
function reflectionsMs(values: FxValues): number[] {
  const told = REFLECTION_TOKENS.map((token) => numberOf(values, [token], 0)).filter((ms) => ms > 0)
  if (told.length > 0) return told
  const size = clamp(numberOf(values, ['size'], 50) / 50, 0.3, 2)
  return TYPICAL_REFLECTIONS_MS.map((ms) => ms * size)
}

/**
 * NaN marks a missing cut, since numberOf passes on finite numbers only. One known cut is enough
 * for a band; the other end is then 20 Hz or 20 kHz.
 */
function passBand(values: FxValues): ReverbShape['band'] {
  const low = numberOf(values, TOKENS.lowCut, Number.NaN)
  const high = numberOf(values, TOKENS.highCut, Number.NaN)
  if (Number.isNaN(low) && Number.isNaN(high)) return undefined
  return [Number.isNaN(low) ? 20 : low, Number.isNaN(high) ? 20_000 : high]
}
