import { current, produce } from 'immer'
import { create } from 'zustand'
import type { LAYOUT_SCHEMA_VERSION, LayoutDocument, LayoutPage, Rect, Widget } from '../../../shared/schemas/layout'
import { createId } from '../../../shared/utils/createId'
import { sameContent } from '../../../shared/utils/sameContent'
import { boundsOf, clampGroupDelta, clampToPage, containerAfterMove, movingWidgets, withDescendants } from './placement'
import { useSessionStore } from './sessionStore'

export const HISTORY_LIMIT = 100

/** Changes the draft that it is handed in place. */
type Recipe<T> = (draft: T) => void

export type ReorderStep = 'front' | 'back' | 'forward' | 'backward'

/**
 * The layout designer's working copy. An edit that changes something is one undo step; one that changes
 * nothing, or has nothing to work on, leaves everything as it was.
 */
export interface LayoutEditorState {
  readonly doc: LayoutDocument | undefined
  /** The current page: widget operations work on it. */
  readonly pageId: string | undefined
  /** Widgets of the current page, in the order in which they were selected. */
  readonly selection: readonly string[]
  /** Oldest first. */
  readonly past: readonly LayoutDocument[]
  /** The next one first. */
  readonly future: readonly LayoutDocument[]
  /** There is something to save. The window asks before it closes. */
  readonly dirty: boolean
  /** When the stored layout that the copy comes from was changed last: another time means that somebody else saved it. */
  readonly savedAt: number | undefined
  /** Where the edits belong. Another window may switch to another profile, which can hold a copy of the layout. */
  readonly profileId: string | undefined
  /** The canvas moves widgets by whole cells. */
  readonly snap: boolean

  /** With the time of its last save, for a copy that has been edited since. */
  load(doc: LayoutDocument, savedAt?: number): void
  unload(): void
  /** An earlier copy that was saved leaves what was edited since to be saved. */
  markSaved(copy?: LayoutDocument): void
  undo(): void
  redo(): void

  setPage(pageId: string): void
  select(ids: readonly string[], additive?: boolean): void
  clearSelection(): void
  setSnap(on: boolean): void

  addWidget(widget: Widget): void
  updateWidget(id: string, recipe: Recipe<Widget>): void
  /** As one step. */
  updateWidgets(ids: readonly string[], recipe: Recipe<Widget>): void
  /**
   * In cells. Containers take their contents along; what is locked stays, and what it holds. What is put down on a container
   * belongs to it from then on.
   */
  moveSelection(dx: number, dy: number): void
  resizeWidget(id: string, rect: Rect): void
  duplicateSelection(offset?: number): void
  deleteSelection(): void
  reorderSelection(step: ReorderStep): void

  addPage(page: LayoutPage): void
  renamePage(pageId: string, name: string): void
  updatePage(pageId: string, recipe: Recipe<LayoutPage>): void
  movePage(pageId: string, delta: -1 | 1): void
  /** Never the last one. */
  deletePage(pageId: string): void

  updateDocument(recipe: Recipe<LayoutDocument>): void
  renameLayout(name: string): void
}

const EMPTY = {
  doc: undefined,
  pageId: undefined,
  selection: [],
  past: [],
  future: [],
  dirty: false,
  savedAt: undefined,
  profileId: undefined,
} satisfies Partial<LayoutEditorState>

export const useLayoutEditor = create<LayoutEditorState>()((set, get) => {
  const activeProfileId = () => useSessionStore.getState().profile?.id
  const edited = () => ({ dirty: true, profileId: get().dirty ? get().profileId : activeProfileId() })

  /** Gives whether anything changed. */
  function record(recipe: Recipe<LayoutDocument>): boolean {
    const { doc, past } = get()
    if (!doc) return false
    const next = produce(doc, (draft) => {
      recipe(draft)
    })
    if (sameContent(doc, next)) return false
    set({
      // Other windows compare this time to notice that a saved layout has changed.
      doc: { ...next, updatedAt: Date.now() },
      past: [...past, doc].slice(-HISTORY_LIMIT),
      future: [],
      ...edited(),
    })
    return true
  }

  const edit = (recipe: Recipe<LayoutPage>): boolean =>
    record((doc) => {
      const page = doc.pages.find(({ id }) => id === get().pageId)
      if (page) recipe(page)
    })

  /** The document after an undo or redo; its current page may be gone. */
  function goTo(doc: LayoutDocument, history: Pick<LayoutEditorState, 'past' | 'future'>): void {
    const stays = doc.pages.some(({ id }) => id === get().pageId)
    set({ doc, ...history, pageId: stays ? get().pageId : doc.pages[0]?.id, selection: [], ...edited() })
  }

  return {
    ...EMPTY,
    snap: true,

    load: (doc, savedAt = doc.updatedAt) =>
      set({
        ...EMPTY,
        doc,
        pageId: doc.pages[0]?.id,
        savedAt,
        dirty: savedAt !== doc.updatedAt,
        profileId: activeProfileId(),
      }),
    unload: () => set(EMPTY),
    markSaved: (copy = get().doc) => set({ dirty: copy !== get().doc, savedAt: copy?.updatedAt }),

    undo() {
      const { doc, past, future } = get()
      const previous = past.at(-1)
      if (doc && previous) goTo(previous, { past: past.slice(0, -1), future: [doc, ...future] })
    },
    redo() {
      const { doc, past, future } = get()
      const [next, ...later] = future
      if (doc && next) goTo(next, { past: [...past, doc], future: later })
    },

    setPage: (pageId) => set({ pageId, selection: [] }),
    select(ids, additive = false) {
      const { selection } = get()
      if (!additive) return set({ selection: ids })
      const kept = selection.filter((id) => !ids.includes(id))
      set({ selection: [...kept, ...ids.filter((id) => !selection.includes(id))] })
    },
    clearSelection: () => set({ selection: [] }),
    setSnap: (snap) => set({ snap }),

    addWidget(widget) {
      const added = edit((page) => {
        page.widgets.push({ ...widget, z: highestZ(page) + 1, rect: clampToPage(widget.rect, page) })
      })
      if (added) set({ selection: [widget.id] })
    },
    updateWidget: (id, recipe) => get().updateWidgets([id], recipe),
    updateWidgets(ids, recipe) {
      edit((page) => {
        for (const widget of page.widgets) if (ids.includes(widget.id)) recipe(widget)
      })
    },
    moveSelection(dx, dy) {
      edit((page) => {
        const moving = movingWidgets(page.widgets, get().selection)
        const bounds = boundsOf(moving.map(({ rect }) => rect))
        if (!bounds) return
        const delta = clampGroupDelta(bounds, dx, dy, page)
        if (delta.dx === 0 && delta.dy === 0) return
        for (const { rect } of moving) {
          rect.x += delta.dx
          rect.y += delta.dy
        }
        const moved = new Set<string | undefined>(moving.map(({ id }) => id))
        for (const widget of moving) {
          // Contents stay in the container that has taken them along.
          if (widget.type === 'container' || moved.has(widget.parentId)) continue
          const parentId = containerAfterMove(page.widgets, widget, delta)
          if (parentId === undefined) delete widget.parentId
          else widget.parentId = parentId
        }
      })
    },
    resizeWidget(id, rect) {
      edit((page) => {
        const widget = page.widgets.find((each) => each.id === id)
        if (widget && !widget.locked) widget.rect = clampToPage(rect, page)
      })
    },
    duplicateSelection(offset = 1) {
      const { selection } = get()
      const copyIds = new Map<string, string>()
      edit((page) => {
        for (const id of withDescendants(page.widgets, selection)) copyIds.set(id, newId())
        let z = highestZ(page)
        const copies = page.widgets.flatMap((widget) => {
          const id = copyIds.get(widget.id)
          if (!id) return []
          const { x, y, w, h } = widget.rect
          const rect = clampToPage({ x: x + offset, y: y + offset, w, h }, page)
          const copy: Widget = { ...current(widget), id, z: ++z, rect }
          // A copy lies in the copied container, or beside its original.
          if (widget.parentId !== undefined) copy.parentId = copyIds.get(widget.parentId) ?? widget.parentId
          return [copy]
        })
        page.widgets.push(...copies)
      })
      if (copyIds.size > 0) set({ selection: selection.flatMap((id) => copyIds.get(id) ?? []) })
    },
    deleteSelection() {
      edit((page) => {
        const gone = withDescendants(page.widgets, get().selection)
        page.widgets = page.widgets.filter(({ id }) => !gone.has(id))
      })
      set({ selection: [] })
    },
    reorderSelection(step) {
      edit((page) => {
        const stack = [...page.widgets].sort((a, b) => a.z - b.z)
        const selected = new Set(get().selection)
        REORDER[step](stack, (widget) => selected.has(widget.id)).forEach((widget, place) => {
          widget.z = place + 1
        })
      })
    },

    addPage(page) {
      if (record((doc) => void doc.pages.push(page))) get().setPage(page.id)
    },
    renamePage: (pageId, name) =>
      get().updatePage(pageId, (page) => {
        page.name = name
      }),
    updatePage(pageId, recipe) {
      record((doc) => {
        const page = doc.pages.find(({ id }) => id === pageId)
        if (page) recipe(page)
      })
    },
    movePage: (pageId, delta) =>
      get().updateDocument(({ pages }) => {
        const from = pages.findIndex(({ id }) => id === pageId)
        const to = from + delta
        if (from < 0 || to < 0 || to >= pages.length) return
        pages.splice(to, 0, ...pages.splice(from, 1))
      }),
    deletePage(pageId) {
      const { doc } = get()
      if (!doc || doc.pages.length <= 1) return
      const pages = doc.pages.filter(({ id }) => id !== pageId)
      const deleted = record((draft) => {
        draft.pages = pages
      })
      if (deleted) set({ selection: [], pageId: get().pageId === pageId ? pages[0]?.id : get().pageId })
    },

    updateDocument: (recipe) => void record(recipe),
    renameLayout: (name) =>
      get().updateDocument((doc) => {
        doc.name = name
      }),
  }
})

export const currentPage = ({ doc, pageId }: Pick<LayoutEditorState, 'doc' | 'pageId'>): LayoutPage | undefined =>
  doc?.pages.find(({ id }) => id === pageId)

export const newId = (prefix = 'w'): string => `${prefix}-${createId().slice(0, 8)}`

export function newLayoutDocument(id: string, name: string, pageId: string, now = Date.now()): LayoutDocument {
  // Not imported from the schemas: every window would load their library as it starts.
  const schemaVersion: typeof LAYOUT_SCHEMA_VERSION = 1
  const page = { id: pageId, name: 'Page 1', columns: 48, rows: 27, widgets: [] }
  return { schemaVersion, id, name, createdAt: now, updatedAt: now, pages: [page] }
}

type IsSelected = (widget: Widget) => boolean

/** The new stacking order, bottom first. */
const REORDER: Record<ReorderStep, (stack: Widget[], isSelected: IsSelected) => Widget[]> = {
  front: (stack, isSelected) => [...stack.filter((each) => !isSelected(each)), ...stack.filter(isSelected)],
  back: (stack, isSelected) => [...stack.filter(isSelected), ...stack.filter((each) => !isSelected(each))],
  forward: (stack, isSelected) => oneUp(stack.reverse(), isSelected).reverse(),
  backward: (stack, isSelected) => oneUp(stack, isSelected),
}

/** Each selected widget goes one place towards the front of the list, and never past another selected one. */
function oneUp(list: Widget[], isSelected: IsSelected): Widget[] {
  for (let place = 1; place < list.length; place++) {
    const [ahead, widget] = [list[place - 1], list[place]]
    if (ahead && widget && isSelected(widget) && !isSelected(ahead)) list.splice(place - 1, 2, widget, ahead)
  }
  return list
}

const highestZ = ({ widgets }: LayoutPage) => Math.max(0, ...widgets.map(({ z }) => z))
