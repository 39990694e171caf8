import { type EntityId, isStripId, parseIoId } from '../../../../shared/domain/entities'
import { givenMuteGroupName } from '../../../../shared/domain/muteGroups'
import {
  P,
  type ParamDescriptor,
  type ParamKey,
  type ParamPath,
  type ParamValues,
  paramKey,
  splitParamKey,
  talkPath,
} from '../../../../shared/domain/params'
import { shownName } from '../../state/identitySelectors'
import { naturalOrder } from '../../utils/naturalOrder'
import { someNames } from '../../utils/someNames'
import { entityShortLabel, sendTarget } from './paramLabels'

/** A fader on anything but a level would write wrong values, and a toggle on anything but a switch too. */
export type ParamFilter = 'level' | 'bool' | 'any'

/** The settings of each item of the console, the items in the order in which they are offered. */
type ParamItems = ReadonlyMap<EntityId, readonly ParamPath[]>

const FILTERS: Record<ParamFilter, (descriptor: ParamDescriptor) => boolean> = {
  level: ({ range }) => range?.scale === 'fader',
  bool: ({ type }) => type === 'bool',
  any: ({ readOnly }) => !readOnly,
}

const GROUPS = [
  ['ch.', 'Channels'],
  ['aux.', 'Aux'],
  ['bus.', 'Buses'],
  ['main.', 'Mains'],
  ['mtx.', 'Matrices'],
  ['dca.', 'DCAs'],
  ['fx.', 'FX'],
  ['in.', 'Inputs'],
  ['out.', 'Outputs'],
  ['', 'Console'],
] as const

const placeOf = (item: EntityId): number => GROUPS.findIndex(([beginning]) => item.startsWith(beginning))

export const itemGroup = (item: EntityId): string => GROUPS[placeOf(item)]?.[1] ?? ''

export function paramItems(descriptors: Readonly<Record<ParamKey, ParamDescriptor>>, filter: ParamFilter): ParamItems {
  const items = new Map<EntityId, ParamPath[]>()
  const passes = FILTERS[filter]
  for (const key in descriptors) {
    if (!passes(descriptors[key as ParamKey] as ParamDescriptor)) continue
    const { entity, path } = splitParamKey(key as ParamKey)
    const settings = items.get(entity)
    if (settings) settings.push(path)
    else items.set(entity, [path])
  }
  return new Map([...items].sort(([a], [b]) => placeOf(a) - placeOf(b) || naturalOrder(a, b)))
}

/** What buttons are made for: without them first, talkback's switch stands behind all places that it can reach. */
const PRESSED_FIRST: readonly ParamPath[] = [P.fader, P.mute, P.solo, talkPath('A', 'on'), talkPath('B', 'on')]

const rankOf = (path: ParamPath): number => {
  const place = PRESSED_FIRST.indexOf(path)
  return place < 0 ? PRESSED_FIRST.length : place
}

export const inOrderOfUse = (paths: readonly ParamPath[]): ParamPath[] =>
  [...paths].sort((a, b) => rankOf(a) - rankOf(b) || naturalOrder(a, b))

/** A setting's path, with the desk's own name for it, or that of the bus, where people search by that. */
export function settingLabel(path: ParamPath, values: Readonly<ParamValues>): string {
  const [, channel] = /^talk\.(.)\.on$/.exec(path) ?? []
  const target = sendTarget(path)
  const name = channel ? `Talkback ${channel}` : target && shownName(values, target)
  return name ? `${path} · ${name}` : path
}

export const itemsLabel = (items: readonly EntityId[], values: Readonly<ParamValues>): string =>
  someNames(items.map((item) => itemLabel(item, values)))

export function itemLabel(item: EntityId, values: Readonly<ParamValues>): string {
  if (item === 'sys') return 'Console · talkback, solo, monitors'
  if (item.startsWith('mgrp.')) {
    const name = givenMuteGroupName(values[paramKey(item, P.name)])
    return `${item.replace('mgrp.', 'Mute group ')}${name ? ` · ${name}` : ''}`
  }
  const point = parseIoId(item)
  const label = point
    ? `${point.direction === 'in' ? 'Input' : 'Output'} ${point.group.replace(/^\$/, '')} ${point.index}`
    : entityShortLabel(item)
  const name = isStripId(item) ? shownName(values, item) : point && values[paramKey(item, P.name)]
  return typeof name === 'string' && name !== '' && name !== label ? `${label} · ${name}` : label
}
