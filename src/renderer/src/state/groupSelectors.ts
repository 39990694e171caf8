import { useMemo } from 'react'
import { type StripId, stripIds, stripIndexOf, stripKindOf } from '../../../shared/domain/entities'
import {
  groupSilence,
  isDown,
  membersSilence,
  type SilencingGroup,
  type StripGroups,
} from '../../../shared/domain/groupSilence'
import { GROUPABLE_KINDS, type GroupKind, groupsInTags, isGroupMember } from '../../../shared/domain/groupTags'
import { mutesNobody } from '../../../shared/domain/muteGroups'
import { stripSilence } from '../../../shared/domain/outlets'
import { isOn, P, type ParamKey, type ParamValue, paramKey, sendPath } from '../../../shared/domain/params'
import { isSoloedOut } from '../../../shared/domain/soloInPlace'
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

/** "solo" is another strip's solo in place. */
export type GroupSilence = SilencingGroup | 'solo'

/** What silences a strip apart from its own mute button and fader. */
export function useGroupSilence(strip: StripId): GroupSilence | undefined {
  const groups = useStripGroups(strip)
  const ofMembers = useMembersSilence(strip)
  return useConsoleStore(
    ({ values }) => groupSilence(values, groups) ?? ofMembers ?? (isSoloedOut(values, strip) ? 'solo' : undefined),
  )
}

/** Of a DCA; nothing for any other strip. */
function useMembersSilence(strip: StripId): SilencingGroup | undefined {
  const groupable = useGroupableStrips()
  const dca = stripIndexOf(strip)
  const members = useGroupMembers('dca', dca, stripKindOf(strip) === 'dca' ? groupable : NO_STRIPS)
  return useConsoleStore(({ values }) =>
    membersSilence(
      values,
      dca,
      members.map((member) => `${values[paramKey(member, P.tags)] ?? ''}`),
    ),
  )
}

const NO_STRIPS: readonly StripId[] = []

/** A DCA or mute group that is on though it has no members: its red key would promise that they are silent. */
export const useMutesNobody = (mute: ParamKey): boolean =>
  useConsoleStore(({ values }) => isOn(values[mute]) && mutesNobody(mute, (key) => values[key]))

/** What silences a whole mix, whatever is sent to it. */
export const useMixSilence = (mix: StripId) => useConsoleStore(({ values }) => stripSilence(values, mix))

/** What silences a send, apart from its own controls and its mix. The strip's level is nothing to one taken before it. */
export function useSendSilence(strip: StripId, mix: StripId): GroupSilence | 'muted' | 'down' | undefined {
  const groups = useStripGroups(strip)
  return useConsoleStore(({ values }) => {
    if (isOn(values[paramKey(strip, P.mute)])) return 'muted'
    const group = groupSilence(values, groups)
    const isBeforeFader =
      values[paramKey(strip, sendPath(mix, 'mode'))] === 'PRE' || isOn(values[paramKey(strip, sendPath(mix, 'pre'))])
    if (isBeforeFader) return group === 'dcaDown' ? undefined : group
    return group ?? (isDown(values, strip) ? 'down' : undefined)
  })
}

const textOf = (value: ParamValue | undefined) => (typeof value === 'string' ? value : undefined)
