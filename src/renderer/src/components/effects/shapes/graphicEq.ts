import type { FxModelSpec, FxParamSpec } from '../../../../../shared/fx/records'
import { type FxValues, numberOf } from './fxValues'

interface GeqBandPoint {
  /** Its parameter. */
  token: string
  hz: number
  gain: number
}

export interface GeqCurve {
  /** From the lowest frequency to the highest. */
  bands: readonly GeqBandPoint[]
  /** What the drawing shows above and below 0, in the unit of the bands. */
  range: number
  /** Without one the gains are positions of a knob. */
  unit: 'dB' | ''
  fMin: number
  fMax: number
}

const BAND = /^(\d+)(?:k(\d*))?$/

/** The frequency that a parameter's token names: "630", "1k6". */
export function bandHz(token: string): number | undefined {
  if (token === 'sub') return 10
  const [, whole, decimals] = BAND.exec(token) ?? []
  if (whole === undefined) return undefined
  return decimals === undefined ? Number(whole) : Math.round(Number(`${whole}.${decimals}`) * 1000)
}

export function geqCurve({ code, params }: FxModelSpec, values: FxValues): GeqCurve {
  const hasKnobs = code === 'MACH4'
  const banded = params.filter(({ token }) => bandHz(token) !== undefined)
  const points = banded.flatMap(({ token, unit }) => (hasKnobs || unit === 'dB' ? pointAt(bandHz(token), token) : []))
  if (hasKnobs) points.push(...pointAt(airHz(values), 'air'))
  points.sort((a, b) => a.hz - b.hz)

  function pointAt(hz: number | undefined, token: string): GeqBandPoint[] {
    return hz === undefined ? [] : [{ token, hz, gain: numberOf(values, [token], 0) }]
  }

  const ranged = [...banded, ...params.filter(({ token }) => token === 'air')]
  return {
    bands: points,
    range: Math.max(5, ...ranged.map(extent)),
    unit: hasKnobs ? '' : 'dB',
    fMin: Math.min(20, ...points.map(({ hz }) => hz)),
    fMax: Math.max(20_000, ...points.map(({ hz }) => hz)),
  }
}

/** The air band moves with its mode, and is gone while that is off. */
function airHz({ airm = '20k' }: FxValues): number | undefined {
  return bandHz(`${airm}`.toLowerCase())
}

const extent = ({ min = 0, max = 15 }: FxParamSpec) => Math.max(Math.abs(min), Math.abs(max))
