/*
 * Draws the grid of the design page as two SVG paths, a faint and a strong one, so the number of
 * elements stays the same however many cells there are.
 */
import { useTheme } from '@mui/material/styles'
import { memo } from 'react'
import type { Grid } from '../../state/placement'

const STRONG_EVERY = 4

/** The lines between the cells; each fourth is stronger. */
export const CanvasGrid = memo(function CanvasGrid({ grid, cell }: { grid: Grid; cell: number }) {
  const { designerGrid } = useTheme().wing.backgrounds
  const { columns, rows } = grid
  // Builds one path from the inner lines that pass the test; the outer edges get none. With 12
  // columns and a cell of 50, the strong lines stand at columns 4 and 8, so at 200 and 400 pixels.
  const lines = (isWanted: (at: number) => boolean) =>
    [
      ...Array.from({ length: columns - 1 }, (_, at) => at + 1)
        .filter(isWanted)
        .map((at) => `M${at * cell} 0V${rows * cell}`),
      ...Array.from({ length: rows - 1 }, (_, at) => at + 1)
        .filter(isWanted)
        .map((at) => `M0 ${at * cell}H${columns * cell}`),
    ].join('')
  return (
    <svg
      aria-hidden
      stroke={designerGrid}
      shapeRendering="crispEdges"
      style={{ position: 'absolute', inset: 0, width: '100%', height: '100%', pointerEvents: 'none' }}
    >
      <path d={lines((at) => at % STRONG_EVERY !== 0)} opacity={0.5} />
      <path d={lines((at) => at % STRONG_EVERY === 0)} />
    </svg>
  )
})
