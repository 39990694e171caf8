import { altInputOf } from '../../../shared/domain/altSources'
import { ALL_STRIPS } from '../../../shared/domain/console'
import {
  type EntityId,
  ioId,
  isStripId,
  mgrpId,
  parseFxIndex,
  parseIoId,
  type StripId,
  stripKindOf,
} from '../../../shared/domain/entities'
import { groupsInTags } from '../../../shared/domain/groupTags'
import { HALL } from '../../../shared/domain/outlets'
import {
  isPreampPath,
  P,
  type ParamChange,
  type ParamKey,
  type ParamValue,
  paramKey,
  splitParamKey,
} from '../../../shared/domain/params'
import { inputOf } from '../../../shared/domain/strips'
import { hostOf, namedSlot } from '../../../shared/fx/inserts'
import { accessRequestForParam, hasAllStrips, type PermissionPolicy } from '../../../shared/permissions/permissions'

const STEREO = new Set<ParamValue | undefined>(['ST', 'M/S'])

type Held = (key: ParamKey) => ParamValue | undefined

/**
 * What a scene may set for somebody who has some strips only. By hand he may also use what all share: mute groups, inputs,
 * outputs, everybody's sends. But a scene that he saved yesterday would open the house's microphones by them, and put his
 * singer's name on the compere's.
 */
export function ownPart(
  policy: PermissionPolicy,
  changes: readonly ParamChange[],
  held: Held,
): (key: ParamKey) => boolean {
  if (hasAllStrips(policy)) return () => true
  const { strips, sendTargets } = policy.scope
  const isOwn = (strip: StripId) => isOwnStrip(policy, strip)

  const brought = new Map(changes.map(({ key, value }) => [key, value]))
  const next = (key: ParamKey) => brought.get(key) ?? held(key)
  /** An effect that works on another's strip, and an insert that would take it from there: the PA needs its EQ. */
  const isOthersEffect = (key: ParamKey) => {
    const { entity, path } = splitParamKey(key)
    const [insert] = /^insert\.(pre|post)\./.exec(path) ?? []
    const slot = insert ? namedSlot(next(`${entity}/${insert}slot`)) : parseFxIndex(entity)
    const host = slot && hostOf(slot, held)?.strip
    return host ? !isOwn(host) : false
  }
  const both = [held, next]
  const own = { inputs: new Set<EntityId>(), groups: new Set<EntityId>() }
  const others = { inputs: new Set<EntityId>(), groups: new Set<EntityId>() }
  for (const strip of ALL_STRIPS) {
    const { inputs, groups } = isOwn(strip) ? own : others
    // What the scene held for others stays away from them.
    for (const get of isOwn(strip) ? both : [held]) {
      for (const input of inputsOf(strip, get, both)) inputs.add(input)
      for (const group of groupsInTags(`${get(paramKey(strip, P.tags))}`, 'mgrp')) groups.add(mgrpId(group))
    }
  }

  // Whoever runs the desk, but doesn't see all of it, gets what all share as the scene has it. But an input that only hidden
  // strips play is theirs: they may show its name.
  if (strips === 'all') {
    const isHidden = (entity: EntityId) => others.inputs.has(entity) && !own.inputs.has(entity)
    return (key) => !isOthersEffect(key) && !isHidden(splitParamKey(key).entity)
  }

  // A send belongs to the mix that it feeds: a musician's own is set whole. A guest has the PA to bring his microphone into
  // it, and must not take others along, even with its fader. But who has another main's, or no strip at all, mixes that, as
  // for the stream.
  const isHisToMix = (mix: StripId) =>
    stripKindOf(mix) !== 'main' || (mix !== HALL && (strips.length === 0 || isOwn(mix)))

  return (key) => {
    if (isOthersEffect(key)) return false
    const { entity, path } = splitParamKey(key)
    if (isStripId(entity)) {
      const { sendTarget } = accessRequestForParam(key)
      const isOwnMix = sendTarget !== undefined && sendTargets !== 'all' && isHisToMix(sendTarget)
      // The compere's microphone may share his input, and would get his gain.
      const isShared = isPreampPath(path) && both.some((get) => others.inputs.has(inputOf(entity, get)))
      return (isOwn(entity) && !isShared) || isOwnMix
    }
    if (entity.startsWith('mgrp.')) return own.groups.has(entity) && !others.groups.has(entity)
    // Its room is everybody's who sends to it.
    if (entity.startsWith('fx.')) return true
    return own.inputs.has(entity) && !others.inputs.has(entity)
  }
}

export const isOwnStrip = ({ scope: { strips, visibleKinds } }: PermissionPolicy, strip: StripId): boolean =>
  (strips === 'all' || strips.includes(strip)) && (visibleKinds === 'all' || visibleKinds.includes(stripKindOf(strip)))

/** The main one and the alt source. The halves of a pair are set together. */
function inputsOf(strip: StripId, get: Held, both: readonly Held[]): EntityId[] {
  return [inputOf(strip, get), altInputOf(strip, get) ?? []].flat().flatMap((input) => {
    const point = parseIoId(input)
    if (!point || !both.some((either) => STEREO.has(either(paramKey(input, P.ioMode))))) return [input]
    return [input, ioId('in', point.group, point.index % 2 === 0 ? point.index - 1 : point.index + 1)]
  })
}
