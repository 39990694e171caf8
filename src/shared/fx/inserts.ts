import { ALL_STRIPS } from '../domain/console'
import { fxId, type StripId } from '../domain/entities'
import { P, type ParamChange, type ParamKey, type ParamValue, paramKey } from '../domain/params'
import { fxHostPosition, fxHostStrip } from './host'

export type InsertPosition = 'pre' | 'post'

/** Where an effect can work: each strip has one place before its processing, and most have one after it. */
export interface Insert {
  strip: StripId
  position: InsertPosition
}

export type Held = (key: ParamKey) => ParamValue | undefined

const PATHS = {
  pre: { on: P.preInsertOn, slot: P.preInsertSlot },
  post: { on: P.postInsertOn, slot: P.postInsertSlot },
}

export const insertSlotKey = ({ strip, position }: Insert): ParamKey => paramKey(strip, PATHS[position].slot)
export const insertOnKey = ({ strip, position }: Insert): ParamKey => paramKey(strip, PATHS[position].on)

export const INSERTS = ALL_STRIPS.flatMap((strip) =>
  (['pre', 'post'] as const).map((position) => {
    const insert = { strip, position }
    return { ...insert, slotKey: insertSlotKey(insert), onKey: insertOnKey(insert) }
  }),
)

/** The number of the effect slot that an insert names: 3 for "FX3". */
export const namedSlot = (value: ParamValue | undefined): number | undefined =>
  Number(/^FX(\d+)$/.exec(`${value}`)?.[1]) || undefined

/** The insert in which the console says that an effect works. */
export function hostOf(slot: number, held: Held): Insert | undefined {
  const [strip, position] = [P.fxHostStrip, P.fxHostPosition].map((path) => {
    const value = held(paramKey(fxId(slot), path))
    return typeof value === 'number' ? value : undefined
  })
  const host = fxHostStrip(strip)
  return host && { strip: host, position: fxHostPosition(position) }
}

export const emptied = (insert: Insert): ParamChange[] => [
  { key: insertSlotKey(insert), value: 'NONE' },
  { key: insertOnKey(insert), value: false },
]

// An effect works in one insert at a time, but the console goes on naming it in the one that it was taken from.

/** What empties the inserts from which these changes take their effects. */
export function emptiedBy(changes: readonly ParamChange[], held: Held): ParamChange[] {
  const taken = changes.filter(({ key, value }) => isInsertSlot(key) && namedSlot(value)).map(({ value }) => value)
  if (taken.length === 0) return []
  const set = new Set(changes.map(({ key }) => key))
  return INSERTS.filter(({ slotKey }) => !set.has(slotKey) && taken.includes(held(slotKey) ?? '')).flatMap(emptied)
}

/** Whether this insert names an effect that works in another one, or in none any more. */
export function isLeftBehind(key: ParamKey, held: Held): boolean {
  const slot = isInsertSlot(key) && namedSlot(held(key))
  if (!slot) return false
  const host = hostOf(slot, held)
  if (!host) return held(paramKey(fxId(slot), P.fxHostStrip)) !== undefined
  const hostKey = insertSlotKey(host)
  // One that names it alone has only just got it: the console tells of that a moment later.
  return hostKey !== key && held(hostKey) === held(key)
}

/** A strip may be called "FX1", too. */
export const isInsertSlot = (key: ParamKey): boolean => /\/insert\.(pre|post)\.slot$/.test(key)
