import { WING_STRIPS } from '../../../shared/domain/console'
import { STRIP_KINDS, type StripId, stripIds } from '../../../shared/domain/entities'

/** Of the largest console of the family. What is asked at every change looks these up, and never walks 17,000 values. */
export const ALL_STRIPS: readonly StripId[] = STRIP_KINDS.flatMap((kind) => stripIds(kind, WING_STRIPS[kind]))
