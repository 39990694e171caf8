import effectModels from './data/effectModels.tsv?raw'
import effects from './data/effects.tsv?raw'
import type { FxCategory, FxFamily, FxModelSpec } from './records'
import { type ParamColumn, readParams, readTable } from './tables'

const rows = readTable<'model' | 'name' | 'category' | 'family' | 'description'>(effectModels)
const params = readParams(readTable<ParamColumn>(effects), (row) => row.model)

/** As documented. Only `catalog.ts` reads this list: it lays the corrections over it. */
export const WING_FX_MODELS: readonly FxModelSpec[] = rows.map((row) => ({
  code: row.model,
  name: row.name,
  ...(row.description && { description: row.description }),
  category: row.category as FxCategory,
  params: params.get(row.model) ?? [],
}))

export const FX_FAMILIES: ReadonlyMap<string, FxFamily> = new Map(
  rows.map((row) => [row.model, row.family as FxFamily]),
)
