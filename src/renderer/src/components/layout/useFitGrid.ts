import type { RefCallback } from 'react'
import type { Grid } from '../../state/placement'
import { type ElementSize, useElementSize } from '../gestures/useElementSize'

/** While the area has no size: it is not laid out yet, or hidden. */
const FALLBACK_CELL = 24
const MIN_CELL = 2

/**
 * The size of a cell with which the whole grid fits the element that takes the reference. Draw the widgets once the
 * element has a size: to draw them for a size that they won't have takes as long as for the right one.
 */
export function useFitGrid(grid: Grid, padding = 0): [ref: RefCallback<Element>, cell: number, hasSize: boolean] {
  const [ref, size] = useElementSize<Element>()
  return [ref, fitCell(size, grid, padding), size.width > 0 && size.height > 0]
}

export function fitCell(area: ElementSize, { columns, rows }: Grid, padding = 0): number {
  const width = area.width - 2 * padding
  const height = area.height - 2 * padding
  if (width <= 0 || height <= 0) return FALLBACK_CELL
  return Math.max(MIN_CELL, Math.min(width / columns, height / rows))
}
