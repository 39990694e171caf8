import type { StripKind } from './entities'

/** Strips keep the DCAs and mute groups that they belong to as tags, beside the user's own. */
export type GroupKind = 'dca' | 'mgrp'

/** Only these kinds of strip can join DCAs and mute groups. */
export const GROUPABLE_KINDS = ['ch', 'aux', 'bus', 'main'] as const satisfies readonly StripKind[]

export const TAG_SEPARATOR = ','
export const DCA_TAG_PREFIX = '#D'
export const MUTE_GROUP_TAG_PREFIX = '#M'

const PREFIXES: Readonly<Record<GroupKind, string>> = {
  dca: DCA_TAG_PREFIX,
  mgrp: MUTE_GROUP_TAG_PREFIX,
}

export const groupTag = (kind: GroupKind, index: number): string => `${PREFIXES[kind]}${index}`

export const parseTags = (text: string | undefined): string[] =>
  (text ?? '').split(/[,;\s]+/).filter((tag) => tag !== '')

export const formatTags = (tags: readonly string[]): string => tags.join(TAG_SEPARATOR)

/** The strip's new tag text. Tags that are there already keep their letters and their order. */
export function setTagMembership(text: string | undefined, tag: string, member: boolean): string {
  const tags = parseTags(text)
  const wanted = normalised(tag)
  const others = tags.filter((each) => normalised(each) !== wanted)
  const held = others.length < tags.length
  if (held === member) return formatTags(tags)
  return formatTags(member ? [...tags, tag] : others)
}

/** The numbers of the groups of one kind in a tag text, in ascending order. */
export function groupsInTags(text: string | undefined, kind: GroupKind): number[] {
  const groups = parseTags(text).map((tag) => groupNumber(tag, kind))
  return [...new Set(groups.filter((group) => group !== undefined))].sort((a, b) => a - b)
}

export const isGroupMember = (text: string | undefined, kind: GroupKind, index: number): boolean =>
  groupsInTags(text, kind).includes(index)

function groupNumber(tag: string, kind: GroupKind): number | undefined {
  const upper = tag.toUpperCase()
  if (!upper.startsWith(PREFIXES[kind])) return undefined
  const digits = upper.slice(PREFIXES[kind].length)
  return /^[0-9]+$/.test(digits) && Number(digits) > 0 ? Number(digits) : undefined
}

/** "#d01" is DCA 1 as "#D1" is; were they different tags here, that membership could never be ended. */
function normalised(tag: string): string {
  for (const kind of ['dca', 'mgrp'] as const) {
    const group = groupNumber(tag, kind)
    if (group !== undefined) return groupTag(kind, group)
  }
  return tag.toUpperCase()
}
