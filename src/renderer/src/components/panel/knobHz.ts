import { clamp } from '../../../../shared/utils/faderLaw'

/** The frequency that a knob's position reads as: between two printed points it moves evenly in octaves. */
export function knobHz(value: number, min: number, max: number, points: readonly number[]): number {
  const segments = points.length - 1
  const [first = 0] = points
  if (segments < 1 || max <= min) return first
  const place = clamp((value - min) / (max - min), 0, 1) * segments
  const at = Math.min(Math.floor(place), segments - 1)
  const from = points[at] ?? first
  const to = points[at + 1] ?? from
  return from * (to / from) ** (place - at)
}
