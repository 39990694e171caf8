import { type EntityId, ioId, isStripId, mgrpId, type StripId, stripKindOf } from '../../shared/domain/entities'
import { groupsInTags } from '../../shared/domain/groupTags'
import {
  isPatchPath,
  P,
  type ParamChange,
  type ParamKey,
  type ParamValue,
  paramKey,
  splitParamKey,
} from '../../shared/domain/params'
import { hasAllStrips, type PermissionPolicy } from '../../shared/permissions/permissions'
import { tunedBy } from './recallEffects'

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
  const { strips, sendTargets, visibleKinds } = policy.scope
  const isOwn = (strip: StripId) =>
    (strips === 'all' || strips.includes(strip)) &&
    (visibleKinds === 'all' || visibleKinds.includes(stripKindOf(strip)))

  const brought = new Map(changes.map(({ key, value }) => [key, value]))
  const next = (key: ParamKey) => brought.get(key) ?? held(key)
  const inputs = new Set<EntityId>()
  for (const { key } of changes) {
    const { entity, path } = splitParamKey(key)
    if (!isPatchPath(path) || !isStripId(entity) || !isOwn(entity)) continue
    const group = paramKey(entity, P.inputSourceGroup)
    const index = paramKey(entity, P.inputSourceIndex)
    for (const get of [held, next]) {
      const [socket, place] = [`${get(group)}`, Number(get(index))]
      const input = ioId('in', socket, place)
      inputs.add(input)
      // The halves of a pair are set together.
      const isPaired = [held, next].some((either) => STEREO.has(either(paramKey(input, P.ioMode))))
      if (isPaired) inputs.add(ioId('in', socket, place % 2 === 0 ? place - 1 : place + 1))
    }
  }
  // A mute group is his where it holds nobody else's strips.
  const [ownGroups, othersGroups] = [new Set<EntityId>(), new Set<EntityId>()]
  for (const { key } of changes) {
    const { entity, path } = splitParamKey(key)
    if (path !== P.tags || !isStripId(entity)) continue
    for (const tags of [held(key), next(key)]) {
      for (const group of groupsInTags(`${tags}`, 'mgrp')) (isOwn(entity) ? ownGroups : othersGroups).add(mgrpId(group))
    }
  }
  for (const group of othersGroups) ownGroups.delete(group)

  return (key) => {
    const { entity, path } = splitParamKey(key)
    // A send belongs to the mix that it feeds: a musician's own is set whole. The mains are nobody's own.
    const isOwnMix = path.startsWith('send.') && !path.startsWith('send.main.') && sendTargets !== 'all'
    if (isStripId(entity)) return isOwn(entity) || isOwnMix
    if (entity.startsWith('mgrp.')) return ownGroups.has(entity)
    if (!entity.startsWith('fx.')) return inputs.has(entity)
    const host = tunedBy(entity, held)
    return !host || isOwn(host)
  }
}
