import { fxId } from '../../../../../shared/domain/entities'
import { fxParamPath, type ParamKey, type ParamRange, paramKey } from '../../../../../shared/domain/params'
import { fxParamSpec } from '../../../../../shared/fx/catalog'
import type { FxParamSpec } from '../../../../../shared/fx/records'
import { useConsoleStore } from '../../../state/consoleStore'
import { useCanWrite } from '../../../state/selectors'
import { type FxScale, type FxScaleConversion, fxScaleConversion } from '../shapes/fxScale'
import type { FxValues } from '../shapes/fxValues'

/** What a drawing shows: an effect in its slot, with its values. */
export interface DrawnEffect {
  slot: number
  code: string
  values: FxValues
}

/** What one handle on a drawing sets. */
export interface FxDrag extends Pick<FxScaleConversion, 'exact' | 'from'> {
  param: ParamKey
  range: ParamRange
  spec: FxParamSpec | undefined
  /** On the scale of the drawing. */
  value: number
  /** The parameter's own number. */
  raw: number
}

/** Nothing while the parameter has no value or no range, or this user may not change it. */
export function useFxDrag(
  { slot, code, values }: DrawnEffect,
  tokens: readonly string[],
  scale: FxScale,
): FxDrag | undefined {
  const token = tokens.find((candidate) => typeof values[candidate] === 'number') ?? ''
  const param = paramKey(fxId(slot), fxParamPath(token))
  const range = useConsoleStore(({ descriptors }) => descriptors[param]?.range)
  const canWrite = useCanWrite(param)
  const value = values[token]
  const spec = fxParamSpec(code, token)
  const conversion = fxScaleConversion(spec, scale)
  if (typeof value !== 'number' || !range || !canWrite || !conversion) return undefined
  const { exact, from } = conversion
  return { param, range, spec, exact, from, value, raw: from(value) }
}
