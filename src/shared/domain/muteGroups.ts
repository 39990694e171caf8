import { ALL_STRIPS } from './console'
import { stripKindOf } from './entities'
import { GROUPABLE_KINDS, type GroupKind, isGroupMember } from './groupTags'
import { P, type ParamKey, type ParamValue, type ParamValues, paramKey } from './params'
import type { ParamLookup } from './strips'

const CONSOLE_DEFAULT = /^mgrp\.?\s*\d+$/i

/** The name that somebody gave the group; nothing while it still has the console's own, such as "MGRP.1". */
export function givenMuteGroupName(name: ParamValue | undefined): string | undefined {
  const given = typeof name === 'string' ? name.trim() : ''
  return given === '' || CONSOLE_DEFAULT.test(given) ? undefined : given
}

/** Where strips say which groups they belong to. */
export const MEMBERSHIP_KEYS: readonly ParamKey[] = ALL_STRIPS.filter((strip) =>
  GROUPABLE_KINDS.some((kind) => kind === stripKindOf(strip)),
).map((strip) => paramKey(strip, P.tags))

/** Whether any strip belongs to that DCA or mute group. */
export const hasMembers = (values: Readonly<ParamValues>, kind: GroupKind, group: number): boolean =>
  MEMBERSHIP_KEYS.some((key) => isGroupMember(`${values[key] ?? ''}`, kind, group))

/** The DCA or mute group that this parameter mutes. */
export function groupOfMute(key: ParamKey): { kind: GroupKind; index: number } | undefined {
  const [, kind, index] = /^(dca|mgrp)\.(\d+)\/mute$/.exec(key) ?? []
  return kind ? { kind: kind as GroupKind, index: Number(index) } : undefined
}

/** Its MUTE would turn red with everybody still open. A strip that hasn't been read may be in it. */
export function mutesNobody(mute: ParamKey, get: ParamLookup): boolean {
  const group = groupOfMute(mute)
  if (!group) return false
  const tags = MEMBERSHIP_KEYS.map((key) => get(key))
  return tags.every((each) => each !== undefined && !isGroupMember(`${each}`, group.kind, group.index))
}
