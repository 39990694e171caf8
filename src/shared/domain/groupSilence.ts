import { mgrpId, type StripId, stripId, stripIds } from './entities'
import { type GroupKind, groupsInTags } from './groupTags'
import { isOn, P, type ParamKey, type ParamValue, type ParamValues, paramKey } from './params'

export interface StripGroups {
  dca: readonly number[]
  mgrp: readonly number[]
}

export function groupsOf(values: Readonly<ParamValues>, strip: StripId): StripGroups {
  const tags = `${values[paramKey(strip, P.tags)] ?? ''}`
  return { dca: groupsInTags(tags, 'dca'), mgrp: groupsInTags(tags, 'mgrp') }
}

/** "dcaDown" is a DCA whose fader is all the way down. */
export type SilencingGroup = GroupKind | 'dcaDown'

/** What one would undo first: a mute group, a muted DCA, and then one that is down. */
export function groupSilence(values: Readonly<ParamValues>, { dca, mgrp }: StripGroups): SilencingGroup | undefined {
  if (mgrp.some((group) => isOn(values[paramKey(mgrpId(group), P.mute)]))) return 'mgrp'
  if (dca.some((group) => isOn(values[paramKey(stripId('dca', group), P.mute)]))) return 'dca'
  if (dca.some((group) => isDown(values, stripId('dca', group)))) return 'dcaDown'
  return undefined
}

/** What silences each strip of a DCA apart from the DCA itself, which would look live. Takes the members' tags. */
export function membersSilence(
  values: Readonly<ParamValues>,
  dca: number,
  members: readonly string[],
): SilencingGroup | undefined {
  let silence: SilencingGroup | undefined
  for (const tags of members) {
    const others = groupsInTags(tags, 'dca').filter((group) => group !== dca)
    silence = groupSilence(values, { dca: others, mgrp: groupsInTags(tags, 'mgrp') })
    if (!silence) return undefined
  }
  return silence
}

/** From here on nobody hears anything among the others, and a finger that pulls a fader down seldom gets it to the end. */
export const INAUDIBLE_DB = -45

export const isInaudible = (level: ParamValue | undefined): boolean =>
  typeof level === 'number' && level <= INAUDIBLE_DB

/** All that nobody hears is equally low. */
export const heardDb = (level: ParamValue): number => Math.max(INAUDIBLE_DB, Number(level))

export const isDown = (values: Readonly<ParamValues>, strip: StripId): boolean =>
  isInaudible(values[paramKey(strip, P.fader)])

/** For who follows single parameters: all that any group can silence a strip with. */
export const SILENCING_KEYS: readonly ParamKey[] = [
  ...Array.from({ length: 8 }, (_, at) => paramKey(mgrpId(at + 1), P.mute)),
  ...stripIds('dca', 16).flatMap((dca) => [paramKey(dca, P.mute), paramKey(dca, P.fader)]),
]
