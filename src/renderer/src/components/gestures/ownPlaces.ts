/** Where one hand has put a control, the latest last: places on its travel from 0 to 1, and when. */
export type OwnPlaces = { position: number; at: number }[]

/** The console's rounding of a value, as a part of the travel. */
const NEAR = 0.002
/** On a busy network a hand still sees where it has been this long ago. */
const ECHO_MS = 1000

let replacedAt = Number.NEGATIVE_INFINITY

/**
 * Whether a control stands where this hand has put it, be it a moment ago. Otherwise another hand or a scene has moved it
 * meanwhile, and the pull has to go on from there: counted from the press, a pixel would throw all of that back.
 */
export function isOwn(places: OwnPlaces, position: number, now: number): boolean {
  const since = Math.max(now - ECHO_MS, replacedAt)
  while (places.length > 1 && (places[0]?.at ?? since) < since) places.shift()
  return places.some((own) => Math.abs(own.position - position) < NEAR)
}

/** A scene has come: a control that stands now where the hand has been before was put there by the scene. */
export function forgetOwnPlaces(): void {
  replacedAt = performance.now()
}
