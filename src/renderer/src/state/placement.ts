import type { LayoutPage, Rect, Widget } from '../../../shared/schemas/layout'
import { clamp } from '../../../shared/utils/faderLaw'

// Where widgets lie on a layout's page, in grid cells from its top-left corner. While something is dragged
// its rect may have fractions; stored rects are whole cells.

/** The grid of a page. */
export type Grid = Pick<LayoutPage, 'columns' | 'rows'>

/** The smallest box around a group; the maxima are its right and bottom edges. */
export interface Bounds {
  minX: number
  minY: number
  maxX: number
  maxY: number
}

/** Clockwise from the top-left corner. */
export const RESIZE_HANDLES = ['nw', 'n', 'ne', 'e', 'se', 's', 'sw', 'w'] as const

/** The edges that it drags: a corner drags two. */
export type ResizeHandle = (typeof RESIZE_HANDLES)[number]

/** Rects that only touch don't intersect. */
export const intersects = (a: Rect, b: Rect): boolean =>
  a.x < b.x + b.w && b.x < a.x + a.w && a.y < b.y + b.h && b.y < a.y + a.h

const containsRect = (outer: Rect, inner: Rect): boolean =>
  inner.x >= outer.x &&
  inner.y >= outer.y &&
  inner.x + inner.w <= outer.x + outer.w &&
  inner.y + inner.h <= outer.y + outer.h

/** Whole cells inside the page: what sticks out is pushed back and keeps its size if the page has room. */
export function clampToPage(rect: Rect, { columns, rows }: Grid): Rect {
  const w = clamp(Math.round(rect.w), 1, columns)
  const h = clamp(Math.round(rect.h), 1, rows)
  return { x: clamp(Math.round(rect.x), 0, columns - w), y: clamp(Math.round(rect.y), 0, rows - h), w, h }
}

/** A container with a title, and the cells that the title covers. */
export interface TitledGroup {
  rect: Rect
  title: Rect
}

/**
 * The first free place, row by row; the top-left corner when the page is full. Containers don't block: what would cover a
 * title lies below it, if the group has room there.
 */
export function findFreeSpot(
  page: Grid & Pick<LayoutPage, 'widgets'>,
  width: number,
  height: number,
  groups: readonly TitledGroup[] = [],
): Rect {
  const w = Math.min(width, page.columns)
  const h = Math.min(height, page.rows)
  const obstacles = page.widgets.filter(({ type }) => type !== 'container').map(({ rect }) => rect)
  for (let y = 0; y + h <= page.rows; y++) {
    for (let x = 0; x + w <= page.columns; x++) {
      const spot = { x, y, w, h }
      const group = groups.find(({ title }) => intersects(spot, title))
      if (group) spot.y = group.title.y + group.title.h
      if (group && !containsRect(group.rect, spot)) continue
      if (!obstacles.some((obstacle) => intersects(spot, obstacle))) return spot
    }
  }
  return { x: 0, y: 0, w, h }
}

/** The top-most container that encloses the rect. */
export function containerAt(widgets: readonly Widget[], rect: Rect, exclude?: ReadonlySet<string>): Widget | undefined {
  let top: Widget | undefined
  for (const widget of widgets) {
    if (widget.type !== 'container' || exclude?.has(widget.id) || !containsRect(widget.rect, rect)) continue
    if (!top || widget.z > top.z) top = widget
  }
  return top
}

/**
 * The container of a widget that has been moved: the one on which it was put down. One that lies beside its container
 * stays with it, as somebody may have chosen that; one that has just left it is free.
 */
export function containerAfterMove(
  widgets: readonly Widget[],
  { parentId, rect }: Widget,
  { dx, dy }: { dx: number; dy: number },
): string | undefined {
  const under = containerAt(widgets, rect)
  if (under) return under.id
  const parent = widgets.find(({ id }) => id === parentId)
  const from = { ...rect, x: rect.x - dx, y: rect.y - dy }
  return parent && intersects(parent.rect, from) && !intersects(parent.rect, rect) ? undefined : parentId
}

/** The rect while one of its handles is dragged: at least one cell, inside the page, the other edges fixed. */
export function resizeRect(rect: Rect, handle: ResizeHandle, dx: number, dy: number, { columns, rows }: Grid): Rect {
  let { x: left, y: top } = rect
  let right = rect.x + rect.w
  let bottom = rect.y + rect.h
  if (handle.includes('w')) left = clamp(left + dx, 0, right - 1)
  if (handle.includes('e')) right = clamp(right + dx, left + 1, columns)
  if (handle.includes('n')) top = clamp(top + dy, 0, bottom - 1)
  if (handle.includes('s')) bottom = clamp(bottom + dy, top + 1, rows)
  return { x: left, y: top, w: right - left, h: bottom - top }
}

/** Rounds the edges, not the sizes: an edge that already lay on a cell stays there. */
export function roundRect(rect: Rect): Rect {
  const x = Math.round(rect.x)
  const y = Math.round(rect.y)
  return {
    x,
    y,
    w: Math.max(1, Math.round(rect.x + rect.w) - x),
    h: Math.max(1, Math.round(rect.y + rect.h) - y),
  }
}

export function boundsOf(rects: readonly Rect[]): Bounds | undefined {
  if (rects.length === 0) return undefined
  return {
    minX: Math.min(...rects.map(({ x }) => x)),
    minY: Math.min(...rects.map(({ y }) => y)),
    maxX: Math.max(...rects.map(({ x, w }) => x + w)),
    maxY: Math.max(...rects.map(({ y, h }) => y + h)),
  }
}

/** One move for a whole group, so that it keeps its shape at the page's edge. */
export const clampGroupDelta = (
  bounds: Bounds,
  dx: number,
  dy: number,
  { columns, rows }: Grid,
): { dx: number; dy: number } => ({
  dx: clamp(dx, -bounds.minX, columns - bounds.maxX),
  dy: clamp(dy, -bounds.minY, rows - bounds.maxY),
})

/** The widgets with these ids and all that they contain. */
export function withDescendants(widgets: readonly Widget[], ids: Iterable<string>): Set<string> {
  const found = new Set(ids)
  let size = 0
  while (found.size > size) {
    size = found.size
    for (const { id, parentId } of widgets) if (parentId !== undefined && found.has(parentId)) found.add(id)
  }
  return found
}

/**
 * What a move of the selection takes along: containers with their contents. What is locked stays, and a locked container
 * keeps what it holds, even if that is selected too.
 */
export function movingWidgets<Each extends Widget>(widgets: readonly Each[], selection: readonly string[]): Each[] {
  const taken = withDescendants(widgets, selection)
  const locked = widgets.filter((widget) => widget.locked && taken.has(widget.id)).map(({ id }) => id)
  const pinned = withDescendants(widgets, locked)
  return widgets.filter(({ id }) => taken.has(id) && !pinned.has(id))
}
