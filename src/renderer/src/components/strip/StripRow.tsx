import { styled } from '@mui/material/styles'
import type { DOMAttributes, ReactNode, RefCallback } from 'react'
import { themed } from '../../theme/themed'

interface StripRowProps extends DOMAttributes<HTMLDivElement> {
  /** Takes the element that has the room for the strips. */
  room: RefCallback<HTMLDivElement>
  /** Takes the element that scrolls. */
  scroller: RefCallback<HTMLDivElement>
  /** Of the shortest strip, in pixels. In a window that is lower, the page scrolls: no key is out of reach. */
  minHeight: number
  children: ReactNode
}

/** Strips side by side, as tall as the room that is left. They scroll sideways only. */
export const StripRow = ({ room, scroller, minHeight, ...row }: StripRowProps) => (
  <Room ref={room} style={{ minHeight }}>
    <Row ref={scroller} {...row} />
  </Room>
)

/** One strip of the row: its controls under each other. */
export const StripColumn = styled('div')(
  themed(({ theme }) => ({
    flexShrink: 0,
    boxSizing: 'border-box',
    display: 'flex',
    flexDirection: 'column',
    gap: 6,
    background: 'var(--cv-strip-bg)',
    borderRight: `1px solid ${theme.palette.divider}`,
    scrollSnapAlign: 'start',
  })),
)

const Room = styled('div')({ flex: 1, position: 'relative' })

const Row = styled('div')({
  position: 'absolute',
  inset: 0,
  display: 'flex',
  overflow: 'auto hidden',
  // Snapping would take back each small step of a trackpad.
  '@media (pointer: coarse)': { scrollSnapType: 'x proximity' },
  touchAction: 'pan-x',
})
