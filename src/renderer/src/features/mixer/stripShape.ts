import { clamp } from '../../../../shared/utils/faderLaw'
import { thumbnailsHeight } from './StripThumbnails'

/** What a strip shows besides its name, fader, level and keys, in pixels; 0 leaves it out. */
export interface StripShape {
  faderHeight: number
  /** Of one curve. */
  thumbHeight: number
  hasPan: boolean
  /** The keys stand beside the fader. */
  isLow: boolean
}

const FADER_PX = { min: 160, max: 520 }
/** Name, level, keys and what lies between them. */
const REST_PX = 198
const PAN_PX = 78
/** Only the name stands above a low strip's fader. */
const LOW_REST_PX = 60
/** Of a curve, which is also the key to what it shows. */
const THUMB_PX = { mouse: 28, finger: 44 }

/** Below this the page scrolls: no key is out of reach. */
export const LEAST_STRIP_PX = LOW_REST_PX + 100

/** The fader and the keys come first. Where they lack the height, the curves go, then the pan, then the keys move up. */
export function stripShape(
  height: number,
  { hasCurves, byFinger }: { hasCurves: boolean; byFinger: boolean },
): StripShape {
  const curvesPx = (thumbPx: number) => thumbnailsHeight(thumbPx) + 6
  const curves = (thumbPx: number) => (hasCurves ? curvesPx(thumbPx) : 0)
  const fits = (besides: number) => height - besides >= FADER_PX.min
  const thumbPx = byFinger ? THUMB_PX.finger : THUMB_PX.mouse

  const hasPan = fits(REST_PX + PAN_PX)
  const thumbHeight = fits(REST_PX + PAN_PX + curves(thumbPx)) ? thumbPx : 0
  const isLow = !fits(REST_PX)
  const besides = isLow ? LOW_REST_PX : REST_PX + (hasPan ? PAN_PX : 0) + (thumbHeight && curves(thumbHeight))
  // In a high window, too, the keys of all banks stand in one place: else a hand on MUTE would be on SOLO after a change.
  const most = FADER_PX.max + (hasCurves ? 0 : curvesPx(thumbPx))
  return { faderHeight: clamp(height - besides, 100, most), thumbHeight, hasPan, isLow }
}
