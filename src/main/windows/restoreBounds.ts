import { clamp } from '../../shared/utils/faderLaw'

/** In screen pixels. */
export interface Rect {
  x: number
  y: number
  width: number
  height: number
}

export type Size = Pick<Rect, 'width' | 'height'>

/** The share of a window that must lie on one screen for its place to be used again. */
const MIN_VISIBLE = 0.5

/**
 * Where a window opens again: on the screen that holds most of it, fitted into that screen's work area. None when too
 * little of it would be seen, as after a screen was unplugged.
 */
export function restoreBounds(saved: Rect | undefined, workAreas: readonly Rect[], min: Size): Rect | undefined {
  if (!saved) return undefined
  const [best] = workAreas
    .map((area) => ({ area, visible: overlap(saved, area) }))
    .sort((a, b) => b.visible - a.visible)
  if (!best || best.visible === 0 || best.visible < MIN_VISIBLE * saved.width * saved.height) return undefined

  const { area } = best
  const width = clamp(saved.width, Math.min(min.width, area.width), area.width)
  const height = clamp(saved.height, Math.min(min.height, area.height), area.height)
  return {
    x: clamp(saved.x, area.x, area.x + area.width - width),
    y: clamp(saved.y, area.y, area.y + area.height - height),
    width,
    height,
  }
}

function overlap(a: Rect, b: Rect): number {
  const width = Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x)
  const height = Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y)
  return Math.max(0, width) * Math.max(0, height)
}
