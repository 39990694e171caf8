import { useEffect, useRef } from 'react'
import { useNavigate } from 'react-router'
import type { LayoutDocument } from '../../../../shared/schemas/layout'
import { designerAddress } from '../../components/layout/layoutAddresses'
import { useLayoutEditor } from '../../state/layoutStore'

/** The working copy, while it is that of the address and not about to go. */
export function useActiveLayout(
  layoutId: string | undefined,
  layouts: readonly LayoutDocument[],
): LayoutDocument | undefined {
  const doc = useLayoutEditor((editor) => editor.doc)
  const dirty = useLayoutEditor((editor) => editor.dirty)
  // One that was deleted in another window can still be saved.
  return doc && doc.id === layoutId && (dirty || layouts.some(({ id }) => id === doc.id)) ? doc : undefined
}

/** Loads the layout that the address names, and goes to the first one where it names none that exists. */
export function useLoadedLayout(layoutId: string | undefined, layouts: readonly LayoutDocument[]) {
  const navigate = useNavigate()
  const isDeleting = useRef(false)
  useEffect(() => {
    if (isDeleting.current) return
    const { doc, dirty, load, unload } = useLayoutEditor.getState()
    const [first] = layouts
    if (layoutId === undefined) {
      if (first) void navigate(designerAddress(first.id), { replace: true })
      else if (doc) unload()
      return
    }
    const stored = layouts.find(({ id }) => id === layoutId)
    if (!stored) void navigate('/designer', { replace: true })
    else if (doc?.id !== layoutId || (!dirty && doc.updatedAt !== stored.updatedAt)) load(stored)
  }, [layoutId, layouts, navigate])
  // Whoever comes next must not find these edits, and the window may close again.
  useEffect(() => () => useLayoutEditor.getState().unload(), [])
  return isDeleting
}
