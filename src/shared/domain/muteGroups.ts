import { ALL_STRIPS } from './console'
import { stripKindOf } from './entities'
import { GROUPABLE_KINDS, isGroupMember } from './groupTags'
import { P, type ParamKey, type ParamValue, type ParamValues, paramKey } from './params'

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

/** Whether any strip belongs to that mute group. */
export const hasMembers = (values: Readonly<ParamValues>, group: number): boolean =>
  MEMBERSHIP_KEYS.some((key) => isGroupMember(`${values[key] ?? ''}`, 'mgrp', group))
