/*
 * Draws the square handles on the edges and corners of the selected widget and, on request, a tag
 * with its size. Positions are computed from the rect in grid cells times the pixel size of a
 * cell. No handle has a listener of its own: each carries its direction in data-handle, for
 * whoever hears the press further up. For touch, an invisible area widens the handle without
 * changing how it looks.
 */
import { styled } from '@mui/material/styles'
import type { Rect } from '../../../../shared/schemas/layout'
import { RESIZE_HANDLES, type ResizeHandle } from '../../state/placement'
import { useSessionStore } from '../../state/sessionStore'

const HANDLE_PX = 12
/** A finger is broader than the square. */
const FINGER_REACH = { content: '""', position: 'absolute', inset: -10 } as const

const CURSORS: Record<ResizeHandle, string> = {
  n: 'ns-resize',
  s: 'ns-resize',
  e: 'ew-resize',
  w: 'ew-resize',
  ne: 'nesw-resize',
  sw: 'nesw-resize',
  nw: 'nwse-resize',
  se: 'nwse-resize',
}

/** Round the one widget that is selected. The canvas hears their presses. */
export function ResizeHandles({ rect, cell, showSize }: { rect: Rect; cell: number; showSize: boolean }) {
  const { x, y, w, h } = rect
  // Undefined without a profile; the attribute is then left out and only the media query can widen
  // the handles.
  const touchMode = useSessionStore(({ profile }) => profile?.preferences.touchMode)
  return (
    <>
      {RESIZE_HANDLES.map((handle) => (
        <Handle
          key={handle}
          type="button"
          tabIndex={-1}
          aria-label={`Resize ${handle}`}
          data-handle={handle}
          data-touch={touchMode}
          style={{
            left: (x + w * along(handle, 'w', 'e')) * cell,
            top: (y + h * along(handle, 'n', 's')) * cell,
            cursor: CURSORS[handle],
          }}
        />
      ))}
      {showSize && (
        <Size style={{ left: x * cell + 4, top: y * cell - 22 }}>
          {Math.round(w)} × {Math.round(h)}
        </Size>
      )}
    </>
  )
}

/**
 * Gives how far along an axis a handle sits: 0 at the start, 1 at the end, 0.5 when its name
 * mentions neither. With x 2, w 4 and a 20 px cell, "e" lands at (2 + 4) × 20 = 120 px and "n" at
 * (2 + 2) × 20 = 80 px.
 */
function along(handle: ResizeHandle, start: string, end: string): number {
  if (handle.includes(start)) return 0
  return handle.includes(end) ? 1 : 0.5
}

/**
 * The negative margin of half the size centres the square on its point. Without touchAction none
 * the browser could take a finger's drag for scrolling.
 */
const Handle = styled('button')(({ theme }) => ({
  position: 'absolute',
  width: HANDLE_PX,
  height: HANDLE_PX,
  margin: -HANDLE_PX / 2,
  padding: 0,
  border: `1px solid ${theme.palette.background.paper}`,
  borderRadius: 2,
  background: theme.palette.primary.main,
  touchAction: 'none',
  // A laptop with a touch screen counts as a computer with a mouse.
  '&[data-touch=on]::after': FINGER_REACH,
  '@media (pointer: coarse)': { '&::after': FINGER_REACH },
}))

/**
 * Ignores the pointer, so a press on the tag reaches what lies beneath it.
 */
const Size = styled('div')(({ theme }) => ({
  position: 'absolute',
  padding: theme.spacing(0, 0.5),
  borderRadius: 3,
  font: '12px/18px var(--cv-mono)',
  whiteSpace: 'nowrap',
  color: theme.palette.primary.contrastText,
  background: theme.palette.primary.main,
  pointerEvents: 'none',
}))
