import type { Point } from '../gestures/svgPoint'
import type { EqGraphActions } from './eqBand'
import type { BandPull, Pinch } from './eqEdits'

/** A pointer on a band. */
export interface EqHand {
  id: string
  isTouch: boolean
  /** Where it is on the screen. */
  point: Point
  /** It changes the band, and the console has been told. A press alone doesn't. */
  isPulling: boolean
  pull?: BandPull
  /** A second finger beside it. */
  pinch?: Pinch | undefined
  /** There has been one. Two fingers never leave at once: the last one must not take the band along. */
  hasPinched?: boolean
}

/** False when the band may not be changed. */
export function takeHold(hand: EqHand, { onGestureStart }: EqGraphActions): boolean {
  hand.isPulling ||= onGestureStart?.(hand.id) !== false
  return hand.isPulling
}
