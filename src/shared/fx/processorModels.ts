import processorModels from './data/processorModels.tsv?raw'
import processors from './data/processors.tsv?raw'
import type { PluginModelSpec, PluginSection } from './records'
import { type ParamColumn, readParams, readTable } from './tables'

const params = readParams(readTable<ParamColumn | 'section'>(processors), sectionAndCode)

/** Grouped by section. Only `plugins.ts` reads this list. */
export const WING_PLUGIN_MODELS: readonly PluginModelSpec[] = readTable<'section' | 'model' | 'name'>(
  processorModels,
).map((row) => ({
  code: row.model,
  name: row.name,
  section: row.section as PluginSection,
  params: params.get(sectionAndCode(row)) ?? [],
}))

/** The same code can be one model in the gate and another in the dynamics. */
function sectionAndCode(row: { section: string; model: string }): string {
  return `${row.section}/${row.model}`
}
