/*
 * Checks the page geometry on plain numbers: overlap, resizing, snapping to cells, the search for
 * a free place and the choice of a container. Each expected rect is a result in grid cells on one
 * page of 48 by 27.
 */
import { expect, test } from 'vitest'
import type { Rect, Widget } from '../../../shared/schemas/layout'
import {
  clampGroupDelta,
  clampToPage,
  containerAt,
  findFreeSpot,
  intersects,
  type ResizeHandle,
  resizeRect,
  roundRect,
} from './placement'

const PAGE = { columns: 48, rows: 27 }
const rect = (x: number, y: number, w: number, h: number): Rect => ({ x, y, w, h })

/**
 * The id is made of type and z, so two containers in one test need different z; the exclusion of
 * container-5 below relies on it.
 */
const widget = (type: 'container' | 'spacer', at: Rect, z = 0): Widget => ({
  id: `${type}-${z}`,
  type,
  rect: at,
  z,
  locked: false,
  hidden: false,
  style: {},
})

test('rects that share an edge do not overlap', () => {
  expect(intersects(rect(0, 0, 4, 2), rect(4, 0, 3, 2))).toBe(false)
  expect(intersects(rect(0, 0, 4, 2), rect(3, 1, 3, 2))).toBe(true)
})

// All start from x 5 to 11 and y 3 to 7. Pulling w by 10 stops at 10, one cell before the right
// edge; pulling e by 100 stops at column 48, which leaves a width of 43.
test.each<[ResizeHandle, number, number, Rect]>([
  ['se', 3, 2, rect(5, 3, 9, 6)],
  ['nw', -2, -1, rect(3, 2, 8, 5)],
  ['w', 10, 0, rect(10, 3, 1, 4)],
  ['n', 0, -10, rect(5, 0, 6, 7)],
  ['e', 100, 0, rect(5, 3, 43, 4)],
])('dragging the %s handle by %d, %d', (handle, dx, dy, expected) => {
  expect(resizeRect(rect(5, 3, 6, 4), handle, dx, dy, PAGE)).toEqual(expected)
})

test('what is placed lies on whole cells inside the page', () => {
  // The bottom edge, 0.4 + 2.2 = 2.6, rounds to 3, so the height becomes 3 although 2.2 alone
  // would round to 2.
  expect(roundRect(rect(2.6, 0.4, 3.3, 2.2))).toEqual(rect(3, 0, 3, 3))
  expect(clampToPage(rect(46.4, -2, 5, 3), PAGE)).toEqual(rect(43, 0, 5, 3))
  expect(clampToPage(rect(0, 0, 60, 3), PAGE)).toEqual(rect(0, 0, 48, 3))
  expect(clampGroupDelta({ minX: 3, minY: 1, maxX: 30, maxY: 20 }, -7, 12, PAGE)).toEqual({ dx: -3, dy: 7 })
  // Wider than the page, which was made smaller: it stays at the left edge.
  expect(clampGroupDelta({ minX: 3, minY: 1, maxX: 60, maxY: 20 }, 5, 1, PAGE)).toEqual({ dx: -3, dy: 1 })
})

test('a new widget goes to the first free place, which may lie in a container', () => {
  const widgets = [widget('spacer', rect(0, 0, 5, 3)), widget('container', rect(5, 0, 12, 12))]
  expect(findFreeSpot({ ...PAGE, widgets }, 4, 2)).toEqual(rect(5, 0, 4, 2))
  const titled = [{ rect: rect(5, 0, 12, 12), title: rect(5, 0, 12, 1) }]
  expect(findFreeSpot({ ...PAGE, widgets }, 4, 2, titled)).toEqual(rect(5, 1, 4, 2))
  // Below the title 12 rows would end at 13, past the container's bottom at 12, so the search goes
  // on to its right.
  expect(findFreeSpot({ ...PAGE, widgets }, 3, 12, titled)).toEqual(rect(17, 0, 3, 12))
  expect(findFreeSpot({ ...PAGE, widgets: [widget('spacer', rect(0, 0, 48, 27))] }, 4, 2)).toEqual(rect(0, 0, 4, 2))
})

test('a widget belongs to the top-most container that encloses it', () => {
  const containers = [widget('container', rect(6, 4, 14, 10), 2), widget('container', rect(9, 6, 6, 5), 5)]
  expect(containerAt(containers, rect(10, 7, 3, 2))?.z).toBe(5)
  expect(containerAt(containers, rect(10, 7, 3, 2), new Set(['container-5']))?.z).toBe(2)
  // Its right edge is at 21, one cell outside the larger container, and partial overlap doesn't
  // count.
  expect(containerAt(containers, rect(17, 5, 4, 2))).toBeUndefined()
})
