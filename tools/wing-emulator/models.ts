/*
 * Swaps the parameters below an effect slot or below a strip's gate, EQ or dynamics when a model
 * is chosen, both for the start state and after a write to `mdl`. Each loader deletes the old
 * model's leaves, writes the code, lists the node's children anew and puts start values. Leaves
 * and child lists must change together, since the next removal finds its leaves through the list.
 */
import { EQ_BAND_LETTER, WING_FX_FIXED_TOKENS } from '../../src/main/protocol/wing/modelBindings'
import { wingResetValue } from '../../src/main/protocol/wing/resetState'
import { WING_EQ_LAYOUT } from '../../src/main/protocol/wing/topology'
import type { WingWireType } from '../../src/main/protocol/wing/WingBinding'
import type { StripKind } from '../../src/shared/domain/entities'
import { fxModel } from '../../src/shared/fx/catalog'
import { pluginModel, pluginParamSpec, STANDARD_MODELS } from '../../src/shared/fx/plugins'
import type { FxParamSpec, ProcessorSection } from '../../src/shared/fx/records'
import type { LeafValue, ParameterTree } from './ParameterTree'

/** What a section has under every model, and what keeps its value when another model is loaded. */
const LASTING: Readonly<Record<ProcessorSection, readonly string[]>> = {
  gate: ['mix', 'gain'],
  eq: ['mix'],
  dyn: ['mix', 'gain'],
}

/** Fills an effect slot's node as the console does when the model is chosen; an unknown code empties the slot. */
export function loadFxModel(tree: ParameterTree, slot: number, code: string): void {
  const node = `/fx/${slot}`
  const model = fxModel(code) ?? { code: 'NONE', params: [] }
  // Goes by the old child list, so it has to run before that list is replaced below.
  removeChildren(tree, node, WING_FX_FIXED_TOKENS)
  tree.put(`${node}/mdl`, 'string', model.code)
  tree.nodes.set(node, [...WING_FX_FIXED_TOKENS, ...model.params.map((param) => param.token)])
  for (const param of model.params) tree.put(`${node}/${param.token}`, wireOf(param), startValue(param))
}

/** Fills the node of a strip's gate, EQ or dynamics; an unknown code is kept, with the lasting children only. */
export function loadSectionModel(
  tree: ParameterTree,
  { root, kind, section, code }: { root: string; kind: StripKind; section: ProcessorSection; code: string },
): void {
  const node = `${root}/${section}`
  const lasting = LASTING[section]
  const model = pluginModel(section, code)
  const loaded = model?.code ?? code
  const own = section === 'eq' && loaded === 'STD' ? standardEqTokens(kind) : (model?.params ?? []).map(tokenOf)
  // A lasting token that the model lists as its own counts as the model's: it is listed once and
  // set anew instead of keeping its value.
  const common = lasting.filter((token) => !own.includes(token))

  removeChildren(tree, node, new Set(['on', 'mdl', ...lasting]))
  tree.put(`${node}/mdl`, 'string', loaded)
  tree.nodes.set(node, ['on', 'mdl', ...common, ...own])
  // Lasting children get a value only where none exists yet; the model's own are set on every
  // load.
  for (const token of [...common.filter((token) => !tree.leaves.has(`${node}/${token}`)), ...own]) {
    const address = `${node}/${token}`
    const spec = pluginParamSpec(section, loaded, token)
    const wire = spec ? wireOf(spec) : token.endsWith('eq') ? 'string' : 'float'
    const reset = wingResetValue(address, wire)
    // The reset value serves tokens without a spec, and standard models where there is one; other
    // models start from their spec.
    const resets = !spec || (STANDARD_MODELS[section].has(loaded) && reset !== '')
    tree.put(address, wire, resets ? reset : startValue(spec))
  }
}

/**
 * Band letter `2`, for instance, gives `2g`, `2f` and `2q`; the low and high bands get a fourth
 * token.
 */
function standardEqTokens(kind: StripKind): string[] {
  const bands = WING_EQ_LAYOUT[kind]
  const tokens = bands.flatMap((band) => {
    const letter = EQ_BAND_LETTER[band]
    const values = [`${letter}g`, `${letter}f`, `${letter}q`]
    return band === 'low' || band === 'high' ? [...values, `${letter}eq`] : values
  })
  return bands.length > 6 ? [...tokens, 'tilt'] : tokens
}

/**
 * Deletes leaves only. The child list stays as it was, so the caller must set the new one.
 */
function removeChildren(tree: ParameterTree, node: string, kept: ReadonlySet<string>): void {
  for (const token of tree.nodes.get(node) ?? []) if (!kept.has(token)) tree.leaves.delete(`${node}/${token}`)
}

const tokenOf = (param: FxParamSpec) => param.token

function wireOf({ kind }: FxParamSpec): WingWireType {
  switch (kind) {
    case 'enum':
      return 'string'
    case 'int':
      return 'int'
    default:
      return 'float'
  }
}

function startValue({ kind, options, values = [], min = 0, max = 1 }: FxParamSpec): LeafValue {
  switch (kind) {
    case 'enum':
      return options?.[0] ?? ''
    case 'int':
      return min
    case 'fader':
      return 0
    case 'values':
      // The middle entry, the lower of two: four values give index 1. An empty list gives 0.
      return values[Math.floor((values.length - 1) / 2)] ?? 0
    default:
      return (min + max) / 2
  }
}
