import type { LayoutDocument } from '../../../../shared/schemas/layout'
import { useLayoutEditor } from '../../state/layoutStore'
import { useSessionStore } from '../../state/sessionStore'
import { tabStorage } from '../../utils/textStorage'

/** The working copy of a page that is gone: it crashed, or was reloaded. */
export interface KeptEdits {
  layout: LayoutDocument
  savedAt: number
  /** Who edited it: it is offered to nobody else. */
  owner: string
}

const KEPT_AS = 'corvane.designer-edits'
/** The pause after a write is so many times as long as the write: a large layout doesn't hold up the hand. */
const PAUSE = 20

export const ownerOfEdits = (): string => {
  const { profile, user } = useSessionStore.getState()
  return `${profile?.id} ${user?.id}`
}

export function readKeptEdits(): KeptEdits | undefined {
  const text = tabStorage.read(KEPT_AS)
  return text === undefined ? undefined : (JSON.parse(text) as KeptEdits)
}

export const dropKeptEdits = (): void => tabStorage.remove(KEPT_AS)

/** Keeps what isn't saved yet where a crash of the page doesn't reach it. */
export function keepEdits(): () => void {
  let latest: KeptEdits | undefined
  let isPausing = false

  function write() {
    isPausing = false
    if (!latest) return
    const startedAt = performance.now()
    tabStorage.write(KEPT_AS, JSON.stringify(latest))
    latest = undefined
    isPausing = true
    setTimeout(write, PAUSE * (performance.now() - startedAt))
  }

  return useLayoutEditor.subscribe(({ doc, dirty, savedAt }, before) => {
    // A page that fails takes its working copy away with it: what was kept stays.
    if (!doc) return
    if (dirty && savedAt !== undefined && (doc !== before.doc || savedAt !== before.savedAt)) {
      latest = { layout: doc, savedAt, owner: ownerOfEdits() }
      if (!isPausing) write()
    }
    if (!dirty && before.dirty) {
      latest = undefined
      dropKeptEdits()
    }
  })
}
