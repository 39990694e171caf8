/*
 * Checks the order, depth and hiding that `orderWidgets` gives to nested widgets and to broken
 * parent links.
 */
import { expect, test } from 'vitest'
import type { Widget } from '../../../../shared/schemas/layout'
import { orderWidgets } from './paintOrder'
import { createWidget } from './widgetRegistry'

const widget = (id: string, more: Partial<Pick<Widget, 'z' | 'parentId' | 'hidden'>>): Widget => ({
  ...createWidget('container', { x: 0, y: 0, w: 1, h: 1 }),
  id,
  ...more,
})

/**
 * Writes each widget as its identifier, depth and hiding: `C1 hidden`.
 */
const painted = (...widgets: Widget[]) =>
  orderWidgets(widgets).map((each) => `${each.widget.id}${each.depth}${each.effectivelyHidden ? ' hidden' : ''}`)

// O counts as outermost because its parent is missing, so its `z` of 1 puts it first.
test('what a container holds lies right above it, and is hidden with it', () => {
  expect(
    painted(
      widget('P', { z: 3 }),
      widget('G', { z: 7, hidden: true }),
      widget('C', { z: 0, parentId: 'G' }),
      widget('O', { z: 1, parentId: 'gone' }),
    ),
  ).toEqual(['O0', 'P0', 'G0 hidden', 'C1 hidden'])
})

// Neither a nor b is reached from outside, so the lower `z` starts: b, then a inside it.
test('widgets that hold themselves or each other are painted all the same', () => {
  expect(
    painted(
      widget('a', { z: 4, parentId: 'b' }),
      widget('b', { z: 2, parentId: 'a' }),
      widget('c', { z: 9, parentId: 'c' }),
    ),
  ).toEqual(['c0', 'b0', 'a1'])
})
