import type { ParamChange, ParamKey, ParamValue } from '../../shared/domain/params'
import { riseOf } from '../../shared/domain/rise'

interface Sorted {
  quieter: ParamChange[]
  others: ParamChange[]
  louder: ParamChange[]
}

/**
 * A scene takes up to a second to arrive. A channel that opens before the rest would play with the EQ, gain or input of
 * another song, and may whistle: what gets quieter goes first, what gets louder last.
 */
export function quietFirst(changes: readonly ParamChange[], held: (key: ParamKey) => ParamValue | undefined): Sorted {
  const sorted: Sorted = { quieter: [], others: [], louder: [] }
  for (const change of changes) {
    const rise = riseOf(change, held(change.key))
    sorted[rise < 0 ? 'quieter' : rise > 0 ? 'louder' : 'others'].push(change)
  }
  return sorted
}
