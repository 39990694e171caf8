/*
 * Turns requests to put strips into groups, or take them out, into new tag strings for those
 * strips. Edits are folded one after another into one string per strip, and the strings that
 * differ from the console store go out as a single write. When none differs, nothing is written
 * and the answer is still true.
 */
import type { StripId } from '../../../shared/domain/entities'
import { type GroupKind, groupTag, setTagMembership } from '../../../shared/domain/groupTags'
import { P, type ParamChange, type ParamKey, paramKey } from '../../../shared/domain/params'
import { getParam } from '../state/consoleStore'
import { consoleService } from './consoleService'

export interface MembershipEdit {
  strip: StripId
  kind: GroupKind
  /** The group's number, from 1. */
  index: number
  member: boolean
}

/** Who belongs to which DCA and mute group stands in the strips' tags, beside the engineer's own tags. */
export const groupService = {
  setMembership: (strip: StripId, kind: GroupKind, index: number, member: boolean): Promise<boolean> =>
    groupService.apply([{ strip, kind, index, member }]),

  async apply(edits: readonly MembershipEdit[]): Promise<boolean> {
    const changes = tagChanges(edits)
    return changes.length === 0 || consoleService.setMany(changes)
  },
}

export function tagChanges(edits: readonly MembershipEdit[]): ParamChange[] {
  const next = new Map<ParamKey, string>()
  for (const { strip, kind, index, member } of edits) {
    const key = paramKey(strip, P.tags)
    // Goes on from what an earlier edit in this list made of the same strip: "#M1" given DCA 3 and
    // then DCA 4 becomes "#M1,#D3,#D4".
    next.set(key, setTagMembership(next.get(key) ?? storedTags(key), groupTag(kind, index), member))
  }
  return [...next].filter(([key, tags]) => tags !== storedTags(key)).map(([key, value]) => ({ key, value }))
}

function storedTags(key: ParamKey): string {
  const tags = getParam(key)
  return typeof tags === 'string' ? tags : ''
}
