/*
 * Listens for keydown on the window and turns keys into actions on the layout editor's store.
 * Saving comes first and works even from a text field, where the other keys are left alone. Those
 * are looked up by withMod or withoutMod, which return an action or undefined. Only when there is
 * an action is the browser's default suppressed, and the action then gets the store's current
 * state.
 */
import { useEffect, useEffectEvent } from 'react'
import { currentPage, type LayoutEditorState, useLayoutEditor } from '../../state/layoutStore'

const ARROWS: Readonly<Record<string, [dx: number, dy: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
}
/**
 * Cells per arrow press with Shift. Resizing with Alt goes by one cell, with or without Shift.
 */
const FAR = 4

/** The designer's keys, wherever the focus is outside its fields and dialogs. */
export function useDesignerShortcuts(onSave: () => void, enabled = true): void {
  // An effect event sees the onSave of the latest render, so the listener needn't be registered
  // again when that changes.
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const { target, key } = event
    // A menu or dialog that is open has the keys.
    if (event.defaultPrevented || (target instanceof Element && target.closest('[role=dialog], [role=presentation]')))
      return
    const isMod = event.metaKey || event.ctrlKey
    if (isMod && key.toLowerCase() === 's') {
      event.preventDefault()
      // Leaving the field takes what is typed there, so that it is saved too.
      if (isEditable(target)) (target as HTMLElement).blur()
      onSave()
      return
    }
    if (isEditable(target)) return
    const act = isMod ? withMod(event) : withoutMod(event)
    if (!act) return
    event.preventDefault()
    act(useLayoutEditor.getState())
  })
  useEffect(() => {
    if (!enabled) return undefined
    const listen = (event: KeyboardEvent) => onKeyDown(event)
    window.addEventListener('keydown', listen)
    return () => window.removeEventListener('keydown', listen)
  }, [enabled])
}

type Act = (editor: LayoutEditorState) => void

/** What the keys of the brackets say with Shift on many keyboards. */
const SHIFTED_BRACKETS: Readonly<Record<string, string>> = { '{': '[', '}': ']' }

function withMod({ key, shiftKey }: KeyboardEvent): Act | undefined {
  // Lower case matters for redo: with Shift the key arrives as "Z" and must still reach the case
  // for z.
  switch (SHIFTED_BRACKETS[key] ?? key.toLowerCase()) {
    case 'z':
      return (editor) => (shiftKey ? editor.redo() : editor.undo())
    case 'y':
      return (editor) => editor.redo()
    case 'd':
      return (editor) => editor.duplicateSelection()
    case 'a':
      return (editor) => editor.select(currentPage(editor)?.widgets.map(({ id }) => id) ?? [])
    case ']':
      return (editor) => editor.reorderSelection(shiftKey ? 'front' : 'forward')
    case '[':
      return (editor) => editor.reorderSelection(shiftKey ? 'back' : 'backward')
  }
  return undefined
}

function withoutMod({ key, shiftKey, altKey }: KeyboardEvent): Act | undefined {
  // With nothing selected no key is claimed, so the arrows still scroll.
  if (useLayoutEditor.getState().selection.length === 0) return undefined
  if (key === 'Delete' || key === 'Backspace') return (editor) => editor.deleteSelection()
  if (key === 'Escape') return (editor) => editor.clearSelection()
  const arrow = ARROWS[key]
  if (!arrow) return undefined
  const [dx, dy] = arrow
  if (altKey) return (editor) => resizeOnly(editor, dx, dy)
  const cells = shiftKey ? FAR : 1
  return (editor) => editor.moveSelection(dx * cells, dy * cells)
}

function resizeOnly(editor: LayoutEditorState, dw: number, dh: number): void {
  // Resizing is for a single widget. With several selected nothing changes, although the key is
  // used up.
  const [id, ...others] = editor.selection
  const widget = currentPage(editor)?.widgets.find((each) => each.id === id)
  if (!widget || others.length > 0) return
  const { x, y, w, h } = widget.rect
  // The top left corner stays, and a widget one cell wide remains so when narrowed.
  editor.resizeWidget(widget.id, { x, y, w: Math.max(1, w + dw), h: Math.max(1, h + dh) })
}

const NOT_TEXT = ['checkbox', 'radio', 'button', 'color', 'range', 'file']

/** Whether keys edit a text there. */
function isEditable(target: EventTarget | null): boolean {
  // Keys edit no text in these, so the shortcuts keep working while one has the focus.
  if (target instanceof HTMLInputElement) return !NOT_TEXT.includes(target.type)
  if (target instanceof HTMLTextAreaElement || target instanceof HTMLSelectElement) return true
  return target instanceof HTMLElement && target.isContentEditable
}
