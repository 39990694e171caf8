import {
  type EqBand,
  eqBandPath,
  isOn,
  P,
  type ParamPath,
  type ParamRange,
  type ParamValue,
} from '../../../../shared/domain/params'
import { RANGES } from '../../../../shared/domain/ranges'
import type { ReadPath } from '../../state/useStripValues'
import type { EqFilterSpec } from './eqMath'
import { eqFilterTypeFor, eqTypeSlopeDb, eqTypeSlopeKind } from './eqTypes'

/** An EQ band of a strip or one of its two cuts, with the parameters that it is made of. */
export interface StripFilter {
  id: EqBand | 'lc' | 'hc'
  name: string
  on: ParamPath
  freq: ParamPath
  gain?: ParamPath
  q?: ParamPath
  /** Of the outer two bands: all others are bells. */
  shape?: ParamPath
  /** Of a cut, in dB an octave. */
  slope?: ParamPath
  freqRange: ParamRange
}

export const LOW_CUT: StripFilter = {
  id: 'lc',
  name: 'Low cut',
  on: P.lowCutOn,
  freq: P.lowCutFreq,
  slope: P.lowCutSlope,
  freqRange: RANGES.lowCut,
}

export const HIGH_CUT: StripFilter = {
  id: 'hc',
  name: 'High cut',
  on: P.highCutOn,
  freq: P.highCutFreq,
  slope: P.highCutSlope,
  freqRange: RANGES.highCut,
}

const OUTER = {
  low: { name: 'Low band', shape: P.eqLowType },
  high: { name: 'High band', shape: P.eqHighType },
}

export const bandFilter = (band: EqBand): StripFilter => ({
  id: band,
  on: P.eqOn,
  freq: eqBandPath(band, 'freq'),
  gain: eqBandPath(band, 'gain'),
  q: eqBandPath(band, 'q'),
  freqRange: RANGES.eqFreq,
  ...(band === 'low' || band === 'high' ? OUTER[band] : { name: `Band ${band}` }),
})

/** What a filter does to the sound. Where the console has not told a value yet, its usual one stands in. */
export function filterSpec(filter: StripFilter, read: ReadPath): EqFilterSpec {
  const { id, on, freq, gain, q, shape, slope } = filter
  const active = isOn(read(on))
  if (id === 'lc' || id === 'hc') {
    return {
      active,
      type: id === 'lc' ? 'highPass' : 'lowPass',
      freq: numberOr(read(freq), id === 'lc' ? 80 : 18_000),
      gain: 0,
      q: Math.SQRT1_2,
      // The console gives it as a text.
      slopeDb: Number(slope && read(slope)) || undefined,
    }
  }
  const shapeText = shape && textOf(read(shape))
  return {
    active,
    type: eqFilterTypeFor(id, shapeText),
    freq: numberOr(read(freq), 1000),
    gain: numberOr(gain && read(gain), 0),
    q: numberOr(q && read(q), 2),
    slopeDb: eqTypeSlopeDb(shapeText),
    slopeKind: eqTypeSlopeKind(shapeText),
  }
}

const numberOr = (value: ParamValue | undefined, usual: number) => (typeof value === 'number' ? value : usual)

const textOf = (value: ParamValue | undefined) => (typeof value === 'string' ? value : undefined)
