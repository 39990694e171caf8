import {
  isPreampPath,
  type ParamChange,
  type ParamKey,
  type ParamValue,
  splitParamKey,
} from '../../shared/domain/params'
import { riseOf } from '../../shared/domain/rise'

interface Sorted {
  quieter: ParamChange[]
  preamps: ParamChange[]
  others: ParamChange[]
  louder: ParamChange[]
}

/**
 * A scene takes up to a second to arrive. A channel that opens before the rest would play with the EQ, gain or input of
 * another song, and may whistle: what gets quieter goes first, what gets louder last. Switching 48 V thumps: the rest
 * comes between that and the opening channel.
 */
export function quietFirst(changes: readonly ParamChange[], held: (key: ParamKey) => ParamValue | undefined): Sorted {
  const sorted: Sorted = { quieter: [], preamps: [], others: [], louder: [] }
  for (const change of changes) {
    const rise = riseOf(change, held(change.key))
    const rest = isPreampPath(splitParamKey(change.key).path) ? 'preamps' : 'others'
    sorted[rise < 0 ? 'quieter' : rise > 0 ? 'louder' : rest].push(change)
  }
  return sorted
}
