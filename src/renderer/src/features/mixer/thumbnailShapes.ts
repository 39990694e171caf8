import { type EqBand, eqBandPath, isOn, P, type ParamPath, type ParamValue } from '../../../../shared/domain/params'
import { clamp } from '../../../../shared/utils/faderLaw'
import { compressorOutputDb, expanderOutputDb, gateOutputDb, kneeWidthDb } from '../../components/curves/dynamicsCurves'
import { EQ_GAIN_RANGE_DB, type EqFilterSpec, eqResponseCurve, logFrequencies } from '../../components/eq/eqMath'
import { eqFilterTypeFor, eqTypeSlopeDb, eqTypeSlopeKind } from '../../components/eq/eqTypes'

/** Reads a value of the strip. */
type Read = (path: ParamPath) => ParamValue | undefined

interface Size {
  width: number
  height: number
}

const FREQUENCIES = logFrequencies(48)

/** The area between the EQ's whole response and 0 dB, as an SVG path. */
export function eqOutline(read: Read, bands: readonly EqBand[], { width, height }: Size): string {
  const middle = height / 2
  const response = eqResponseCurve(eqFilters(read, bands), FREQUENCIES)
  const points = Array.from(response, (db, at) => {
    const x = (at / (FREQUENCIES.length - 1)) * width
    const y = middle - (clamp(db, -EQ_GAIN_RANGE_DB, EQ_GAIN_RANGE_DB) / EQ_GAIN_RANGE_DB) * (middle - 1)
    return point(x, y)
  })
  return `M0 ${middle}L${points.join(' ')} ${width} ${middle}Z`
}

function eqFilters(read: Read, bands: readonly EqBand[]): EqFilterSpec[] {
  const lowCut = { type: 'highPass', on: P.lowCutOn, freq: P.lowCutFreq, slope: P.lowCutSlope, usualHz: 80 } as const
  const highCut = {
    type: 'lowPass',
    on: P.highCutOn,
    freq: P.highCutFreq,
    slope: P.highCutSlope,
    usualHz: 18_000,
  } as const
  const cuts = [lowCut, highCut].filter(({ on }) => isOn(read(on)))
  return [
    ...cuts.map(({ type, freq, slope, usualHz }) => ({
      type,
      freq: numberOr(read(freq), usualHz),
      gain: 0,
      q: Math.SQRT1_2,
      // The console gives it as a text.
      slopeDb: Number(read(slope)) || undefined,
    })),
    ...bands.map((band) => {
      const shape = textOf(SHAPE[band] && read(SHAPE[band]))
      return {
        type: eqFilterTypeFor(band, shape),
        freq: numberOr(read(eqBandPath(band, 'freq')), 1000),
        gain: numberOr(read(eqBandPath(band, 'gain')), 0),
        q: numberOr(read(eqBandPath(band, 'q')), 2),
        slopeDb: eqTypeSlopeDb(shape),
        slopeKind: eqTypeSlopeKind(shape),
      }
    }),
  ]
}

/** Only the outer two bands can be more than bells. */
const SHAPE: Partial<Record<EqBand, ParamPath>> = { low: P.eqLowType, high: P.eqHighType }

const LOWEST_DB = -60
const DYNAMICS_STEPS = 30

/** The level at the output over that at the input, both from -60 to 0 dB, as an SVG path. */
export function dynamicsLine(read: Read, model: string, { width, height }: Size): string {
  const outputDb = transferOf(read, model)
  const along = (db: number) => 1 - clamp(db, LOWEST_DB, 0) / LOWEST_DB
  const points = Array.from({ length: DYNAMICS_STEPS + 1 }, (_, step) => {
    const inputDb = LOWEST_DB * (1 - step / DYNAMICS_STEPS)
    return point(along(inputDb) * width, (1 - along(outputDb(inputDb))) * (height - 2) + 1)
  })
  return `M${points.join('L')}`
}

function transferOf(read: Read, model: string): (inputDb: number) => number {
  if (model === 'gate') {
    const gate = { threshold: numberOr(read(P.gateThreshold), -40), range: numberOr(read(P.gateRange), 40) }
    return (inputDb) => gateOutputDb(inputDb, gate)
  }
  const makeup = numberOr(read(P.dynMakeup), 0)
  if (model === 'EXP') {
    const expander = { threshold: numberOr(read(P.dynThreshold), -30), ratio: numberOr(read(P.dynRatio), 2), makeup }
    return (inputDb) => expanderOutputDb(inputDb, expander)
  }
  const compressor = {
    threshold: numberOr(read(P.dynThreshold), -10),
    ratio: numberOr(read(P.dynRatio), 3),
    kneeDb: kneeWidthDb(numberOr(read(P.dynKnee), 0)),
    makeup,
  }
  return (inputDb) => compressorOutputDb(inputDb, compressor)
}

const numberOr = (value: ParamValue | undefined, usual: number) => (typeof value === 'number' ? value : usual)

const textOf = (value: ParamValue | undefined) => (typeof value === 'string' ? value : undefined)

const point = (x: number, y: number) => `${x.toFixed(1)} ${y.toFixed(1)}`
