import type { StripId, StripKind } from '../domain/entities'
import { parseStripId, stripId } from '../domain/entities'

/** The console numbers its strips 1 to 76 in this order, whatever its model. DCAs have no number. */
const ORDER: readonly { kind: StripKind; count: number }[] = [
  { kind: 'ch', count: 40 },
  { kind: 'aux', count: 8 },
  { kind: 'bus', count: 16 },
  { kind: 'main', count: 4 },
  { kind: 'mtx', count: 8 },
]

/** The strip that hosts an effect, from the number that the console reports; 0 is none. */
export function fxHostStrip(index: number | undefined): StripId | undefined {
  if (index === undefined || !(index >= 1)) return undefined
  let rest = Math.round(index)
  for (const { kind, count } of ORDER) {
    if (rest <= count) return stripId(kind, rest)
    rest -= count
  }
  return undefined
}

/** The console's analyser counts the strips in the same way. */
export const stripFromIndex76 = fxHostStrip

export function stripIndex76(strip: StripId): number | undefined {
  const parsed = parseStripId(strip)
  if (!parsed) return undefined
  let before = 0
  for (const { kind, count } of ORDER) {
    if (kind === parsed.kind) return parsed.index <= count ? before + parsed.index : undefined
    before += count
  }
  return undefined
}

export function fxHostPosition(pos: number | undefined): 'pre' | 'post' {
  return pos === 1 ? 'post' : 'pre'
}

/** What a strip's insert holds while it uses this effect slot. */
export function fxInsertSlotValue(slot: number): string {
  return `FX${slot}`
}
