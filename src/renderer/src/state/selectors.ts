import { useMemo, useRef } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { type StripId, type StripKind, stripIds } from '../../../shared/domain/entities'
import {
  EQ_BANDS,
  type EqBand,
  eqBandPath,
  isOn,
  P,
  type ParamKey,
  type ParamValue,
  type ParamValues,
  paramKey,
} from '../../../shared/domain/params'
import {
  type MixStripModel,
  type ParamLookup,
  projectMixStrip,
  projectStripBase,
  type StripBase,
} from '../../../shared/domain/strips'
import type { AccessRequest } from '../../../shared/permissions/permissions'
import { type ParamDescriptors, useConsoleStore } from './consoleStore'
import { useSessionStore } from './sessionStore'

export const useParam = (key: ParamKey): ParamValue | undefined => useConsoleStore(({ values }) => values[key])

/** Several values at once, in the order of the keys. The list is the same one until one of them changes. */
export function useParams(keys: readonly ParamKey[]): readonly (ParamValue | undefined)[] {
  const given = useRef<readonly (ParamValue | undefined)[]>([])
  // Asked at every change of the console, by dozens of small pictures on a mixer: it makes nothing unless it must.
  return useConsoleStore(({ values }) => {
    const same =
      given.current.length === keys.length && keys.every((key, at) => Object.is(given.current[at], values[key]))
    if (!same) given.current = keys.map((key) => values[key])
    return given.current
  })
}

export function useNumber(key: ParamKey, fallback = 0): number {
  const value = useParam(key)
  return typeof value === 'number' ? value : fallback
}

export const useBool = (key: ParamKey): boolean => useConsoleStore(({ values }) => isOn(values[key]))

export function useString(key: ParamKey, fallback = ''): string {
  const value = useParam(key)
  return typeof value === 'string' ? value : fallback
}

export const useHasParam = (key: ParamKey): boolean =>
  useConsoleStore(({ values, descriptors }) => key in descriptors || key in values)

/** Whether the console lacks a parameter. Until one has told what it has, nobody knows. */
export const useIsMissing = (key: ParamKey): boolean =>
  useConsoleStore(({ descriptors }) => !(key in descriptors) && paramKey('ch.1', P.fader) in descriptors)

/** The texts that the console takes for a parameter; none where it lists none. */
export const useChoices = (key: ParamKey): readonly string[] =>
  useConsoleStore(({ descriptors }) => descriptors[key]?.enumValues) ?? NO_CHOICES

const NO_CHOICES: readonly string[] = []

export function useStripIds(kind: StripKind): readonly StripId[] {
  const count = useConsoleStore(({ topology }) => topology?.strips[kind] ?? 0)
  return useMemo(() => stripIds(kind, count), [kind, count])
}

export const useFxSlots = (): number => useConsoleStore(({ topology }) => topology?.fxSlots ?? 0)

/** None for who doesn't see them: he could put a microphone under a fader that none of his pages has. */
export function useDcaCount(): number {
  const count = useConsoleStore(({ topology }) => topology?.strips.dca ?? 0)
  const kinds = useSessionStore(({ policy }) => policy.scope.visibleKinds)
  return kinds === 'all' || kinds.includes('dca') ? count : 0
}

export const useMuteGroupCount = (): number => useConsoleStore(({ topology }) => topology?.muteGroups ?? 0)

export interface StripFeatures {
  eqBands: readonly EqBand[]
  hasGate: boolean
  hasDyn: boolean
  hasFilter: boolean
  hasSource: boolean
  hasPreamp: boolean
  /** The mixes that the strip can be sent to, in the console's order. */
  sendTargets: readonly StripId[]
}

/** What a strip offers. The console's own list of parameters tells, never its model. */
export function useStripFeatures(strip: StripId): StripFeatures {
  const descriptors = useConsoleStore((console) => console.descriptors)
  return useMemo(() => stripFeatures(descriptors, strip), [descriptors, strip])
}

export function stripFeatures(descriptors: Readonly<ParamDescriptors>, strip: StripId): StripFeatures {
  const has = (path: string) => paramKey(strip, path) in descriptors
  return {
    eqBands: EQ_BANDS.filter((band) => has(eqBandPath(band, 'gain'))),
    hasGate: has(P.gateOn),
    hasDyn: has(P.dynOn),
    hasFilter: has(P.lowCutOn),
    hasSource: has(P.inputSourceGroup),
    hasPreamp: has(P.preampGain),
    sendTargets: sendTargetsOf(descriptors).get(strip) ?? [],
  }
}

export const useStripBase = (strip: StripId): StripBase =>
  useConsoleStore(useShallow(({ values }) => projectStripBase(strip, lookUpIn(values))))

export const useMixStrip = (strip: StripId): MixStripModel =>
  useConsoleStore(useShallow(({ values }) => projectMixStrip(strip, lookUpIn(values))))

export const useCan = (request: AccessRequest): boolean => useSessionStore((session) => session.can(request))

export const useCanWrite = (key: ParamKey): boolean => useSessionStore((session) => session.canWrite(key))

export const lookUpIn =
  (values: Readonly<ParamValues>): ParamLookup =>
  (key) =>
    values[key]

type SendTargets = ReadonlyMap<string, readonly StripId[]>

const SEND_LEVEL = /^([^/]+)\/send\.(.+)\.level$/
const targetsByDescriptors = new WeakMap<Readonly<ParamDescriptors>, SendTargets>()

/** Found for all strips in one walk: a mixer page asks for each of its strips, and there are 17,000 keys. */
function sendTargetsOf(descriptors: Readonly<ParamDescriptors>): SendTargets {
  const known = targetsByDescriptors.get(descriptors)
  if (known) return known
  const targets = new Map<string, StripId[]>()
  for (const key in descriptors) {
    const [, strip, target] = SEND_LEVEL.exec(key) ?? []
    if (!strip || !target) continue
    const ofStrip = targets.get(strip)
    if (ofStrip) ofStrip.push(target as StripId)
    else targets.set(strip, [target as StripId])
  }
  targetsByDescriptors.set(descriptors, targets)
  return targets
}
