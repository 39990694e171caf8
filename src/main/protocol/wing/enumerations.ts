import type { ConsoleTopology } from '../../../shared/domain/console'
import type { StripKind } from '../../../shared/domain/entities'
import { stripsOf, WING_CHANNEL_INTERNAL_GROUPS, WING_HAS_SOURCE, WING_INTERNAL_SOURCES } from './topology'

// Every text here is what the console sends and accepts, letter for letter.

/** Metres, feet, milliseconds, samples. */
export const DELAY_MODES = ['M', 'FT', 'MS', 'SMP'] as const
export const SC_FILTER_TYPES = ['OFF', 'LP12', 'HP12', 'BP'] as const
export const XO_TYPES = ['OFF', 'LO6', 'LO12', 'HI6', 'HI12', 'PC'] as const
export const SOLO_TAPS = ['PFL', 'AFL'] as const
/** Where a send leaves an input strip. */
export const WING_SEND_MODES = ['PRE', 'POST', 'GRP'] as const
/** In dB an octave. */
export const LOW_CUT_SLOPES = ['6', '12', '18', '24'] as const
export const HIGH_CUT_SLOPES = ['6', '12'] as const

/** The orders of gate, EQ, dynamics and insert 1: the insert moves from the back of each order to its front. */
export const WING_PROC_ORDERS: readonly string[] = ['GED', 'GDE', 'EGD', 'EDG', 'DEG', 'DGE'].flatMap((order) =>
  [3, 2, 1, 0].map((at) => `${order.slice(0, at)}I${order.slice(at)}`),
)

export const BUS_BAND_TYPES = [
  'PEQ',
  'SHV',
  'CUT',
  'BW6',
  'BW12',
  'BS12',
  'LR12',
  'BW18',
  'BW24',
  'BS24',
  'LR24',
  'BW48',
  'LR48',
] as const

/** The shapes of the lowest and the highest EQ band. */
export const WING_OUTER_BAND_TYPES: Readonly<Record<Exclude<StripKind, 'dca'>, readonly string[]>> = {
  ch: ['PEQ', 'SHV'],
  aux: ['PEQ', 'SHV', 'CUT'],
  bus: BUS_BAND_TYPES,
  main: BUS_BAND_TYPES,
  mtx: BUS_BAND_TYPES,
}

export const RTA_TAPS = [
  'IN',
  'POST',
  'FILT',
  'PREEQ',
  'POSTEQ',
  'PREFDR',
  'GATEK',
  'DYNK',
  'DYNXO',
  'PRETAP',
  'SOLO',
  'MON.A',
  'MON.B',
] as const

const stripSources = (topology: ConsoleTopology, kinds: readonly StripKind[]): string[] =>
  stripsOf(topology, ...kinds).map((strip) => strip.toUpperCase())

export const sidechainSources = (kind: StripKind, topology: ConsoleTopology): string[] => [
  'SELF',
  ...stripSources(topology, WING_HAS_SOURCE.has(kind) ? ['ch'] : ['bus', 'main', 'mtx', 'aux']),
]

export const sidechainTaps = (kind: StripKind): string[] =>
  WING_HAS_SOURCE.has(kind)
    ? ['IN', 'FILT', '3', '4', '5', 'PFL', 'AFL', 'POST']
    : ['BUS', 'DYN', 'PFL', 'AFL', 'EQ', 'INS2']

export const MONITOR_SOURCES = (topology: ConsoleTopology): string[] => [
  'OFF',
  ...stripSources(topology, ['main', 'mtx', 'bus', 'aux']),
]

export const channelSourceGroups = (topology: ConsoleTopology): string[] => [
  'OFF',
  ...Object.keys(topology.sourceGroups),
  ...WING_CHANNEL_INTERNAL_GROUPS,
]

export const outputSourceGroups = (topology: ConsoleTopology): string[] => [
  'OFF',
  ...Object.keys(topology.sourceGroups),
  ...Object.keys(WING_INTERNAL_SOURCES),
]
