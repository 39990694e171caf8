import type { LayoutPage, Rect, Widget } from '../../../../shared/schemas/layout'
import {
  type Bounds,
  boundsOf,
  clampGroupDelta,
  type Grid,
  intersects,
  movingWidgets,
  type ResizeHandle,
  resizeRect,
  roundRect,
} from '../../state/placement'

// What a pointer does on the designer's canvas between its press and its release. The layout changes at the release.

/** In pixels from the page's top-left corner. */
export interface Point {
  x: number
  y: number
}

interface Move {
  kind: 'move'
  start: Point
  pressedId: string
  movingIds: ReadonlySet<string>
  /** Of all that moves; nothing when everything is locked. */
  bounds: Bounds | undefined
  /** A click selects the pressed widget alone. */
  collapse: boolean
  /** It went far enough to be no click. */
  started: boolean
  /** In cells. */
  dx: number
  dy: number
}

interface Resize {
  kind: 'resize'
  start: Point
  id: string
  handle: ResizeHandle
  from: Rect
  rect: Rect
}

interface Marquee {
  kind: 'marquee'
  start: Point
  additive: boolean
  /** In pixels. */
  box: Rect
}

export type Gesture = Move | Resize | Marquee

const DRAG_THRESHOLD_PX = 4

export function beginMove(
  start: Point,
  pressedId: string,
  widgets: readonly Widget[],
  selection: readonly string[],
): Move {
  const moving = movingWidgets(widgets, selection)
  return {
    kind: 'move',
    start,
    pressedId,
    movingIds: new Set(moving.map(({ id }) => id)),
    bounds: boundsOf(moving.map(({ rect }) => rect)),
    collapse: selection.length > 1,
    started: false,
    dx: 0,
    dy: 0,
  }
}

export const beginResize = (start: Point, { id, rect }: Widget, handle: ResizeHandle): Resize => ({
  kind: 'resize',
  start,
  id,
  handle,
  from: rect,
  rect,
})

export const beginMarquee = (start: Point, additive: boolean): Marquee => ({
  kind: 'marquee',
  start,
  additive,
  box: { ...start, w: 0, h: 0 },
})

interface CanvasView {
  grid: Grid
  cell: number
  /** Whole cells, already while the pointer moves. */
  snap: boolean
}

/** The gesture once its pointer is at this point. */
export function track(gesture: Gesture, at: Point, { grid, cell, snap }: CanvasView): Gesture {
  const { start } = gesture
  const dxPx = at.x - start.x
  const dyPx = at.y - start.y
  const cells = (px: number) => (snap ? Math.round(px / cell) : px / cell)
  switch (gesture.kind) {
    case 'move': {
      const started = gesture.started || Math.hypot(dxPx, dyPx) >= DRAG_THRESHOLD_PX
      if (!started || !gesture.bounds) return { ...gesture, started }
      return { ...gesture, started, ...clampGroupDelta(gesture.bounds, cells(dxPx), cells(dyPx), grid) }
    }
    case 'resize':
      return { ...gesture, rect: resizeRect(gesture.from, gesture.handle, cells(dxPx), cells(dyPx), grid) }
    case 'marquee': {
      const [x, y] = [Math.min(start.x, at.x), Math.min(start.y, at.y)]
      return { ...gesture, box: { x, y, w: Math.abs(dxPx), h: Math.abs(dyPx) } }
    }
  }
}

/** What the release asks of the layout's editor. */
export type Outcome =
  | { do: 'nothing' }
  | { do: 'move'; dx: number; dy: number }
  | { do: 'resize'; id: string; rect: Rect }
  | { do: 'select'; ids: readonly string[] }

const NOTHING: Outcome = { do: 'nothing' }

export function outcomeOf(
  gesture: Gesture,
  { widgets }: Pick<LayoutPage, 'widgets'>,
  selection: readonly string[],
  cell: number,
): Outcome {
  switch (gesture.kind) {
    case 'move': {
      if (!gesture.started) return gesture.collapse ? { do: 'select', ids: [gesture.pressedId] } : NOTHING
      // Adding zero turns a minus zero into it.
      const [dx, dy] = [Math.round(gesture.dx) + 0, Math.round(gesture.dy) + 0]
      return dx === 0 && dy === 0 ? NOTHING : { do: 'move', dx, dy }
    }
    case 'resize': {
      const { from, id } = gesture
      const rect = roundRect(gesture.rect)
      const isSame = rect.x === from.x && rect.y === from.y && rect.w === from.w && rect.h === from.h
      return isSame ? NOTHING : { do: 'resize', id, rect }
    }
    case 'marquee': {
      const { box, additive } = gesture
      if (box.w < DRAG_THRESHOLD_PX && box.h < DRAG_THRESHOLD_PX) return additive ? NOTHING : { do: 'select', ids: [] }
      const area = { x: box.x / cell, y: box.y / cell, w: box.w / cell, h: box.h / cell }
      const hit = widgets.filter(({ rect }) => intersects(rect, area)).map(({ id }) => id)
      return { do: 'select', ids: additive ? [...new Set([...selection, ...hit])] : hit }
    }
  }
}
