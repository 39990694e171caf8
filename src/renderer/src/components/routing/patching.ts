import { isOnAlt } from '../../../../shared/domain/altSources'
import { ALL_STRIPS, type ConsoleTopology } from '../../../../shared/domain/console'
import { type IoId, ioId, isInputStrip, isStripId, type StripId } from '../../../../shared/domain/entities'
import { P, type ParamChange, type ParamKey, type ParamValues, paramKey } from '../../../../shared/domain/params'
import { isInternalGroup } from '../../../../shared/domain/sourceGroups'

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

export function sourceIndexLabel(group: string, index: number): string {
  if (group === 'OFF') return groupLabel(group)
  if (!isInternalGroup(group)) return `${groupLabel(group)} ${index}`
  return `${groupLabel(group)} ${Math.ceil(index / 2)} ${index % 2 === 1 ? 'L' : 'R'}`
}

/** Without the group, which stands beside it: "3 L", "12". */
export const sourceNumberLabel = (group: string, index: number): string =>
  sourceIndexLabel(group, index).slice(groupLabel(group).length + 1)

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

/** Every output of these groups. */
export const outputTargets = (sizes: ConsoleTopology['outputGroups'] = {}): PatchTarget[] =>
  Object.entries(sizes).flatMap(([group, size]) => Array.from({ length: size }, (_, at) => outputTarget(group, at + 1)))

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

/** The strips that play one of these inputs. */
export function fedBy(values: Values, group: string, inputs: readonly number[]): StripId[] {
  const sources = sourcesWith(values, group, inputs)
  return INPUT_STRIPS.filter((strip) => playsOneOf(values, strip, sources))
}

/** The strips that play what one of these has as its input, themselves among them. */
export function playingInputsOf(strips: readonly StripId[], values: Values): StripId[] {
  const groupOf = (strip: StripId) => `${values[paramKey(strip, P.inputSourceGroup)]}`
  const inputsIn = (group: string) =>
    strips
      .filter((strip) => groupOf(strip) === group)
      .map((strip) => Number(values[paramKey(strip, P.inputSourceIndex)]))
  const groups = [...new Set(strips.map(groupOf))]
  // One may play an input of each, by its alt source.
  return [...new Set(groups.flatMap((group) => fedBy(values, group, inputsIn(group))))]
}

/** Those outputs that play one of these inputs past the mixes: what mutes its strip may not silence it there. */
export function outputsFedBy(
  values: Values,
  outputs: readonly PatchTarget[],
  group: string,
  inputs: readonly number[],
): PatchTarget[] {
  const sources = sourcesWith(values, group, inputs)
  return outputs.filter((output) => sources.has(sourceAt(values, output)))
}

type Values = Readonly<ParamValues>

const INPUT_STRIPS = ALL_STRIPS.filter(isInputStrip)

/**
 * All sources that bring one of these inputs, as "LCL 7": also the other half of a stereo pair, and the user signals that
 * are taken from it or from a strip that plays it.
 */
function sourcesWith(values: Values, group: string, inputs: readonly number[]): ReadonlySet<string> {
  const isMono = (input: number) => (values[paramKey(ioId('in', group, input), P.ioMode)] ?? 'M') === 'M'
  const sources = new Set<string>()
  if (group === 'OFF') return sources
  for (const input of inputs) {
    sources.add(`${group} ${input}`)
    if (!isMono(input)) sources.add(`${group} ${stereoPartner(input, Number.POSITIVE_INFINITY)}`)
  }
  for (let user = 1; ; user++) {
    const signal = ioId('in', 'USR', user)
    const from = values[paramKey(signal, P.userSignalGroup)]
    if (from === undefined) return sources
    const index = values[paramKey(signal, P.userSignalIndex)]
    const strip = `${from}.${index}`.toLowerCase()
    const hasInput = isStripId(strip) ? playsOneOf(values, strip, sources) : sources.has(`${from} ${index}`)
    if (hasInput) sources.add(`USR ${user}`)
  }
}

const playsOneOf = (values: Values, strip: StripId, sources: ReadonlySet<string>): boolean =>
  sources.has(sourceAt(values, channelTarget(strip, ''))) ||
  (isOnAlt(values, strip) && sources.has(sourceAt(values, channelTarget(strip, '', true))))

const sourceAt = (values: Values, { groupKey, indexKey }: PatchTarget) => `${values[groupKey]} ${values[indexKey]}`

/** The other half of a stereo pair: 13 goes with 14. The last input of an odd number has none. */
export function stereoPartner(index: number, count: number): number | undefined {
  const partner = index % 2 === 1 ? index + 1 : index - 1
  return partner >= 1 && partner <= count ? partner : undefined
}
