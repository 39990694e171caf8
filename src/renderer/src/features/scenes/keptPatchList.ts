import { sameContent } from '../../../../shared/utils/sameContent'
import { tabStorage } from '../../utils/textStorage'
import type { PatchListDraft } from './PatchListEditor'

const KEY = 'corvane.patchListDraft'

interface KeptPatchList {
  /** What the editor was opened with. */
  start: PatchListDraft
  draft: PatchListDraft
}

/** The list that is being typed. A tablet that finds its network again starts afresh, and would have lost it. */
export const keptPatchList = {
  start: (): PatchListDraft | undefined => read()?.start,
  draftOf(start: PatchListDraft): PatchListDraft | undefined {
    const kept = read()
    return kept && sameContent(kept.start, start) ? kept.draft : undefined
  },
  write: (list: KeptPatchList) => tabStorage.write(KEY, JSON.stringify(list)),
  forget: () => tabStorage.remove(KEY),
}

const read = (): KeptPatchList | undefined => JSON.parse(tabStorage.read(KEY) ?? 'null') ?? undefined
