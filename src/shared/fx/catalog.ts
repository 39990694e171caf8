import { FX_FAMILIES, WING_FX_MODELS } from './effectModels'
import type { FxFamily, FxModelSpec, FxParamSpec } from './records'

/** Slots up to this one load every effect model, those after it no premium ones. */
export const WING_PREMIUM_SLOTS = 8

/** What a console was seen to do otherwise than its documentation says: by model, then by token. */
const HARDWARE_CORRECTIONS: Readonly<Record<string, Readonly<Record<string, Partial<FxParamSpec>>>>> = {
  EXT: { lat: { max: 800 } },
}

const models = WING_FX_MODELS.map(corrected)
const modelsByCode = new Map(models.map((model) => [model.code, model]))
const standardSlotModels = models.filter((model) => model.category !== 'premium')

export const WING_STANDARD_SLOT_MODELS: readonly string[] = standardSlotModels.map((model) => model.code)

export function fxModel(code: string | undefined): FxModelSpec | undefined {
  if (!code) return undefined
  return modelsByCode.get(code) ?? modelsByCode.get(code.toUpperCase())
}

/** Ignores upper and lower case in the model, but not in the token. */
export function fxParamSpec(model: string | undefined, token: string): FxParamSpec | undefined {
  for (const param of fxModel(model)?.params ?? []) if (param.token === token) return param
  return undefined
}

export function modelsForSlot(slot: number): FxModelSpec[] {
  return [...(slot <= WING_PREMIUM_SLOTS ? models : standardSlotModels)]
}

export function fxFamily(code: string): FxFamily {
  return FX_FAMILIES.get(code) ?? 'Utility'
}

export function fxModelName(code: string | undefined): string {
  if (!code || code === 'NONE') return 'Empty'
  return fxModel(code)?.name ?? code
}

function corrected(model: FxModelSpec): FxModelSpec {
  const corrections = HARDWARE_CORRECTIONS[model.code]
  if (!corrections) return model
  return { ...model, params: model.params.map((param) => ({ ...param, ...corrections[param.token] })) }
}
