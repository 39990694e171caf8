import type { EqGraphActions } from './eqBand'

/** What is on a band: a pointer, or two fingers that pinch it. */
export interface EqHand {
  id: string
  pointerId?: number
  /** It changes the band, and the console has been told. A press alone doesn't. */
  isPulling: boolean
}

/** False when the band may not be changed. */
export function takeHold(hand: EqHand, { onGestureStart }: EqGraphActions): boolean {
  hand.isPulling ||= onGestureStart?.(hand.id) !== false
  return hand.isPulling
}

export function letGo(hands: Map<string, EqHand>, id: string, { onGestureEnd }: EqGraphActions): void {
  const hand = hands.get(id)
  hands.delete(id)
  if (hand?.isPulling) onGestureEnd?.(id)
}
