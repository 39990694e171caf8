import { clamp, freqToPos } from '../../../../shared/utils/faderLaw'
import { logFrequencies } from './eqMath'

/** Where frequencies and gains lie on the EQ graph, in pixels. */
export interface EqPlot {
  left: number
  top: number
  width: number
  height: number
  x(hz: number): number
  y(db: number): number
}

const PAD = { left: 34, right: 10, top: 10, bottom: 22 }
const MIN_PX = 50
/** A curve goes on this far beyond the scale before it is cut off. */
const OVERSHOOT = 1.4

export function eqPlot(boxWidth: number, boxHeight: number, gainRange: number): EqPlot {
  const { left, top } = PAD
  const width = Math.max(MIN_PX, boxWidth - left - PAD.right)
  const height = Math.max(MIN_PX, boxHeight - top - PAD.bottom)
  const furthest = OVERSHOOT * gainRange
  return {
    left,
    top,
    width,
    height,
    x: (hz) => left + freqToPos(hz) * width,
    y: (db) => top + (1 - (clamp(db, -furthest, furthest) + gainRange) / (2 * gainRange)) * height,
  }
}

/** The frequencies at which curves are drawn: every third pixel. */
export const plotFrequencies = (plotWidth: number): number[] => logFrequencies(Math.max(96, Math.round(plotWidth / 3)))

/** A response as a line, in the language of SVG paths. */
export function curvePath({ x, y }: EqPlot, freqs: readonly number[], response: ArrayLike<number>): string {
  return `M${freqs.map((hz, i) => `${x(hz).toFixed(1)} ${y(response[i] ?? 0).toFixed(1)}`).join('L')}`
}

/** The area between a line of `curvePath` and 0 dB. */
export function areaPath({ left, width, y }: EqPlot, line: string): string {
  const zero = y(0).toFixed(1)
  return `${line}L${(left + width).toFixed(1)} ${zero}L${left.toFixed(1)} ${zero}Z`
}

/** The gains that have a line on the graph, in dB. */
export function gainLines(gainRange: number): number[] {
  const step = gainRange > 12 ? 6 : 3
  const steps = Math.floor(gainRange / step)
  return Array.from({ length: 2 * steps + 1 }, (_, i) => (i - steps) * step)
}
