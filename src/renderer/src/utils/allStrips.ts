import { STRIP_KINDS, type StripId, type StripKind, stripId } from '../../../shared/domain/entities'

const COUNTS: Readonly<Record<StripKind, number>> = { ch: 40, aux: 8, bus: 16, main: 4, mtx: 8, dca: 16 }

/** Of the largest console of the family. What is asked at every change looks these up, and never walks 17,000 values. */
export const ALL_STRIPS: readonly StripId[] = STRIP_KINDS.flatMap((kind) =>
  Array.from({ length: COUNTS[kind] }, (_, at) => stripId(kind, at + 1)),
)
