import { useState } from 'react'
import { DEFAULT_PREFERENCES } from '../../../../../shared/defaults/preferences'
import type { Preferences } from '../../../../../shared/schemas/profile'
import { sameContent } from '../../../../../shared/utils/sameContent'
import { useSessionStore } from '../../../state/sessionStore'

/** What others save meanwhile comes in only while nothing is edited here. */
export function useEditedPreferences() {
  const saved: Preferences = useSessionStore(({ profile }) => profile?.preferences ?? DEFAULT_PREFERENCES)
  const [{ base, draft }, set] = useState({ base: saved, draft: saved })
  if (base !== saved && sameContent(base, draft)) set({ base: saved, draft: saved })
  return {
    saved,
    draft,
    unsaved: !sameContent(draft, saved),
    edit: (next: Preferences) => set({ base, draft: next }),
    /** The form counts as unedited from here on. */
    revert: (to: Preferences) => set({ base: to, draft: to }),
    /** After a save. What was edited while it ran stays edited. */
    rebase: (to: Preferences) => set((form) => ({ base: to, draft: form.draft === draft ? to : form.draft })),
  }
}
