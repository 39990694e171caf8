/*
 * Turns pointer input on the design page into changes of the layout. A press becomes a move, a
 * resize or a marquee, which is kept as local state while the pointer is down and drawn over the
 * unchanged page; on release its outcome goes to the layout store. Widgets dragged in from the
 * palette take another path: a ghost shows their place, and the drop is reported to the parent.
 * Pointer positions are pixels from the sheet's corner, layout rectangles are grid cells, and
 * `cell` converts between them.
 */
import { styled } from '@mui/material/styles'
import { useForkRef } from '@mui/material/utils'
import { type PointerEvent, useCallback, useMemo, useRef, useState } from 'react'
import type { LayoutPage, Rect, WidgetType } from '../../../../shared/schemas/layout'
import { useHeldPointer } from '../../components/gestures/useHeldPointer'
import { orderWidgets } from '../../components/layout/paintOrder'
import { useFitGrid } from '../../components/layout/useFitGrid'
import { widgetDefinition } from '../../components/layout/widgetRegistry'
import { currentPage, useLayoutEditor } from '../../state/layoutStore'
import { clampToPage, type Grid, RESIZE_HANDLES, type ResizeHandle } from '../../state/placement'
import { CanvasGrid } from './CanvasGrid'
import {
  beginMarquee,
  beginMove,
  beginResize,
  type Gesture,
  type Outcome,
  outcomeOf,
  type Point,
  track,
} from './canvasGesture'
import { DesignWidget } from './DesignWidget'
import { type DragPoint, useDropTarget } from './dragAndDrop'
import { PALETTE_ITEM, type PaletteDragItem } from './paletteItem'
import { ResizeHandles } from './ResizeHandles'

interface DesignCanvasProps {
  page: LayoutPage
  selection: readonly string[]
  snap: boolean
  showGrid: boolean
  onDropWidget: (type: WidgetType, rect: Rect) => void
}

const PADDING_PX = 24

/** The page that is being designed. A drag shows here alone until it is released: then the layout changes once. */
export function DesignCanvas({ page, selection, snap, showGrid, onDropWidget }: DesignCanvasProps) {
  // `cell` is the side of one grid cell in pixels. Until `hasSize` is true no widgets are drawn.
  const [area, cell, hasSize] = useFitGrid(page, PADDING_PX)
  const sheet = useRef<HTMLDivElement>(null)
  const list = useRef<HTMLDivElement>(null)
  const [gesture, setGesture] = useState<Gesture>()
  const [ghost, setGhost] = useState<Rect>()

  // Measured at each call, so it stays right when the sheet moves. With the sheet's left edge at
  // 100, a `clientX` of 340 gives 240, which is column 6 at 40 pixels a cell.
  const pointOf = ({ clientX, clientY }: DragPoint): Point => {
    const box = sheet.current?.getBoundingClientRect()
    return { x: clientX - (box?.left ?? 0), y: clientY - (box?.top ?? 0) }
  }
  // Keeps the newest gesture in the grip as well as returning it. The next event builds on the
  // grip and needn't wait until React has drawn the state.
  const follow = (event: DragPoint, grip: { gesture: Gesture }) => {
    grip.gesture = track(grip.gesture, pointOf(event), { grid: page, cell, snap })
    return grip.gesture
  }

  const { handlers } = useHeldPointer<{ gesture: Gesture }>({
    press(event) {
      event.preventDefault()
      // An edit that is still in a field is taken before the widgets move.
      if (list.current) focusByPointer(list.current)
      // Some presses begin nothing, such as one that only adds to the selection; then there is no
      // grip to follow.
      const begun = press(event, pointOf(event), cell)
      return begun && { gesture: begun }
    },
    move: (event, grip) => setGesture(follow(event, grip)),
    release(event, grip) {
      // The preview goes away however the press ends, but only a real `pointerup` changes the
      // layout. A cancelled pointer leaves everything as it was.
      setGesture(undefined)
      if (event.type !== 'pointerup') return
      // The selection is read from the store, since the press itself may have changed it. The last
      // position is tracked once more, so the outcome fits where the pointer was let go.
      const { selection: selected } = useLayoutEditor.getState()
      commit(outcomeOf(follow(event, grip), page, selected, cell))
    },
  })

  const drop = useDropTarget<PaletteDragItem>(PALETTE_ITEM, {
    onOver({ widgetType }, at) {
      const next = placementFor(widgetType, pointOf(at), cell, page)
      // While the ghost stays in the same cell the old object is returned, and React skips the
      // draw.
      setGhost((shown) => (shown && shown.x === next.x && shown.y === next.y ? shown : next))
    },
    onLeave: () => setGhost(undefined),
    // The place is worked out anew from the drop point and doesn't depend on the ghost.
    onDrop: ({ widgetType }, at) => onDropWidget(widgetType, placementFor(widgetType, pointOf(at), cell, page)),
  })

  // One element serves two users: `pointOf` measures it and the drop target listens on it. The
  // callback is kept stable because React detaches and attaches a ref again whenever its function
  // changes.
  const sheetRef = useCallback(
    (element: HTMLDivElement | null) => {
      sheet.current = element
      drop(element)
    },
    [drop],
  )

  const ordered = useMemo(() => orderWidgets(page.widgets), [page.widgets])
  const selected = useMemo(() => new Set(selection), [selection])
  // A move counts only once it has started, so until then the widgets stay put. A resize has no
  // such threshold here.
  const move = gesture?.kind === 'move' && gesture.started ? gesture : undefined
  const resize = gesture?.kind === 'resize' ? gesture : undefined
  // Handles are shown for a single selected widget. With none or several selected, the empty list
  // leaves `only` undefined.
  const [only] = selection.length === 1 ? page.widgets.filter(({ id }) => selected.has(id)) : []

  const { columns, rows, background } = page
  return (
    <Area {...handlers} ref={useForkRef(handlers.ref, area)}>
      <Sheet
        ref={sheetRef}
        data-over={ghost !== undefined}
        style={{ width: columns * cell, height: rows * cell, background }}
      >
        {showGrid && <CanvasGrid grid={page} cell={cell} />}
        <Widgets
          ref={list}
          role="listbox"
          aria-multiselectable
          aria-label={`Canvas: ${page.name}`}
          tabIndex={0}
          onBlur={({ currentTarget }) => {
            // Takes back the mark that a press has set, so that a later focus by keyboard shows
            // its ring again.
            delete currentTarget.dataset.pressed
          }}
        >
          {(hasSize ? ordered : []).map(({ widget, effectivelyHidden }) => {
            // All widgets of the move shift together, not just the one that was grabbed. The
            // offset is in cells and becomes pixels here.
            const isMoving = move?.movingIds.has(widget.id) ?? false
            return (
              <DesignWidget
                key={widget.id}
                widget={widget}
                cell={cell}
                selected={selected.has(widget.id)}
                dimmed={effectivelyHidden}
                dx={isMoving && move ? move.dx * cell : 0}
                dy={isMoving && move ? move.dy * cell : 0}
                rect={resize?.id === widget.id ? resize.rect : undefined}
              />
            )
          })}
        </Widgets>
        {only && !only.locked && (
          <ResizeHandles rect={shownRect(only.rect, resize?.rect, move)} cell={cell} showSize={resize !== undefined} />
        )}
        {gesture?.kind === 'marquee' && <MarqueeBox style={boxStyle(gesture.box)} />}
        {ghost && <Ghost style={boxStyle(ghost, cell)} />}
      </Sheet>
    </Area>
  )
}

/** Without the ring that shows where the keyboard is: only a focus that came by keys has it. */
function focusByPointer(element: HTMLElement): void {
  element.dataset.pressed = 'true'
  element.focus({ preventScroll: true })
}

/** What a press begins. It works on the layout as it is now: the press may just have ended an edit in a field. */
function press(event: PointerEvent, at: Point, cell: number): Gesture | undefined {
  const { target, pointerType, shiftKey, metaKey, ctrlKey } = event
  const editor = useLayoutEditor.getState()
  const widgets = currentPage(editor)?.widgets ?? []
  const additive = shiftKey || metaKey || ctrlKey
  const element = target as Element

  // Handles are tested before widgets: a press on one must not count as a press on the empty
  // sheet, which would begin a marquee.
  const handle = element.closest<HTMLElement>('[data-handle]')?.dataset.handle as ResizeHandle | undefined
  if (handle) {
    // Handles exist only while one widget is selected, so the first id is theirs.
    const widget = widgets.find(({ id }) => id === editor.selection[0])
    if (!widget) return undefined
    // A finger's position is converted to cells, to compare it with the widget's rectangle. If no
    // handle is near, the press moves the widget instead.
    const meant = pointerType === 'touch' ? nearestHandle({ x: at.x / cell, y: at.y / cell }, widget.rect) : handle
    return meant ? beginResize(at, widget, meant) : beginMove(at, widget.id, widgets, editor.selection)
  }
  const id = element.closest<HTMLElement>('[data-widget-id]')?.dataset.widgetId
  if (id === undefined) return beginMarquee(at, additive)
  if (additive) {
    editor.select([id], true)
    return undefined
  }
  // Dragging a selected widget takes the whole selection along; any other becomes the selection
  // first. `editor` was read before that, so its `selection` is still the old one and `[id]` is
  // passed in its place.
  const isSelected = editor.selection.includes(id)
  if (!isSelected) editor.select([id])
  return beginMove(at, id, widgets, isSelected ? editor.selection : [id])
}

/**
 * What the handles offer a finger covers all of a small widget: the nearest one counts, and nearer to the widget's middle
 * none does. Otherwise such a widget could be resized but never moved.
 */
function nearestHandle({ x, y }: Point, rect: Rect): ResizeHandle | undefined {
  // The outer quarters count as sides, the middle half as none. At 0.1 of the height and 0.9 of
  // the width the name is `ne`; at 0.5 and 0.1 it is `w`; at 0.5 and 0.5 it is empty and matches
  // no handle. The vertical letter has to come first, as in the handles' names.
  const side = (part: number, start: string, end: string) => (part < 0.25 ? start : part > 0.75 ? end : '')
  const name = side((y - rect.y) / rect.h, 'n', 's') + side((x - rect.x) / rect.w, 'w', 'e')
  return RESIZE_HANDLES.find((handle) => handle === name)
}

function commit(outcome: Outcome): void {
  const { moveSelection, resizeWidget, select } = useLayoutEditor.getState()
  if (outcome.do === 'move') moveSelection(outcome.dx, outcome.dy)
  if (outcome.do === 'resize') resizeWidget(outcome.id, outcome.rect)
  if (outcome.do === 'select') select(outcome.ids)
}

/** A new widget lies with its middle under the pointer. */
function placementFor(type: WidgetType, at: Point, cell: number, page: Grid): Rect {
  const { w, h } = widgetDefinition(type).defaultSize
  // Rounded to whole cells, then kept on the page. For a widget of 4 by 2, a pointer at 250 and
  // 130 with a cell of 40 gives x = 6.25 - 2, so 4, and y = 3.25 - 1, so 2.
  return clampToPage({ x: Math.round(at.x / cell - w / 2), y: Math.round(at.y / cell - h / 2), w, h }, page)
}

/**
 * Keeps the handles on the widget during a gesture: a resize replaces the whole rectangle, a move
 * only shifts it.
 */
const shownRect = (rect: Rect, resized: Rect | undefined, move: { dx: number; dy: number } | undefined): Rect =>
  resized ?? (move ? { ...rect, x: rect.x + move.dx, y: rect.y + move.dy } : rect)

/**
 * The marquee's box is already in pixels and uses the factor 1; the ghost is in cells and needs
 * `cell`.
 */
const boxStyle = ({ x, y, w, h }: Rect, cell = 1) => ({
  left: x * cell,
  top: y * cell,
  width: w * cell,
  height: h * cell,
})

/**
 * Without `touchAction: 'none'` the browser could take a finger's drag for scrolling and cancel
 * the pointer.
 */
const Area = styled('div')({
  flex: 1,
  minWidth: 0,
  minHeight: 0,
  overflow: 'hidden',
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'center',
  touchAction: 'none',
  userSelect: 'none',
})

/**
 * The origin for all that is positioned on it. Its edge is a shadow, not a border, so it shifts
 * neither the children nor the measured corner.
 */
const Sheet = styled('div')(({ theme }) => ({
  position: 'relative',
  flexShrink: 0,
  background: theme.palette.background.default,
  boxShadow: `0 0 0 1px ${theme.palette.divider}`,
  '&[data-over=true]': { outline: `2px solid ${theme.palette.primary.main}` },
}))

const Widgets = styled('div')(({ theme }) => ({
  position: 'absolute',
  inset: 0,
  outline: 'none',
  '&:focus-visible:not([data-pressed])': { outline: `2px solid ${theme.palette.primary.main}`, outlineOffset: 2 },
}))

/**
 * Lets the pointer through, so a marquee or ghost under it never becomes the target.
 */
const Overlay = styled('div')({ position: 'absolute', boxSizing: 'border-box', pointerEvents: 'none' })

const MarqueeBox = styled(Overlay)(({ theme }) => ({
  border: `1px solid ${theme.palette.primary.main}`,
  background: `color-mix(in srgb, ${theme.palette.primary.main} 15%, transparent)`,
}))

const Ghost = styled(Overlay)(({ theme }) => ({
  border: `2px dashed ${theme.palette.primary.main}`,
  borderRadius: theme.shape.borderRadius,
}))
