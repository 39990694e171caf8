import { isStripId, parseIoId } from '../../../../shared/domain/entities'
import { P, type ParamValues, paramKey, splitParamKey } from '../../../../shared/domain/params'
import { isInternalGroup } from '../../../../shared/domain/sourceGroups'
import { numberedName } from '../../state/identitySelectors'
import { someNames } from '../../utils/someNames'
import { groupLabel, inputSourceEntity, type PatchTarget, sourceIndexLabel } from './patching'

type Point = Pick<PatchTarget, 'groupKey' | 'indexKey'>

/**
 * What these outputs no longer play once they have the sources from `start` on: "Takes MAIN 1 · PA off Local 1, 2; BUS 3 off
 * Local 5." Nothing for strips.
 */
export function takenOff(values: Values, points: readonly Point[], group: string, start: number): string {
  const taken = points.flatMap(({ groupKey, indexKey }, at) => {
    const output = parseIoId(splitParamKey(groupKey).entity)
    const from = `${values[groupKey] ?? 'OFF'}`
    const source = sourceName(values, from, Number(values[indexKey]))
    const isTaken = output && from !== 'OFF' && source !== sourceName(values, group, start + at)
    return isTaken ? [{ output, source, kind: NAMED_FIRST.find((kind) => kind === from) }] : []
  })
  const parts = [...NAMED_FIRST, undefined].flatMap((kind) => {
    const alike = taken.filter((each) => each.kind === kind)
    const [first] = alike
    if (!first) return []
    const sources = [...new Set(alike.map(({ source }) => source))]
    const outputs = alike.map(({ output }) => `${output.index}`)
    return [`${someNames(sources)} off ${groupLabel(first.output.group)} ${someNames(outputs)}`]
  })
  return parts.length > 0 ? `Takes ${parts.join('; ')}.` : ''
}

/** A mix by its strip, "BUS 3 · Wedge Vox", and an input by its place and name, "AES50 A 1 · Ines". */
export function sourceName(values: Values, group: string, index: number): string {
  const mix = `${group.toLowerCase()}.${Math.ceil(index / 2)}`
  if (isInternalGroup(group) && isStripId(mix)) return numberedName(values, mix)
  const source = sourceIndexLabel(group, index)
  const input = inputSourceEntity(group, index)
  const name = input && values[paramKey(input, P.name)]
  return name && name !== source ? `${source} · ${name}` : source
}

type Values = Readonly<ParamValues>

/** Behind them are the PA, delay towers and the stream. */
const NAMED_FIRST = ['MAIN', 'MTX']
