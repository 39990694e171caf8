import { type EntityId, ioId, isStripId, type StripId, type StripKind, stripKindOf } from './entities'
import {
  FADER_MIN_DB,
  isOn,
  P,
  type ParamKey,
  type ParamPath,
  type ParamValue,
  paramKey,
  splitParamKey,
} from './params'

/** Whatever state the caller holds: a store, the cache, the values of a key. */
export type ParamLookup = (key: ParamKey) => ParamValue | undefined

export interface StripBase {
  id: StripId
  kind: StripKind
  /** The name that the console shows. */
  name: string
  /** The colour that the console shows. */
  color: number
  /** dB */
  fader: number
  mute: boolean
}

export interface MixStripModel extends StripBase {
  pan: number
  solo: boolean
}

export function projectStripBase(id: StripId, get: ParamLookup): StripBase {
  return {
    id,
    kind: stripKindOf(id),
    name: shownStripName(id, get),
    color: shownStripColor(id, get),
    fader: numberAt(id, P.fader, get) ?? FADER_MIN_DB,
    mute: isOn(get(paramKey(id, P.mute))),
  }
}

export function projectMixStrip(id: StripId, get: ParamLookup): MixStripModel {
  return {
    ...projectStripBase(id, get),
    pan: numberAt(id, P.pan, get) ?? 0,
    solo: isOn(get(paramKey(id, P.solo))),
  }
}

/** The name that the console shows: with custom link on, the name of the strip's input source. */
export function shownStripName(id: StripId, get: ParamLookup): string {
  const own = textAt(id, P.name, get) ?? ''
  const shown = textAt(id, P.shownName, get)
  if (shown) return shown
  if (shown === undefined) return own // an offline copy from before it was read
  // A linked strip whose source has no name stays blank, as on the console. But without a source there
  // is no name to take, and the console shows nothing although the strip has a name.
  const group = textAt(id, P.inputSourceGroup, get)
  const hasSource = group !== undefined && group !== '' && group !== 'OFF'
  return isOn(get(paramKey(id, P.customLink))) && hasSource ? '' : own
}

/** The number of the colour that the console shows. */
export const shownStripColor = (id: StripId, get: ParamLookup): number =>
  numberAt(id, P.shownColor, get) ?? numberAt(id, P.color, get) ?? 1

const IDENTITY: ReadonlySet<ParamPath> = new Set([P.name, P.color, P.icon])

/**
 * The key that changes what the console shows: a linked strip shows the name, colour and icon of its input source. Any other
 * parameter keeps its own.
 */
export function identityKey(own: ParamKey, get: ParamLookup, isKnown: (key: ParamKey) => boolean): ParamKey {
  const { entity, path } = splitParamKey(own)
  if (!IDENTITY.has(path) || !isStripId(entity) || !isOn(get(paramKey(entity, P.customLink)))) return own
  const group = get(paramKey(entity, P.inputSourceGroup))
  const index = get(paramKey(entity, P.inputSourceIndex))
  if (typeof group !== 'string' || group === '' || group === 'OFF') return own
  if (typeof index !== 'number' || index <= 0) return own
  const source = paramKey(ioId('in', group, index), path)
  return isKnown(source) ? source : own
}

/** The input that a strip is patched to. */
export const inputOf = (id: StripId, get: ParamLookup): EntityId =>
  ioId('in', `${get(paramKey(id, P.inputSourceGroup))}`, Number(get(paramKey(id, P.inputSourceIndex))))

function numberAt(id: StripId, path: ParamPath, get: ParamLookup): number | undefined {
  const value = get(paramKey(id, path))
  return typeof value === 'number' ? value : undefined
}

function textAt(id: StripId, path: ParamPath, get: ParamLookup): string | undefined {
  const value = get(paramKey(id, path))
  return typeof value === 'string' ? value : undefined
}
