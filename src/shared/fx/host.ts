import { WING_STRIPS } from '../domain/console'
import { type StripId, type StripKind, stripIds } from '../domain/entities'

const NUMBERED_KINDS: readonly StripKind[] = ['ch', 'aux', 'bus', 'main', 'mtx']

/** The console numbers its strips 1 to 76 in this order, whatever its model. DCAs have no number. */
const NUMBERED = NUMBERED_KINDS.flatMap((kind) => stripIds(kind, WING_STRIPS[kind]))

/** The strip that hosts an effect, from the number that the console reports; 0 is none. */
export const fxHostStrip = (index: number | undefined): StripId | undefined =>
  index !== undefined && index >= 1 ? NUMBERED[Math.round(index) - 1] : undefined

/** The console's analyser counts the strips in the same way. */
export const stripFromIndex76 = fxHostStrip

export function stripIndex76(strip: StripId): number | undefined {
  const at = NUMBERED.indexOf(strip)
  return at < 0 ? undefined : at + 1
}

export function fxHostPosition(pos: number | undefined): 'pre' | 'post' {
  return pos === 1 ? 'post' : 'pre'
}

/** What a strip's insert holds while it uses this effect slot. */
export function fxInsertSlotValue(slot: number): string {
  return `FX${slot}`
}
