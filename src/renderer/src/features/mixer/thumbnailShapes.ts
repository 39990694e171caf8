import { type EqBand, P, type ParamValue } from '../../../../shared/domain/params'
import { clamp } from '../../../../shared/utils/faderLaw'
import { compressorOutputDb, expanderOutputDb, gateOutputDb, kneeWidthDb } from '../../components/curves/dynamicsCurves'
import { EQ_GAIN_RANGE_DB, eqResponseCurve, logFrequencies } from '../../components/eq/eqMath'
import { bandFilter, filterSpec, HIGH_CUT, LOW_CUT } from '../../components/eq/stripFilters'
import type { ReadPath } from '../../state/useStripValues'

interface Size {
  width: number
  height: number
}

const FREQUENCIES = logFrequencies(48)

/** The area between the EQ's whole response and 0 dB, as an SVG path. */
export function eqOutline(read: ReadPath, bands: readonly EqBand[], { width, height }: Size): string {
  const middle = height / 2
  const cuts = [LOW_CUT, HIGH_CUT].map((cut) => filterSpec(cut, read))
  // The bands are shown while the EQ is off too: the frame around them tells.
  const filters = [...cuts, ...bands.map((band) => ({ ...filterSpec(bandFilter(band), read), active: true }))]
  const response = eqResponseCurve(filters, FREQUENCIES)
  const points = Array.from(response, (db, at) => {
    const x = (at / (FREQUENCIES.length - 1)) * width
    const y = middle - (clamp(db, -EQ_GAIN_RANGE_DB, EQ_GAIN_RANGE_DB) / EQ_GAIN_RANGE_DB) * (middle - 1)
    return point(x, y)
  })
  return `M0 ${middle}L${points.join(' ')} ${width} ${middle}Z`
}

const LOWEST_DB = -60
const DYNAMICS_STEPS = 30

/** The level at the output over that at the input, both from -60 to 0 dB, as an SVG path. */
export function dynamicsLine(read: ReadPath, model: string, { width, height }: Size): string {
  const outputDb = transferOf(read, model)
  const along = (db: number) => 1 - clamp(db, LOWEST_DB, 0) / LOWEST_DB
  const points = Array.from({ length: DYNAMICS_STEPS + 1 }, (_, step) => {
    // In whole dB: a rounding error would put a threshold one step too far to the right.
    const inputDb = LOWEST_DB - (step * LOWEST_DB) / DYNAMICS_STEPS
    return point(along(inputDb) * width, (1 - along(outputDb(inputDb))) * (height - 2) + 1)
  })
  return `M${points.join('L')}`
}

function transferOf(read: ReadPath, model: string): (inputDb: number) => number {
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

const point = (x: number, y: number) => `${x.toFixed(1)} ${y.toFixed(1)}`
