import { useMemo } from 'react'
import { mgrpId, type StripId, stripId, stripIds } from '../../../shared/domain/entities'
import { GROUPABLE_KINDS, type GroupKind, groupsInTags, isGroupMember } from '../../../shared/domain/groupTags'
import { isOn, P, type ParamValue, type ParamValues, paramKey } from '../../../shared/domain/params'
import { useConsoleStore } from './consoleStore'
import { useParams, useString } from './selectors'

/** The strips that can join DCAs and mute groups on this console. */
export function useGroupableStrips(): readonly StripId[] {
  const topology = useConsoleStore((console) => console.topology)
  const descriptors = useConsoleStore((console) => console.descriptors)
  return useMemo(
    () =>
      GROUPABLE_KINDS.flatMap((kind) => stripIds(kind, topology?.strips[kind] ?? 0)).filter(
        (strip) => paramKey(strip, P.tags) in descriptors,
      ),
    [topology, descriptors],
  )
}

interface StripGroups {
  dca: readonly number[]
  mgrp: readonly number[]
}

export function useStripGroups(strip: StripId): StripGroups {
  const tags = useString(paramKey(strip, P.tags))
  return useMemo(() => ({ dca: groupsInTags(tags, 'dca'), mgrp: groupsInTags(tags, 'mgrp') }), [tags])
}

export function useGroupMembers(kind: GroupKind, index: number, candidates: readonly StripId[]): readonly StripId[] {
  const tags = useParams(candidates.map((strip) => paramKey(strip, P.tags)))
  return useMemo(
    () => candidates.filter((_, place) => isGroupMember(textOf(tags[place]), kind, index)),
    [candidates, tags, kind, index],
  )
}

/** What silences a strip apart from its own mute button. */
export function useGroupMuted(strip: StripId): GroupKind | undefined {
  const groups = useStripGroups(strip)
  return useConsoleStore(({ values }) => mutedGroup(values, groups))
}

/** A muted mute group comes before a muted DCA. */
export function mutedGroup(values: Readonly<ParamValues>, { dca, mgrp }: StripGroups): GroupKind | undefined {
  if (mgrp.some((group) => isOn(values[paramKey(mgrpId(group), P.mute)]))) return 'mgrp'
  if (dca.some((group) => isOn(values[paramKey(stripId('dca', group), P.mute)]))) return 'dca'
  return undefined
}

const textOf = (value: ParamValue | undefined) => (typeof value === 'string' ? value : undefined)
