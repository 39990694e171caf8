import type { PatchLine } from '../../../../shared/domain/patchLists'
import { sameContent } from '../../../../shared/utils/sameContent'
import { lastingWork } from '../../state/keptWork'

/** A list while it is being typed. */
export interface PatchListDraft {
  /** Of the stored list, with the time of its last save; both are absent for a new list. */
  id?: string
  editedFrom?: number
  name: string
  notes: string
  lines: PatchLine[]
}

interface KeptPatchList {
  /** What the editor was opened with. */
  start: PatchListDraft
  draft: PatchListDraft
}

const kept = lastingWork<KeptPatchList>('patchList')

/** The list that is being typed. A tablet that finds its network again starts afresh, and would have lost it. */
export const keptPatchList = {
  start: (): PatchListDraft | undefined => kept.read()?.start,
  draftOf(start: PatchListDraft): PatchListDraft | undefined {
    const list = kept.read()
    return list && sameContent(list.start, start) ? list.draft : undefined
  },
  write: kept.write,
  forget: kept.forget,
}
