import { groupsInTags, isGroupMember } from './groupTags'
import { isLevelPath, isOn, P, type ParamChange, type ParamDescriptor, type ParamValue, splitParamKey } from './params'

/**
 * By how much a strip or a send gets louder; below 0 when it gets quieter. Switches go by their value alone: the desk may
 * have changed them without our hearing of it.
 */
export function riseOf({ key, value }: ParamChange, held: ParamValue | undefined): number {
  const { path } = splitParamKey(key)
  if (path === P.mute) return isOn(value) ? -1 : 1
  if (path.startsWith('send.') && path.endsWith('.on')) return isOn(value) ? 1 : -1
  return isLevelPath(path) ? Number(value) - Number(held ?? Number.NEGATIVE_INFINITY) : 0
}

/** Gains too, whether of a preamp or an EQ. A group that a strip leaves may be all that keeps it silent. */
export function isLouder({ key, unit }: ParamDescriptor, value: ParamValue, held: ParamValue): boolean {
  if (unit === 'dB') return Number(value) > Number(held)
  if (splitParamKey(key).path === P.tags) return leavesGroup(`${value}`, `${held}`)
  return riseOf({ key, value }, held) > 0
}

const leavesGroup = (tags: string, held: string): boolean =>
  (['dca', 'mgrp'] as const).some((kind) => groupsInTags(held, kind).some((group) => !isGroupMember(tags, kind, group)))
