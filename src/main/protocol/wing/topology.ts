import { type ConsoleTopology, WING_STRIPS } from '../../../shared/domain/console'
import { type StripId, type StripKind, stripIds } from '../../../shared/domain/entities'
import type { EqBand } from '../../../shared/domain/params'
import type { ProcessorSection } from '../../../shared/fx/records'

/** What a console has that does not say otherwise. Choice lists offer the groups in this order. */
export const WING_DEFAULT_TOPOLOGY: ConsoleTopology = {
  strips: WING_STRIPS,
  fxSlots: 16,
  muteGroups: 8,
  sourceGroups: {
    LCL: 8,
    AUX: 8,
    A: 48,
    B: 48,
    C: 48,
    SC: 32,
    USB: 48,
    CRD: 64,
    MOD: 64,
    PLAY: 4,
    AES: 2,
    USR: 24,
    OSC: 2,
  },
  outputGroups: { LCL: 8, AUX: 8, A: 48, B: 48, C: 48, SC: 32, USB: 48, CRD: 64, MOD: 64, REC: 4, AES: 2 },
}

/** The console's internal signals as sources, in mono legs. */
export const WING_INTERNAL_SOURCES = { BUS: 32, MAIN: 8, MTX: 16, SEND: 32, MON: 4 } as const

/** The internal signals that a channel input can take. */
export const WING_CHANNEL_INTERNAL_GROUPS = ['BUS', 'MAIN', 'MTX'] as const

/** The top node of each strip kind. */
export const WING_STRIP_ROOT = {
  ch: 'ch',
  aux: 'aux',
  bus: 'bus',
  main: 'main',
  mtx: 'mtx',
  dca: 'dca',
} as const satisfies Record<StripKind, string>

/** "ch.3" lives under "/ch/3". */
export const stripRoot = (strip: StripId): string => {
  const [kind, index] = strip.split('.') as [StripKind, string]
  return `/${WING_STRIP_ROOT[kind]}/${index}`
}

/** Every strip of these kinds, one kind after the other. */
export const stripsOf = ({ strips }: ConsoleTopology, ...kinds: readonly StripKind[]): StripId[] =>
  kinds.flatMap((kind) => stripIds(kind, strips[kind]))

export const WING_HAS_GATE: ReadonlySet<StripKind> = new Set(['ch'])
export const WING_HAS_FILTER: ReadonlySet<StripKind> = new Set(['ch'])
export const WING_HAS_DYN: ReadonlySet<StripKind> = new Set(['ch', 'aux', 'bus', 'main', 'mtx'])
export const WING_HAS_SOURCE: ReadonlySet<StripKind> = new Set(['ch', 'aux'])
export const WING_HAS_POST_INSERT: ReadonlySet<StripKind> = new Set(['ch', 'bus', 'main', 'mtx'])
/** Group tags carry the membership of DCAs and mute groups. */
export const WING_HAS_GROUP_TAGS: ReadonlySet<StripKind> = new Set(['ch', 'aux', 'bus', 'main'])

const FOUR_MID_BANDS: readonly EqBand[] = ['low', '1', '2', '3', '4', 'high']
const SIX_MID_BANDS: readonly EqBand[] = ['low', '1', '2', '3', '4', '5', '6', 'high']

/** The bands of the standard EQ. */
export const WING_EQ_LAYOUT: Readonly<Record<StripKind, readonly EqBand[]>> = {
  ch: FOUR_MID_BANDS,
  aux: FOUR_MID_BANDS,
  bus: SIX_MID_BANDS,
  main: SIX_MID_BANDS,
  mtx: SIX_MID_BANDS,
  dca: [],
}

/** The sections of a strip whose model can be chosen. */
export function processorSections(kind: StripKind): ProcessorSection[] {
  const sections: ProcessorSection[] = []
  if (WING_HAS_GATE.has(kind)) sections.push('gate')
  if (WING_EQ_LAYOUT[kind].length > 0) sections.push('eq')
  if (WING_HAS_DYN.has(kind)) sections.push('dyn')
  return sections
}
