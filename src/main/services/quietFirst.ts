import {
  isLevelPath,
  isOn,
  P,
  type ParamChange,
  type ParamKey,
  type ParamValue,
  splitParamKey,
} from '../../shared/domain/params'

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
    const rise = riseOf(change, held)
    sorted[rise < 0 ? 'quieter' : rise > 0 ? 'louder' : 'others'].push(change)
  }
  return sorted
}

/** Switches go by their value alone: the desk may have changed them without our hearing of it. */
function riseOf({ key, value }: ParamChange, held: (key: ParamKey) => ParamValue | undefined): number {
  const { path } = splitParamKey(key)
  if (path === P.mute) return isOn(value) ? -1 : 1
  if (path.startsWith('send.') && path.endsWith('.on')) return isOn(value) ? 1 : -1
  return isLevelPath(path) ? Number(value) - Number(held(key) ?? Number.NEGATIVE_INFINITY) : 0
}
