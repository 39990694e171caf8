/*
 * Drives the layout editor's store through its actions and checks the widgets, selection and
 * history that come out. The store is shared, so a layout with a single empty page is loaded
 * before each test. The helpers fetch the state anew on every call, since a state held from before
 * an action would still show the old document.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Rect, Widget } from '../../../shared/schemas/layout'
import { HISTORY_LIMIT, newLayoutDocument, type ReorderStep, useLayoutEditor } from './layoutStore'

const editor = () => useLayoutEditor.getState()
const widgets = () => editor().doc?.pages.find(({ id }) => id === editor().pageId)?.widgets ?? []
const places = () => Object.fromEntries(widgets().map(({ id, rect }) => [id, [rect.x, rect.y]]))

beforeEach(() => editor().load(newLayoutDocument('layout-1', 'Monitors', 'page-1', 0)))

/**
 * The z of 0 is a placeholder that the store replaces. Adding also selects the widget, which some
 * tests rely on to move it straight away.
 */
function add(
  id: string,
  at: Partial<Rect> = {},
  more: Partial<Pick<Widget, 'parentId' | 'locked'>> & { type?: 'spacer' } = {},
) {
  const rect = { x: 0, y: 0, w: 2, h: 2, ...at }
  editor().addWidget({ id, type: 'container', rect, z: 0, locked: false, hidden: false, style: {}, ...more })
}

test('widgets stack up as they are added, and the last one is selected', () => {
  add('a')
  add('b')
  expect(widgets().map(({ z }) => z)).toEqual([1, 2])
  expect(editor()).toMatchObject({ selection: ['b'], dirty: true })
})

// The widget nearest the edge limits the whole selection: a can go only 1 to the left, so b goes
// from 9 to 8 and not to 5. After that, a further move, an equal rect, deleting the only page and
// moving it must leave both the history and the saved mark alone.
test('a group keeps its shape at the edge; a move that goes nowhere is no step', () => {
  add('a', { x: 1 })
  add('b', { x: 9 })
  editor().select(['a', 'b'])
  editor().moveSelection(-4, 0)
  expect(places()).toEqual({ a: [0, 0], b: [8, 0] })

  editor().markSaved()
  const steps = editor().past.length
  editor().moveSelection(-1, 0)
  editor().updateWidget('a', (widget) => {
    widget.rect = { ...widget.rect }
  })
  editor().deletePage('page-1')
  editor().movePage('page-1', -1)
  expect([editor().past.length, editor().dirty]).toEqual([steps, false])
})

test('a container takes its contents along, but not what is locked', () => {
  add('box', { x: 5 })
  add('inside', { x: 5 }, { parentId: 'box' })
  add('screwed on', { x: 5 }, { parentId: 'box', locked: true })
  editor().select(['box'])
  editor().moveSelection(2, 1)
  expect(places()).toEqual({ box: [7, 1], inside: [7, 1], 'screwed on': [5, 0] })

  editor().updateWidget('box', (box) => {
    box.locked = true
  })
  // A locked container holds its contents even when they are selected with it. Selected alone,
  // they do move, as the last step shows.
  for (const selection of [['box'], ['box', 'inside']]) {
    editor().select(selection)
    editor().moveSelection(2, 1)
    expect(places()).toMatchObject({ box: [7, 1], inside: [7, 1] })
  }
  editor().select(['inside'])
  editor().moveSelection(2, 1)
  expect(places()).toMatchObject({ inside: [9, 2] })
})

// The key lands at 11, 1, within the box that spans 10 to 18, and from then on travels with it.
// Moved by -9 from 16 it lies at 7, clear of the box that now starts at 15.
test('what is put down on a container belongs to it, until it is taken off', () => {
  add('box', { x: 10, w: 8, h: 8 })
  add('key', {}, { type: 'spacer' })
  const parent = () => widgets().find(({ id }) => id === 'key')?.parentId
  editor().moveSelection(11, 1)
  expect(parent()).toBe('box')
  editor().select(['box'])
  editor().moveSelection(5, 0)
  expect(places()).toEqual({ box: [15, 0], key: [16, 1] })
  editor().select(['key'])
  editor().moveSelection(-9, 0)
  expect(parent()).toBeUndefined()
})

test('another window can tell a layout whose pages changed from the one before', () => {
  vi.useFakeTimers({ now: 5 })
  editor().renamePage('page-1', 'Band')
  vi.useRealTimers()
  expect(editor().doc?.updatedAt).toBe(5)
})

// The copy lies one row lower but keeps its x, as its width of 2 already takes it to 48. Only the
// copied box is selected, yet deleting it takes its contents along and leaves the two originals.
test('copies lie above everything, and contents go into the copied container', () => {
  add('box', { x: 46 })
  add('inside', {}, { parentId: 'box' })
  editor().select(['box'])
  editor().duplicateSelection()
  const [, , box, inside] = widgets()
  expect(box).toMatchObject({ z: 3, rect: { x: 46, y: 1 } })
  expect(inside).toMatchObject({ z: 4, parentId: box?.id })
  expect(editor().selection).toEqual([box?.id])

  editor().deleteSelection()
  expect(widgets().map(({ id }) => id)).toEqual(['box', 'inside'])
})

// The selected l and m keep their order and move as one block: forward passes just n, front passes
// n and o. Only k lies beneath them, so backward and back end alike. The z values are numbered
// from 1 again without gaps.
test.each<[ReorderStep, string]>([
  ['forward', 'knlmo'],
  ['front', 'knolm'],
  ['backward', 'lmkno'],
  ['back', 'lmkno'],
])('reordering a selection %s', (step, expected) => {
  for (const id of 'klmno') add(id)
  editor().select(['l', 'm'])
  editor().reorderSelection(step)
  const stack = [...widgets()].sort((a, b) => a.z - b.z)
  expect(stack.map(({ id }) => id).join('')).toBe(expected)
  expect(stack.map(({ z }) => z)).toEqual([1, 2, 3, 4, 5])
})

// The edit after the last undo must land on the page that is left, and it empties the future, so
// the undone page can't be redone.
test('undoing a new page returns to one that exists, where editing goes on', () => {
  editor().addPage({ id: 'page-2', name: 'Two', columns: 48, rows: 27, widgets: [] })
  expect(editor().pageId).toBe('page-2')
  editor().undo()
  expect(editor().pageId).toBe('page-1')
  editor().redo()
  expect(editor().doc?.pages).toHaveLength(2)
  editor().undo()
  add('a')
  expect(widgets()).toHaveLength(1)
  expect(editor().future).toHaveLength(0)
})

// The loop renames once more than the limit. Each step keeps the document from before it, so the
// first one, still named Monitors, is dropped and Name 0 becomes the oldest.
test('the history keeps the newest steps', () => {
  for (let step = 0; step <= HISTORY_LIMIT; step++) editor().renameLayout(`Name ${step}`)
  expect(editor().past).toHaveLength(HISTORY_LIMIT)
  expect(editor().past[0]?.name).toBe('Name 0')
})
