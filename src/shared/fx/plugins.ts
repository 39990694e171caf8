import type { ParamValue } from '../domain/params'
import { memoize } from '../utils/memoize'
import { WING_PLUGIN_MODELS } from './processorModels'
import type { FxParamSpec, PluginModelSpec, ProcessorSection } from './records'

/** Their parameters drive the dedicated controls; those of every other model stay generic. */
export const STANDARD_MODELS: Readonly<Record<ProcessorSection, ReadonlySet<string>>> = {
  gate: new Set(['GATE', 'DUCK']),
  eq: new Set(['STD']),
  dyn: new Set(['COMP', 'EXP']),
}

export const SECTION_TITLES: Readonly<Record<ProcessorSection, string>> = {
  gate: 'Gate',
  eq: 'EQ',
  dyn: 'Compressor',
}

/** Children of a section's console node that are never parameters of its model. */
export const SECTION_FIXED_TOKENS: ReadonlySet<string> = new Set(['on', 'mdl', '$solo', '$solobd'])

const MIX: FxParamSpec = { token: 'mix', kind: 'linear', label: 'mix', unit: '%', min: 0, max: 100, steps: 101 }
const GAIN: FxParamSpec = { token: 'gain', kind: 'linear', label: 'gain', unit: 'dB', min: -6, max: 12, steps: 37 }
const TILT: FxParamSpec = { token: 'tilt', kind: 'linear', label: 'tilt', unit: 'dB', min: -6, max: 6, steps: 49 }

/** What every model of a section has, whatever its own table lists. */
const COMMON: Readonly<Record<ProcessorSection, readonly FxParamSpec[]>> = {
  gate: [MIX, GAIN],
  eq: [{ ...MIX, max: 125, steps: 126 }, TILT],
  dyn: [MIX, GAIN],
}

/** The console keeps some children of the standard model under every model of a section. */
const STANDARD_FALLBACK: Readonly<Partial<Record<ProcessorSection, string>>> = { gate: 'GATE', dyn: 'COMP' }

/** Buses, mains and matrices have two middle bands more than the standard EQ of a channel. */
const EXTRA_EQ_BAND = /^[56][gfq]$/

const modelsByCode = { gate: byCode('gate'), eq: byCode('eq'), dyn: byCode('dyn') } satisfies Record<
  ProcessorSection,
  ReadonlyMap<string, PluginModelSpec>
>

export function pluginModels(section: ProcessorSection): PluginModelSpec[] {
  return WING_PLUGIN_MODELS.filter((model) => model.section === section)
}

export function pluginModel(section: ProcessorSection, code: ParamValue | undefined): PluginModelSpec | undefined {
  return typeof code === 'string' ? modelsByCode[section].get(code.toUpperCase()) : undefined
}

export function pluginModelName(section: ProcessorSection, code: ParamValue | undefined): string {
  return pluginModel(section, code)?.name ?? (typeof code === 'string' ? code : '')
}

/** Ignores upper and lower case in model and token. A model that is not known still has the section's usual children. */
export function pluginParamSpec(
  section: ProcessorSection,
  model: ParamValue | undefined,
  token: string,
): FxParamSpec | undefined {
  const wanted = token.toLowerCase()
  return (
    ownParam(pluginModel(section, model), wanted) ??
    commonParam(section, wanted) ??
    ownParam(pluginModel(section, STANDARD_FALLBACK[section]), wanted) ??
    (section === 'eq' && EXTRA_EQ_BAND.test(wanted) ? extraEqBandParam(wanted) : undefined)
  )
}

/**
 * Whether a section can list these parameters under a model. A standard model lists none of its own, since dedicated
 * controls stand for them.
 */
export function isPluginList(section: ProcessorSection, code: string, listed: readonly string[]): boolean {
  const own = new Set((pluginModel(section, code)?.params ?? []).map(lowerToken))
  const isCommon = (token: string) => commonParam(section, token) !== undefined
  const tokens = listed.map((token) => token.toLowerCase()).filter((token) => !isCommon(token))
  if (!tokens.every((token) => own.has(token))) return false
  return (
    STANDARD_MODELS[section].has(code.toUpperCase()) ||
    [...own].every((token) => isCommon(token) || tokens.includes(token))
  )
}

/** Sorts tokens as a panel shows them: the model's own, then the common ones, then the rest as they came. */
export function pluginParamOrder(
  section: ProcessorSection,
  model: ParamValue | undefined,
  tokens: readonly string[],
): string[] {
  const order = [...(pluginModel(section, model)?.params ?? []), ...COMMON[section]].map(lowerToken)
  const rank = (token: string) => {
    const at = order.indexOf(token.toLowerCase())
    return at < 0 ? order.length : at
  }
  return [...tokens].sort((a, b) => rank(a) - rank(b))
}

function byCode(section: ProcessorSection): ReadonlyMap<string, PluginModelSpec> {
  return new Map(pluginModels(section).map((model) => [model.code, model]))
}

const paramsByToken = memoize(
  (model: PluginModelSpec) => new Map(model.params.map((param) => [lowerToken(param), param])),
)

const ownParam = (model: PluginModelSpec | undefined, token: string): FxParamSpec | undefined =>
  model && paramsByToken(model).get(token)

function commonParam(section: ProcessorSection, token: string): FxParamSpec | undefined {
  for (const param of COMMON[section]) if (param.token === token) return param
  return undefined
}

function extraEqBandParam(token: string): FxParamSpec | undefined {
  const [band = '', field = ''] = token
  const firstBand = ownParam(modelsByCode.eq.get('STD'), `1${field}`)
  return firstBand && { ...firstBand, token, label: firstBand.label.replace(/\d/, band) }
}

function lowerToken(param: FxParamSpec): string {
  return param.token.toLowerCase()
}
