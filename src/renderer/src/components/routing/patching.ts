import type { ConsoleTopology } from '../../../../shared/domain/console'
import { type IoId, ioId, type StripId } from '../../../../shared/domain/entities'
import { P, type ParamChange, type ParamKey, type ParamValues, paramKey } from '../../../../shared/domain/params'
import { isOnAlt } from '../../state/altSources'

/** The group codes that have a name of their own. A console may report others, which stand for themselves. */
const GROUP_LABELS: Readonly<Record<string, string>> = {
  OFF: 'Off',
  LCL: 'Local',
  AUX: 'Aux',
  A: 'AES50 A',
  B: 'AES50 B',
  C: 'AES50 C',
  SC: 'StageConnect',
  USB: 'USB',
  CRD: 'Card',
  MOD: 'Module',
  PLAY: 'USB Player',
  AES: 'AES/EBU (XLR)',
  USR: 'User',
  OSC: 'Oscillator',
  REC: 'USB Record',
  BUS: 'Bus',
  MAIN: 'Main',
  MTX: 'Matrix',
  SEND: 'FX Send',
  MON: 'Monitor',
}

/** In mono legs: an odd number is the left and the next one the right of a stereo signal. */
const INTERNAL_SIZES: ReadonlyMap<string, number> = new Map([
  ['BUS', 32],
  ['MAIN', 8],
  ['MTX', 16],
  ['SEND', 32],
  ['MON', 4],
])

/** A point that takes its signal from a source, given as a group and a number in it. */
export interface PatchTarget {
  groupKey: ParamKey
  indexKey: ParamKey
  label: string
}

export interface BlockPatchPlan {
  changes: ParamChange[]
  assigned: { target: PatchTarget; source: string }[]
  /** Targets for which the group has no source left. */
  skipped: number
}

export const groupLabel = (group: string): string =>
  (Object.hasOwn(GROUP_LABELS, group) && GROUP_LABELS[group]) || group

export const isInternalGroup = (group: string): boolean => INTERNAL_SIZES.has(group)

export function sourceGroupSize(group: string, topology: ConsoleTopology | undefined): number {
  if (group === 'OFF') return 0
  const sizes = topology?.sourceGroups
  const told = sizes && Object.hasOwn(sizes, group) ? sizes[group] : undefined
  return told ?? INTERNAL_SIZES.get(group) ?? 0
}

export function sourceIndexLabel(group: string, index: number): string {
  if (group === 'OFF') return groupLabel(group)
  if (!isInternalGroup(group)) return `${groupLabel(group)} ${index}`
  return `${groupLabel(group)} ${Math.ceil(index / 2)} ${index % 2 === 1 ? 'L' : 'R'}`
}

/** Nothing for signals from inside the console: their names follow the mix that they come from. */
export const inputSourceEntity = (group: string, index: number): IoId | undefined =>
  group === 'OFF' || isInternalGroup(group) ? undefined : ioId('in', group, index)

export const channelTarget = (strip: StripId, label: string, alt = false): PatchTarget => ({
  groupKey: paramKey(strip, alt ? P.inputAltSourceGroup : P.inputSourceGroup),
  indexKey: paramKey(strip, alt ? P.inputAltSourceIndex : P.inputSourceIndex),
  label,
})

export const outputTarget = (group: string, index: number): PatchTarget => ({
  groupKey: paramKey(ioId('out', group, index), P.outputSourceGroup),
  indexKey: paramKey(ioId('out', group, index), P.outputSourceIndex),
  label: `${groupLabel(group)} ${index}`,
})

/** Patches neighbouring sources to the targets, in their order. Sources never start over at the group's beginning. */
export function planBlockPatch(
  targets: readonly PatchTarget[],
  group: string,
  start: number,
  groupSize: number,
): BlockPatchPlan {
  const plan: BlockPatchPlan = { changes: [], assigned: [], skipped: 0 }
  for (const [at, target] of targets.entries()) {
    const index = start + at
    const isOff = group === 'OFF'
    if (!isOff && index > groupSize) {
      plan.skipped++
      continue
    }
    plan.changes.push({ key: target.groupKey, value: group })
    if (!isOff) plan.changes.push({ key: target.indexKey, value: index })
    plan.assigned.push({ target, source: sourceIndexLabel(group, index) })
  }
  return plan
}

/** Also the strips that play it as their alt source now, or as half of a stereo pair. */
export function fedBy(values: Readonly<ParamValues>, strips: readonly StripId[], group: string, index: number) {
  const isMono = (values[paramKey(ioId('in', group, index), P.ioMode)] ?? 'M') === 'M'
  const inputs: unknown[] = isMono ? [index] : [index, stereoPartner(index, Number.POSITIVE_INFINITY)]
  const plays = (strip: StripId, alt: boolean) => {
    const { groupKey, indexKey } = channelTarget(strip, '', alt)
    return values[groupKey] === group && inputs.includes(values[indexKey])
  }
  return strips.filter((strip) => plays(strip, false) || (isOnAlt(values, strip) && plays(strip, true)))
}

/** The other half of a stereo pair: 13 goes with 14. The last input of an odd number has none. */
export function stereoPartner(index: number, count: number): number | undefined {
  const partner = index % 2 === 1 ? index + 1 : index - 1
  return partner >= 1 && partner <= count ? partner : undefined
}
