/** Shorter than this, the console's reports are kept from under a finger. */
const REST_MS = 1000

/** A pointer on a handle, and when it moved last. */
export interface MovedAt {
  movedAt: number
}

/**
 * Notes a move, and tells whether the finger has rested before it. Somebody else may have moved the handle meanwhile:
 * counted from the press, a pixel would throw all of that back.
 */
export function goesOnAfterRest(hand: MovedAt, { timeStamp }: Pick<Event, 'timeStamp'>): boolean {
  const hasRested = timeStamp - hand.movedAt > REST_MS
  hand.movedAt = timeStamp
  return hasRested
}
