import { altInputOf, playsAlt } from '../../shared/domain/altSources'
import { ALL_STRIPS } from '../../shared/domain/console'
import { isInputStrip, isStripId } from '../../shared/domain/entities'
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
 * comes between that and the opening channel. One that goes to its alt source, or comes back, leaves its microphone before
 * that one's gain changes, and finds the other's set.
 */
export function quietFirst(changes: readonly ParamChange[], held: (key: ParamKey) => ParamValue | undefined): Sorted {
  const sorted: Sorted = { quieter: [], preamps: [], others: [], louder: [] }
  const onAlt = new Set(ALL_STRIPS.filter((strip) => isInputStrip(strip) && playsAlt(strip, held)))
  const alts = new Set(Array.from(onAlt, (strip) => altInputOf(strip, held)))
  const switches: ParamChange[] = []
  const heard: ParamChange[] = []
  for (const change of changes) {
    const { entity, path } = splitParamKey(change.key)
    const rise = riseOf(change, held(change.key))
    if (rise !== 0) sorted[rise < 0 ? 'quieter' : 'louder'].push(change)
    else if (path.startsWith('input.altSource.')) switches.push(change)
    else if (!isPreampPath(path)) sorted.others.push(change)
    else if (isStripId(entity) ? onAlt.has(entity) : !alts.has(entity)) sorted.preamps.push(change)
    else heard.push(change)
  }
  sorted.preamps.push(...switches, ...heard)
  return sorted
}
