import { type StripId, stripKindOf } from '../../../../shared/domain/entities'
import type { StripFeatures } from '../../state/selectors'

/** The tabs of a strip, in the order of the signal where the console doesn't tell another. */
const SECTIONS = ['config', 'preamp', 'gate', 'eq', 'dyn', 'insert1', 'insert2', 'sends', 'routing'] as const
export type SectionId = (typeof SECTIONS)[number]

export const SECTION_LABELS: Readonly<Record<SectionId, string>> = {
  config: 'Config',
  preamp: 'Preamp',
  gate: 'Gate',
  eq: 'EQ',
  dyn: 'Compressor',
  insert1: 'Insert 1',
  insert2: 'Insert 2',
  sends: 'Sends',
  routing: 'Routing',
}

/** Gate, EQ, dynamics, insert 1. */
export const DEFAULT_PROC_ORDER = 'GEDI'

const BY_LETTER = new Map<string, SectionId>([
  ['G', 'gate'],
  ['E', 'eq'],
  ['D', 'dyn'],
  ['I', 'insert1'],
])

/** The blocks that a channel can run in any order, as the console's letters have them. Each comes once. */
export function processingOrder(proc = ''): SectionId[] {
  const letters = new Set(`${proc.toUpperCase()}${DEFAULT_PROC_ORDER}`)
  return [...letters].flatMap((letter) => BY_LETTER.get(letter) ?? [])
}

export const processingOrderLabel = (proc?: string): string =>
  processingOrder(proc)
    .map((section) => SECTION_LABELS[section])
    .join(' → ')

interface SectionAvailabilityInput {
  features: StripFeatures
  hasEqOn: boolean
  hasInsert1: boolean
  hasInsert2: boolean
  proc?: string | undefined
}

/** The tabs that a strip has, in their order. */
export function availableSections(strip: StripId, input: SectionAvailabilityInput): SectionId[] {
  if (stripKindOf(strip) === 'dca') return ['config']
  const { eqBands, hasGate, hasDyn, hasFilter, hasSource, hasPreamp, sendTargets } = input.features
  const has: Record<SectionId, boolean> = {
    config: true,
    preamp: hasPreamp || hasSource || hasFilter,
    gate: hasGate,
    eq: eqBands.length > 0 || input.hasEqOn,
    dyn: hasDyn,
    insert1: input.hasInsert1,
    insert2: input.hasInsert2,
    sends: sendTargets.length > 0,
    routing: hasSource || sendTargets.some((target) => stripKindOf(target) === 'main'),
  }
  const order: SectionId[] = ['config', 'preamp', ...processingOrder(input.proc), 'insert2', 'sends', 'routing']
  return order.filter((section) => has[section])
}
