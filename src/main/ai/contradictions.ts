import type { ConsoleTopology } from '../../shared/domain/console'
import { isStripId } from '../../shared/domain/entities'
import {
  isPreampPath,
  P,
  type ParamKey,
  type ParamPath,
  type ParamValue,
  splitParamKey,
} from '../../shared/domain/params'
import { sourceGroupSize } from '../../shared/domain/sourceGroups'
import { inputOf, type ParamLookup } from '../../shared/domain/strips'
import { isInsertSlot, namedSlot } from '../../shared/fx/inserts'
import { sameValue } from '../../shared/utils/sameValue'

/** Values that each read well, but that the console doesn't have, or can't hold together: it would say that it took them. */
export function contradictions(
  asked: ReadonlyMap<ParamKey, ParamValue>,
  held: ParamLookup,
  topology: ConsoleTopology | undefined,
  /** Where a strip's name, colour and icon are set. */
  shownAt: (key: ParamKey) => ParamKey,
): string[] {
  const then: ParamLookup = (key) => asked.get(key) ?? held(key)
  const problems = new Set<string>()
  /** By what can only be set once: who has set it first, and to what. */
  const taken = new Map<string, { key: ParamKey; value: ParamValue }>()
  for (const [key, value] of asked) {
    const problem = sourceProblem(key, then, topology) ?? slotProblem(key, value, topology)
    if (problem) problems.add(problem)
    const single = singleOf(key, value, then, shownAt)
    if (!single) continue
    const first = taken.get(single.name)
    if (!first) taken.set(single.name, { key, value: single.value })
    else if (!sameValue(first.value, single.value))
      problems.add(`${key}: ${first.key} sets ${single.name} already, and there is only one`)
  }
  return [...problems]
}

const SOURCES: readonly { group: ParamPath; index: ParamPath }[] = [
  { group: P.inputSourceGroup, index: P.inputSourceIndex },
  { group: P.inputAltSourceGroup, index: P.inputAltSourceIndex },
  { group: P.outputSourceGroup, index: P.outputSourceIndex },
]

/** Also a group alone can leave a strip without a source: its old number may be beyond the new one's last. */
function sourceProblem(key: ParamKey, then: ParamLookup, topology: ConsoleTopology | undefined): string | undefined {
  const { entity, path } = splitParamKey(key)
  const source = SOURCES.find(({ group, index }) => path === group || path === index)
  if (!source) return undefined
  const group = `${then(`${entity}/${source.group}`)}`
  const index = then(`${entity}/${source.index}`)
  const size = sourceGroupSize(group, topology)
  const isThere = size === 0 || index === undefined || (Number(index) >= 1 && Number(index) <= size)
  return isThere ? undefined : `${entity}/${source.index}: ${index} is outside 1..${size}, all that ${group} has`
}

function slotProblem(key: ParamKey, value: ParamValue, topology: ConsoleTopology | undefined): string | undefined {
  if (!isInsertSlot(key) || !topology || value === 'NONE') return undefined
  return (namedSlot(value) ?? Number.POSITIVE_INFINITY) <= topology.fxSlots
    ? undefined
    : `${key}: "${value}" is not one of NONE, FX1 to FX${topology.fxSlots}`
}

/** Strips that play the same input share its preamp, linked ones its name, and an effect works in one insert at a time. */
function singleOf(
  key: ParamKey,
  value: ParamValue,
  then: ParamLookup,
  shownAt: (key: ParamKey) => ParamKey,
): { name: string; value: ParamValue } | undefined {
  if (isInsertSlot(key)) return namedSlot(value) ? { name: `${value}`, value: key } : undefined
  const { entity, path } = splitParamKey(key)
  if (!isPreampPath(path)) return { name: shownAt(key), value }
  return { name: `${isStripId(entity) ? inputOf(entity, then) : entity}/${path}`, value }
}
