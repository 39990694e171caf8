import type { LayoutDocument } from '../../../../shared/schemas/layout'
import { lastingWork } from '../../state/keptWork'
import { useLayoutEditor } from '../../state/layoutStore'

/** The working copy of a page that is gone: it crashed or was reloaded, or the computer lost its power. */
export interface KeptEdits {
  layout: LayoutDocument
  savedAt: number
}

export const keptEdits = lastingWork<KeptEdits>('layout')

/** The pause after a write is so many times as long as the write: a large layout doesn't hold up the hand. */
const PAUSE = 20

/** Keeps what isn't saved yet where a crash of the page doesn't reach it. */
export function keepEdits(): () => void {
  let latest: KeptEdits | undefined
  let isPausing = false

  function write() {
    isPausing = false
    if (!latest) return
    const startedAt = performance.now()
    keptEdits.write(latest)
    latest = undefined
    isPausing = true
    setTimeout(write, PAUSE * (performance.now() - startedAt))
  }

  return useLayoutEditor.subscribe(({ doc, dirty, savedAt }, before) => {
    // A page that fails takes its working copy away with it: what was kept stays.
    if (!doc) return
    if (dirty && savedAt !== undefined && (doc !== before.doc || savedAt !== before.savedAt)) {
      latest = { layout: doc, savedAt }
      if (!isPausing) write()
    }
    if (!dirty && before.dirty) {
      latest = undefined
      keptEdits.forget()
    }
  })
}
