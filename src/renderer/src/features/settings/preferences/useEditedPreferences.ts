/*
 * Keeps a draft of the preferences beside the saved ones and works out which fields the user has
 * changed.
 */
import { useState } from 'react'
import { DEFAULT_PREFERENCES } from '../../../../../shared/defaults/preferences'
import type { Preferences } from '../../../../../shared/schemas/profile'
import { sameContent } from '../../../../../shared/utils/sameContent'
import { useSessionStore } from '../../../state/sessionStore'

/** What others save meanwhile comes in too, but for the fields that are edited here. */
export function useEditedPreferences() {
  const saved: Preferences = useSessionStore(({ profile }) => profile?.preferences ?? DEFAULT_PREFERENCES)
  const [{ base, draft }, set] = useState({ base: saved, draft: saved })
  // Runs during render when the profile brings a new object; React then renders again, and as base
  // now equals saved, the condition ends. With base { a: 1, b: 1 }, draft { a: 2, b: 1 } and saved
  // { a: 1, b: 3 }, the new draft is { a: 2, b: 3 }.
  if (base !== saved) set({ base: saved, draft: { ...saved, ...editsIn(draft, base) } })
  return {
    saved,
    draft,
    edits: editsIn(draft, base),
    unsaved: !sameContent(draft, saved),
    edit: (next: Preferences) => set({ base, draft: next }),
    revert: () => set({ base: saved, draft: saved }),
  }
}

/**
 * Compares with !==, so a field that held an object would count as edited even where its copy has
 * the same content.
 */
const editsIn = (draft: Preferences, base: Preferences): Partial<Preferences> =>
  Object.fromEntries(Object.entries(draft).filter(([field, value]) => value !== base[field as keyof Preferences]))
