/**
 * The ways in which a control is pulled. One on a slope goes to the right, and up with it; one that turns goes up, and for
 * a finger as well to the right.
 */
export type Travel = Axis | 'both' | 'slope' | 'turn'
export type Axis = 'x' | 'y'

/** Of a finger that rests on a control, or taps it. */
export const UNSTEADY_PX = 6
/** A finger that has rested this long means the control, and not the page that would scroll under it. */
export const REST_MS = 120
/** Among knobs a thumb that scrolls often rests a moment first, and each turns by all of its travel in one push. */
export const LONG_REST_MS = 250

/** From the press, in px. */
export interface Way {
  x: number
  y: number
}

export interface Movement extends Way {
  /** Where it was at the event before. */
  before: Way
  /** From the press to now. */
  ms: number
}

/**
 * What a finger on a control wants: to pull it this way, or to swipe over it, which must change nothing. Undefined until
 * it has moved far enough to tell.
 */
export function readMovement(
  { x, y, before, ms }: Movement,
  travel: Travel,
  pageScrolls: (axis: Axis) => boolean,
  restMs = REST_MS,
): Axis | 'swipe' | undefined {
  if (Math.hypot(x, y) < UNSTEADY_PX) return undefined
  const isQuick = ms < restMs
  // One that rests on a control drifts a little: that is no direction.
  const axis = axisOf(isQuick ? firstWay(before, { x, y }) : { x, y }, travel)
  if (isQuick && pageScrolls(axis)) return 'swipe'
  const isFree = travel === 'both' || travel === 'turn'
  return isFree || axis === (travel === 'slope' ? 'x' : travel) ? axis : 'swipe'
}

export function axisOf({ x, y }: Way, travel: Travel): Axis {
  // Who follows a slope of 45° is as often a little too steep as too flat.
  const isOnSlope = travel === 'slope' && x * y < 0
  return Math.abs(x) > Math.abs(y) / (isOnSlope ? 2 : 1) ? 'x' : 'y'
}

/**
 * To where it has become steady. A quick finger is far beyond that by the next event: one that begins to scroll and then
 * swings along the travel would pull.
 */
function firstWay(before: Way, { x, y }: Way): Way {
  const step = { x: x - before.x, y: y - before.y }
  const length = step.x ** 2 + step.y ** 2
  const towards = before.x * step.x + before.y * step.y
  const missing = UNSTEADY_PX ** 2 - before.x ** 2 - before.y ** 2
  const part = (Math.sqrt(towards ** 2 + length * missing) - towards) / length
  return { x: before.x + part * step.x, y: before.y + part * step.y }
}

export const alongPx = ({ x, y }: Way, travel: Travel): number =>
  travel === 'both' ? Math.hypot(x, y) : Math.abs(travel === 'y' || travel === 'turn' ? y : x)
