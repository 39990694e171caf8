/*
 * Reads both effect tables once, on load, and joins them by model code into a list of models and a
 * map of families.
 */
import effectModels from './data/effectModels.tsv?raw'
import effects from './data/effects.tsv?raw'
import type { FxCategory, FxFamily, FxModelSpec } from './records'
import { readParams, readTable } from './tables'

const rows = readTable(effectModels)
const paramsOf = readParams(effects)

/** As documented. Only `catalog.ts` reads this list: it lays the corrections over it. */
export const WING_FX_MODELS: readonly FxModelSpec[] = rows.map(([code = '', name = '', category, , description]) => ({
  code,
  name,
  ...(description && { description }),
  category: category as FxCategory,
  // Looked up on each read, not while the list is built; spreading a model stores the result as a
  // plain value.
  get params() {
    return paramsOf(code)
  },
}))

export const FX_FAMILIES: ReadonlyMap<string, FxFamily> = new Map(
  rows.map(([code = '', , , family]) => [code, family as FxFamily]),
)
