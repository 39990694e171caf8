import type { ElementSize } from '../../gestures/useElementSize'

interface FaderLook {
  orientation: 'vertical' | 'horizontal'
  showLabel: boolean
  showScale: boolean
  hasMeter: boolean
  /** Of the caption. */
  letters: number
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
  /** Their widths beside a horizontal fader. */
  caption: number
  readout: number
  /** More than one for a caption that one would cut: to "Speake…", two speakers read alike, and so do a singer's sends. */
  captionLines: number
  showScale: boolean
}

const MIN_LENGTH = 24
const MIN_BREADTH = 20
const MAX_BREADTH = { vertical: 72, horizontal: 60 }
const SCALE_BREADTH = 40

/** The breadth of a bold letter, of the font. */
const LETTER = 0.68
/** Of the font: a lower upright fader needs its travel. */
const LEAST_FOR_TWO_LINES = 8

/** Of the font, for a caption in several lines. */
export const LONG_CAPTION = 0.8
export const LINE_HEIGHT = 1.2

export function faderBox({ width, height }: ElementSize, look: FaderLook): FaderBox {
  const { orientation, showLabel, hasMeter, font, cell } = look
  const isUpright = orientation === 'vertical'
  const padding = Math.max(2, 0.15 * cell)
  const sideText = showLabel && !isUpright ? Math.min(0.35 * width, 10 * font) : 0
  const caption = 0.6 * sideText

  const isLong = LETTER * font * look.letters > (isUpright ? width - 2 * padding : caption)
  const lineHeight = LINE_HEIGHT * LONG_CAPTION * font
  const uprightLines = height > LEAST_FOR_TWO_LINES * font ? 2 : 1
  const captionLines = isLong ? Math.max(1, isUpright ? uprightLines : Math.floor(height / lineHeight)) : 1

  // The caption and the read-out, above and below an upright fader.
  const captionHeight = captionLines > 1 ? captionLines * lineHeight : LINE_HEIGHT * font
  const lines = showLabel ? captionHeight + 1.02 * font + padding : 0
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
    caption,
    readout: sideText - caption,
    captionLines,
    showScale: look.showScale && thickness >= SCALE_BREADTH,
  }
}
