import type { FxModelSpec, FxParamSpec } from '../../../../../shared/fx/records'
import { type FxValues, TOKENS } from './fxValues'

/** What a drawing's axis counts. */
export type FxScale = 'ms' | 's' | 'Hz' | 'percent' | 'steps'

/** Between a parameter's own number and the scale on which it is drawn. */
export interface FxScaleConversion {
  /** False where the number is only a position of a knob, which is drawn at the same place of the axis. */
  exact: boolean
  to: (raw: number) => number
  from: (shown: number) => number
}

/** Where a time that is only a position of a knob ends. */
const NOMINAL_TIME_MS = 1000

const SPANS: Readonly<Partial<Record<FxScale, number>>> = { percent: 100, ms: NOMINAL_TIME_MS }

const FX_TOKEN_SCALE: ReadonlyMap<string, FxScale> = new Map([
  ...TOKENS.delayTime.map((token) => [token, 'ms'] as const),
  ...[...TOKENS.feedback, ...TOKENS.depth, ...TOKENS.width].map((token) => [token, 'percent'] as const),
])

function onFxScale(spec: FxParamSpec | undefined, scale: FxScale): boolean {
  if (!spec) return false
  if (scale === 'steps') return true
  if (scale !== 'percent') return spec.unit === scale
  const { unit, min = -1, max = 0 } = spec
  return (unit === '%' || unit === undefined) && min >= 0 && max > 50 && max <= 100
}

/** Nothing where the parameter has no place on that scale. */
export function fxScaleConversion(spec: FxParamSpec | undefined, scale: FxScale): FxScaleConversion | undefined {
  if (onFxScale(spec, scale)) return { exact: true, to: (raw) => raw, from: (shown) => shown }
  const span = SPANS[scale]
  if (span === undefined || spec?.min === undefined || spec.max === undefined || spec.max <= spec.min) return undefined
  const { min, max } = spec
  return {
    exact: false,
    to: (raw) => ((raw - min) / (max - min)) * span,
    from: (shown) => min + (shown / span) * (max - min),
  }
}

/** With every knob position put where its drawing shows it. The same record where there is none. */
export function fxDisplayValues(spec: FxModelSpec | undefined, values: FxValues): FxValues {
  const moved = (spec?.params ?? []).flatMap((param) => {
    const scale = FX_TOKEN_SCALE.get(param.token)
    const value = values[param.token]
    if (scale === undefined || typeof value !== 'number') return []
    const conversion = fxScaleConversion(param, scale)
    return conversion && !conversion.exact ? [[param.token, conversion.to(value)] as const] : []
  })
  return moved.length > 0 ? { ...values, ...Object.fromEntries(moved) } : values
}
