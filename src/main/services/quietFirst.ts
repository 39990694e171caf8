import { altInputOf, playsAlt } from '../../shared/domain/altSources'
import { ALL_STRIPS } from '../../shared/domain/console'
import { type EntityId, isInputStrip, isStripId, mgrpId, stripId } from '../../shared/domain/entities'
import { groupsInTags } from '../../shared/domain/groupTags'
import {
  isOn,
  isPreampPath,
  P,
  type ParamChange,
  type ParamKey,
  type ParamValue,
  paramKey,
  splitParamKey,
} from '../../shared/domain/params'
import { riseOf } from '../../shared/domain/rise'

type Held = (key: ParamKey) => ParamValue | undefined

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
 * that one's gain changes, and finds the other's set. One that leaves a DCA does so before that goes down: it would be cut off
 * for a moment in the middle of a word.
 */
export function quietFirst(changes: readonly ParamChange[], held: Held): Sorted {
  const sorted: Sorted = { quieter: [], preamps: [], others: [], louder: [] }
  const onAlt = new Set(ALL_STRIPS.filter((strip) => isInputStrip(strip) && playsAlt(strip, held)))
  const alts = new Set(Array.from(onAlt, (strip) => altInputOf(strip, held)))
  const switches: ParamChange[] = []
  const heard: ParamChange[] = []
  const regrouped: ParamChange[] = []
  for (const change of changes) {
    const { entity, path } = splitParamKey(change.key)
    const rise = riseOf(change, held(change.key))
    if (rise !== 0) sorted[rise < 0 ? 'quieter' : 'louder'].push(change)
    else if (path === P.tags && isUnheard(change, held)) regrouped.push(change)
    else if (path.startsWith('input.altSource.')) switches.push(change)
    else if (!isPreampPath(path)) sorted.others.push(change)
    else if (isStripId(entity) ? onAlt.has(entity) : !alts.has(entity)) sorted.preamps.push(change)
    else heard.push(change)
  }
  sorted.preamps.push(...switches, ...heard)
  sorted.quieter.unshift(...regrouped)
  return sorted
}

/** It joins no group, and of those that it leaves, nothing turns it up or down as things stand. */
function isUnheard({ key, value }: ParamChange, held: Held): boolean {
  const groupsIn = (tags: ParamValue | undefined): EntityId[] => [
    ...groupsInTags(`${tags ?? ''}`, 'dca').map((dca) => stripId('dca', dca)),
    ...groupsInTags(`${tags ?? ''}`, 'mgrp').map(mgrpId),
  ]
  const before = groupsIn(held(key))
  const isNeutral = (group: EntityId) =>
    !isOn(held(paramKey(group, P.mute))) && (held(paramKey(group, P.fader)) ?? 0) === 0
  return groupsIn(value).every((group) => before.includes(group)) && before.every(isNeutral)
}
