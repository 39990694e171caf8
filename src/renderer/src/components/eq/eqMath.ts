import { clamp } from '../../../../shared/utils/faderLaw'
import { besselCutDb, HIGHEST_BESSEL_ORDER } from './besselCut'

const EQ_SAMPLE_RATE = 48_000
const EQ_MIN_FREQ = 20
const EQ_MAX_FREQ = 20_000
/** What EQ graphs show above and below 0 dB. */
export const EQ_GAIN_RANGE_DB = 15

export type EqFilterType = 'peak' | 'lowShelf' | 'highShelf' | 'highPass' | 'lowPass'
export type EqSlopeKind = 'butterworth' | 'linkwitzRiley' | 'bessel'

export interface EqFilterSpec {
  type: EqFilterType
  /** Centre or corner, in Hz. */
  freq: number
  /** In dB; cuts have none. */
  gain: number
  q: number
  /** False for a band that adds nothing. */
  active?: boolean | undefined
  /** How steep a cut is, in dB an octave; without it, it is a second-order filter with a Q. */
  slopeDb?: number | undefined
  slopeKind?: EqSlopeKind | undefined
}

/** Of a second-order filter, with a0 brought to 1. */
interface BiquadCoefficients {
  b0: number
  b1: number
  b2: number
  a1: number
  a2: number
}

/** No effect. It is told by identity, so that a flat band costs nothing and reads exactly 0 dB. */
const FLAT: BiquadCoefficients = { b0: 1, b1: 0, b2: 0, a1: 0, a2: 0 }
/** 120 dB down is as good as silent, and keeps the logarithm finite. */
const LEAST_POWER = 1e-12

export const isPassFilter = (type: EqFilterType): boolean => type === 'highPass' || type === 'lowPass'

/** The filters of the Audio EQ Cookbook by Robert Bristow-Johnson. */
export function biquadCoefficients(spec: EqFilterSpec, sampleRate = EQ_SAMPLE_RATE): BiquadCoefficients {
  const { type, freq, gain, q } = spec
  if (![freq, gain, q].every(Number.isFinite)) return FLAT
  if (gain === 0 && !isPassFilter(type)) return FLAT

  const w0 = (2 * Math.PI * clamp(freq, 1, 0.999 * (sampleRate / 2))) / sampleRate
  const alpha = Math.sin(w0) / (2 * Math.max(q, 0.01))
  const [b0, b1, b2, a0, a1, a2] = COOKBOOK[type](Math.cos(w0), alpha, 10 ** (gain / 40))
  return { b0: b0 / a0, b1: b1 / a0, b2: b2 / a0, a1: a1 / a0, a2: a2 / a0 }
}

type Cookbook = (
  cos: number,
  alpha: number,
  a: number,
) => [b0: number, b1: number, b2: number, a0: number, a1: number, a2: number]

const COOKBOOK: Record<EqFilterType, Cookbook> = {
  peak: (cos, alpha, a) => [1 + alpha * a, -2 * cos, 1 - alpha * a, 1 + alpha / a, -2 * cos, 1 - alpha / a],
  lowShelf(cos, alpha, a) {
    const width = 2 * Math.sqrt(a) * alpha
    return [
      a * (a + 1 - (a - 1) * cos + width),
      2 * a * (a - 1 - (a + 1) * cos),
      a * (a + 1 - (a - 1) * cos - width),
      a + 1 + (a - 1) * cos + width,
      -2 * (a - 1 + (a + 1) * cos),
      a + 1 + (a - 1) * cos - width,
    ]
  },
  highShelf(cos, alpha, a) {
    const width = 2 * Math.sqrt(a) * alpha
    return [
      a * (a + 1 + (a - 1) * cos + width),
      -2 * a * (a - 1 + (a + 1) * cos),
      a * (a + 1 + (a - 1) * cos - width),
      a + 1 - (a - 1) * cos + width,
      2 * (a - 1 - (a + 1) * cos),
      a + 1 - (a - 1) * cos - width,
    ]
  },
  highPass: (cos, alpha) => [(1 + cos) / 2, -(1 + cos), (1 + cos) / 2, 1 + alpha, -2 * cos, 1 - alpha],
  lowPass: (cos, alpha) => [(1 - cos) / 2, 1 - cos, (1 - cos) / 2, 1 + alpha, -2 * cos, 1 - alpha],
}

export function biquadMagnitudeDb(filter: BiquadCoefficients, freq: number, sampleRate = EQ_SAMPLE_RATE): number {
  if (filter === FLAT) return 0
  const { b0, b1, b2, a1, a2 } = filter
  const w = (2 * Math.PI * freq) / sampleRate
  const cos = Math.cos(w)
  const cos2 = Math.cos(2 * w)
  const sin = Math.sin(w)
  const sin2 = Math.sin(2 * w)
  const numerator = (b0 + b1 * cos + b2 * cos2) ** 2 + (b1 * sin + b2 * sin2) ** 2
  const denominator = (1 + a1 * cos + a2 * cos2) ** 2 + (a1 * sin + a2 * sin2) ** 2
  return 10 * Math.log10(Math.max(numerator / denominator, LEAST_POWER))
}

/** What one band does at a frequency, in dB. */
export function bandResponseDb(spec: EqFilterSpec, freq: number, sampleRate = EQ_SAMPLE_RATE): number {
  if (spec.active === false) return 0
  if (freq > 0 && isSteepCut(spec)) return cutDb(spec, freq)
  return biquadMagnitudeDb(biquadCoefficients(spec, sampleRate), freq, sampleRate)
}

interface SteepCut extends EqFilterSpec {
  slopeDb: number
}

const isSteepCut = (spec: EqFilterSpec): spec is SteepCut =>
  isPassFilter(spec.type) && (spec.slopeDb ?? 0) > 0 && spec.freq > 0 && Number.isFinite(spec.freq)

function cutDb({ type, freq: corner, slopeDb, slopeKind }: SteepCut, freq: number): number {
  const ratio = type === 'highPass' ? corner / freq : freq / corner
  const order = slopeDb / 6
  if (slopeKind === 'linkwitzRiley') return -20 * Math.log10(1 + ratio ** order)
  if (slopeKind === 'bessel' && Number.isInteger(order) && order <= HIGHEST_BESSEL_ORDER) {
    return besselCutDb(order, ratio)
  }
  return -10 * Math.log10(1 + ratio ** (2 * order))
}

/** What the whole EQ does at a frequency: filters in a row multiply, so their decibels add. */
export const eqResponseDb = (specs: readonly EqFilterSpec[], freq: number, sampleRate = EQ_SAMPLE_RATE): number =>
  specs.reduce((sum, spec) => sum + bandResponseDb(spec, freq, sampleRate), 0)

/** The same at many frequencies, quick enough for every frame of a drag: each filter is worked out once. */
export function eqResponseCurve(
  specs: readonly EqFilterSpec[],
  freqs: ArrayLike<number>,
  sampleRate = EQ_SAMPLE_RATE,
): Float64Array {
  const active = specs.filter((spec) => spec.active !== false)
  const cuts = active.filter(isSteepCut)
  const filters = active.filter((spec) => !isSteepCut(spec)).map((spec) => biquadCoefficients(spec, sampleRate))
  return Float64Array.from(freqs, (freq) => {
    let db = 0
    for (const filter of filters) db += biquadMagnitudeDb(filter, freq, sampleRate)
    for (const cut of cuts) db += bandResponseDb(cut, freq, sampleRate)
    return db
  })
}

/** `n` frequencies at even distances on a logarithmic axis, both ends among them. */
export function logFrequencies(n: number, min = EQ_MIN_FREQ, max = EQ_MAX_FREQ): number[] {
  if (n <= 1) return [min]
  return Array.from({ length: n }, (_, i) => min * Math.exp((Math.log(max / min) * i) / (n - 1)))
}
