import type { ElementSize } from '../../gestures/useElementSize'

interface FaderLook {
  orientation: 'vertical' | 'horizontal'
  showLabel: boolean
  showScale: boolean
  hasMeter: boolean
  /** Two lines of the caption above an upright fader, which one would cut. */
  isLong?: boolean
  /** In pixels. */
  font: number
  cell: number
}

/** Where the parts of a fader's widget go, in pixels. */
interface FaderBox {
  padding: number
  /** Along the travel. */
  length: number
  /** Across the travel. */
  breadth: number
  meter: number
  meterGap: number
  /** Both texts together, beside a horizontal fader. */
  sideText: number
  showScale: boolean
}

const MIN_LENGTH = 24
const MIN_BREADTH = 20
const MAX_BREADTH = { vertical: 72, horizontal: 60 }
const SCALE_BREADTH = 40

/** Of the font, for a caption in two lines. */
export const LONG_CAPTION = 0.8

export function faderBox({ width, height }: ElementSize, look: FaderLook): FaderBox {
  const { orientation, showLabel, hasMeter, font, cell } = look
  const isUpright = orientation === 'vertical'
  const padding = Math.max(2, 0.15 * cell)
  // A line for the caption and one for the read-out, above and below an upright fader.
  const caption = look.isLong ? 2.4 * LONG_CAPTION * font : 1.2 * font
  const lines = showLabel ? caption + 1.02 * font + padding : 0
  const sideText = showLabel && !isUpright ? Math.min(0.35 * width, 10 * font) : 0
  const meter = hasMeter ? Math.max(6, Math.min(14, 0.45 * cell)) : 0
  const meterGap = hasMeter ? Math.max(2, 0.12 * cell) : 0
  const along = isUpright ? height - 2 * padding - lines : width - 2 * padding - sideText - padding
  const across = (isUpright ? width : height) - 2 * padding - meter - meterGap
  const thickness = Math.max(MIN_BREADTH, across)
  return {
    padding,
    length: Math.max(MIN_LENGTH, along),
    breadth: Math.min(thickness, MAX_BREADTH[orientation]),
    meter,
    meterGap,
    sideText,
    showScale: look.showScale && thickness >= SCALE_BREADTH,
  }
}
