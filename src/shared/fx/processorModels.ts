import processorModels from './data/processorModels.tsv?raw'
import processors from './data/processors.tsv?raw'
import type { PluginModelSpec, PluginSection } from './records'
import { readParams, readTable } from './tables'

const paramsOf = readParams(processors)

/** Grouped by section. Only `plugins.ts` reads this list. */
export const WING_PLUGIN_MODELS: readonly PluginModelSpec[] = readTable(processorModels).map(
  ([section, code = '', name = '']) => ({
    code,
    name,
    section: section as PluginSection,
    // The same code can be one model in the gate and another in the dynamics.
    get params() {
      return paramsOf(`${section}\t${code}`)
    },
  }),
)
