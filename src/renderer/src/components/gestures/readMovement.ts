/** The ways in which a control is pulled. */
export type Travel = 'x' | 'y' | 'both'

/** Of a finger that rests on a control, or taps it. */
export const UNSTEADY_PX = 6
/** A finger that has rested this long means the control, and not the page that would scroll under it. */
export const REST_MS = 120

export interface Movement {
  /** From the press, in px. */
  x: number
  y: number
  /** From the press to now. */
  ms: number
}

/**
 * What a finger on a control wants: to pull it, or to swipe over it, which must change nothing. Undefined until it has
 * moved far enough to tell.
 */
export function readMovement(
  { x, y, ms }: Movement,
  travel: Travel,
  pageScrolls: boolean,
): 'pull' | 'swipe' | undefined {
  if (Math.hypot(x, y) < UNSTEADY_PX) return undefined
  if (pageScrolls && ms < REST_MS) return 'swipe'
  return alongPx({ x, y }, travel) > acrossPx({ x, y }, travel) ? 'pull' : 'swipe'
}

type Way = Pick<Movement, 'x' | 'y'>

export const alongPx = ({ x, y }: Way, travel: Travel): number =>
  travel === 'both' ? Math.hypot(x, y) : Math.abs(travel === 'x' ? x : y)

const acrossPx = ({ x, y }: Way, travel: Travel): number => (travel === 'both' ? 0 : Math.abs(travel === 'x' ? y : x))
