import type { LayoutDocument } from '../../../../shared/schemas/layout'
import { uniqueName } from '../../../../shared/utils/uniqueName'
import { notify } from '../../services/notices'
import { profileService } from '../../services/profileService'
import { newId, useLayoutEditor } from '../../state/layoutStore'
import { useSessionStore } from '../../state/sessionStore'

type Layouts = readonly LayoutDocument[]

/** The layouts of the profile as they are now. */
export const storedLayouts = (): Layouts => useSessionStore.getState().profile?.layouts ?? []

/** False when nothing was saved; the engineer has been told why. */
export async function persistLayouts(recipe: (layouts: Layouts) => Layouts): Promise<boolean> {
  if (!useSessionStore.getState().profile) {
    notify('error', 'Layouts are kept in the profile, and none is open.')
    return false
  }
  return profileService.update((profile) => ({ ...profile, layouts: [...recipe(profile.layouts)] }))
}

/**
 * Puts the working copy in the place of the layout that it comes from. Where another window has saved that layout since,
 * both are kept: the working copy becomes a layout of its own, and `onMoved` gets its identifier.
 */
export async function saveWorkingCopy(onMoved?: (layoutId: string) => void): Promise<boolean> {
  const { doc: copy, profileId, savedAt } = useLayoutEditor.getState()
  if (!copy) return false
  const { profile } = useSessionStore.getState()
  if (profile && profile.id !== profileId) {
    notify(
      'error',
      `Your edits of “${copy.name}” belong to another profile, and “${profile.name}” is active now. Switch back to save them, or export the layout.`,
    )
    return false
  }
  let saved = copy
  const done = await persistLayouts((layouts) => {
    const stored = layouts.find(({ id }) => id === copy.id)
    saved = stored && stored.updatedAt !== savedAt ? asNew(copy, layouts) : copy
    return saved.id === stored?.id ? layouts.map((each) => (each === stored ? saved : each)) : [...layouts, saved]
  })
  if (!done) return false

  const { doc, load, markSaved } = useLayoutEditor.getState()
  if (saved === copy) {
    markSaved(copy)
    notify('success', `Saved “${copy.name}”`)
    return true
  }
  notify('warning', `“${copy.name}” was changed in another window. Your version is saved as “${saved.name}”.`)
  // What was edited meanwhile still has to be saved.
  if (doc !== copy) return false
  load(saved)
  onMoved?.(saved.id)
  return true
}

/** Drops the edits: the stored layout is the working copy again. */
export function discardEdits(): void {
  const { doc, load, markSaved, unload } = useLayoutEditor.getState()
  const stored = storedLayouts().find(({ id }) => id === doc?.id)
  if (stored) load(stored)
  else {
    // Gone as unsaved, they would be offered again when the designer is opened.
    markSaved()
    unload()
  }
}

/** The layout beside the others: with a free identifier and name. */
export const asNew = (layout: LayoutDocument, layouts: Layouts): LayoutDocument => ({
  ...layout,
  id: layouts.some(({ id }) => id === layout.id) ? newId('layout') : layout.id,
  name: uniqueName(layout.name, layouts),
})
