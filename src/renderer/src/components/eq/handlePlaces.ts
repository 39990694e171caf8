import type { Point } from '../gestures/svgPoint'
import type { EqGraphBand } from './eqBand'
import { hasGain } from './eqEdits'
import type { EqPlot } from './eqPlot'

/** How wide a handle is to a finger: it is drawn smaller. */
export const HANDLE_PX = 44

/** Closer handles hide each other's letter. */
const HIDDEN_PX = 22
const STEP_PX = 26

export interface HandlePlace extends Point {
  /** How far it stands below its point on the graph, in pixels. */
  asidePx: number
}

/**
 * Where the handles of the bands stand. One that would lie on an earlier one steps aside: without regard to which is
 * selected, so that no press moves anything.
 */
export function handlePlaces(bands: readonly EqGraphBand[], plot: EqPlot): HandlePlace[] {
  const places: HandlePlace[] = []
  for (const band of bands) {
    const x = plot.x(band.freq)
    const y = plot.y(hasGain(band) ? band.gain : 0)
    const away = y > plot.top + plot.height / 2 ? -STEP_PX : STEP_PX
    const isHidden = (asidePx: number) =>
      places.some((other) => Math.hypot(other.x - x, other.y - y - asidePx) < HIDDEN_PX)
    let asidePx = 0
    while (isHidden(asidePx)) asidePx += away
    places.push({ x, y: y + asidePx, asidePx })
  }
  return places
}
