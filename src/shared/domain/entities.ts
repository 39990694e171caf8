/**
 * Defines the text ids of strips, effect slots, mute groups and input or output points: a kind and
 * a number from 1, joined by dots, with a group name between them for points. Builders put ids
 * together, patterns check a text, and parsers take it apart. The builders, stripKindOf and
 * stripIndexOf check nothing, so a text of unknown origin has to pass a guard or parser first.
 */
export const STRIP_KINDS = ['ch', 'aux', 'bus', 'main', 'mtx', 'dca'] as const
export type StripKind = (typeof STRIP_KINDS)[number]

export type IoDirection = 'in' | 'out'

/**
 * The compiler takes any number here, even "ch.0" or "ch.1.5"; whole numbers from 1 are enforced
 * by the patterns at run time.
 */
export type StripId = `${StripKind}.${number}`
export type FxId = `fx.${number}`
export type MgrpId = `mgrp.${number}`
export type IoId = `${IoDirection}.${string}.${number}`
export type SysId = 'sys'
export type EntityId = StripId | FxId | MgrpId | IoId | SysId

export interface ParsedStripId {
  kind: StripKind
  index: number
}

interface ParsedIoId {
  direction: IoDirection
  group: string
  index: number
}

export const STRIP_KIND_LABELS: Readonly<Record<StripKind, string>> = {
  ch: 'Channel',
  aux: 'Aux',
  bus: 'Bus',
  main: 'Main',
  mtx: 'Matrix',
  dca: 'DCA',
}

export const STRIP_KIND_SHORT_LABELS: Readonly<Record<StripKind, string>> = {
  ch: 'CH',
  aux: 'AUX',
  bus: 'BUS',
  main: 'MAIN',
  mtx: 'MTX',
  dca: 'DCA',
}

/** The strips whose faders take part in sends on fader, by the kind of the mix that they feed. */
export const SEND_SOURCE_KINDS = {
  bus: ['ch', 'aux', 'bus'],
  mtx: ['ch', 'aux', 'bus', 'main'],
} as const satisfies Partial<Record<StripKind, readonly StripKind[]>>

export const stripId = (kind: StripKind, index: number): StripId => `${kind}.${index}`
/**
 * Array positions start at 0 and strips at 1: stripIds('bus', 2) gives bus.1 and bus.2, and a
 * count of 0 an empty list.
 */
export const stripIds = (kind: StripKind, count: number): StripId[] =>
  Array.from({ length: count }, (_, at) => stripId(kind, at + 1))
export const fxId = (index: number): FxId => `fx.${index}`
export const mgrpId = (index: number): MgrpId => `mgrp.${index}`
export const ioId = (direction: IoDirection, group: string, index: number): IoId => `${direction}.${group}.${index}`

/**
 * Built from STRIP_KINDS, so a new kind is recognised without a change here. Refusing leading
 * zeros leaves one spelling per strip, so that ids can be compared as plain text. Keep the g flag
 * off these shared patterns: test and exec would then carry a position from one call to the next.
 */
const STRIP_ID = new RegExp(`^(${STRIP_KINDS.join('|')})\\.([1-9][0-9]*)$`)
const FX_ID = /^fx\.([1-9][0-9]*)$/
const MGRP_ID = /^mgrp\.[1-9][0-9]*$/
/**
 * A group holds neither dots nor digits, so a text splits in one way: "in.A.12" is direction in,
 * group A, number 12.
 */
const IO_ID = /^(in|out)\.([A-Z$]+)\.([1-9][0-9]*)$/

export function parseStripId(text: string): ParsedStripId | undefined {
  const match = STRIP_ID.exec(text)
  return match ? { kind: match[1] as StripKind, index: Number(match[2]) } : undefined
}

export const isStripId = (text: string): text is StripId => STRIP_ID.test(text)
export const isFxId = (text: string): text is FxId => FX_ID.test(text)
export const isMgrpId = (text: string): text is MgrpId => MGRP_ID.test(text)

export function parseFxIndex(text: string): number | undefined {
  const match = FX_ID.exec(text)
  return match ? Number(match[1]) : undefined
}

export function parseIoId(text: string): ParsedIoId | undefined {
  const match = IO_ID.exec(text)
  return match ? { direction: match[1] as IoDirection, group: match[2] as string, index: Number(match[3]) } : undefined
}

/**
 * Cuts at the first dot, so "main.2" gives "main". The cast is no check: a text that is not a
 * strip id would come back under a wrong type.
 */
export const stripKindOf = (id: StripId): StripKind => id.slice(0, id.indexOf('.')) as StripKind
export const stripIndexOf = (id: StripId): number => Number(id.slice(id.indexOf('.') + 1))
export const isInputStrip = (id: StripId): boolean => ['ch', 'aux'].includes(stripKindOf(id))

/** What the console calls a strip without a name, such as "CH 3". */
export const stripDefaultLabel = (id: StripId): string =>
  `${STRIP_KIND_SHORT_LABELS[stripKindOf(id)]} ${stripIndexOf(id)}`
