import { altInputOf } from '../../../shared/domain/altSources'
import { ALL_STRIPS } from '../../../shared/domain/console'
import { type EntityId, isInputStrip, isStripId } from '../../../shared/domain/entities'
import {
  isPreampPath,
  P,
  type ParamChange,
  type ParamKey,
  type ParamValue,
  paramKey,
  splitParamKey,
} from '../../../shared/domain/params'
import type { SceneScope } from '../../../shared/domain/scenes'
import { inputOf } from '../../../shared/domain/strips'
import type { ConsoleDriver } from '../../protocol/consoleDriver'

type Held = (key: ParamKey) => ParamValue | undefined

/**
 * The inputs that no strip plays now, and that a reset gives to one: it sets their gain and 48 V, which no other scene than
 * the one from before it holds.
 */
export function idleInputs(reset: ReadonlyMap<ParamKey, ParamValue>, held: Held): EntityId[] {
  const strips = [...reset.keys()]
    .map(splitParamKey)
    .flatMap(({ entity, path }) => (path === P.inputSourceGroup && isStripId(entity) ? entity : []))
  const played = new Set(strips.map((strip) => inputOf(strip, held)))
  return strips.map((strip) => inputOf(strip, (key) => reset.get(key))).filter((input) => !played.has(input))
}

/** The understudies' microphones: a strip's own gain and 48 V are those of its main input. */
export function altInputs({ sections, strips }: SceneScope, held: Held): EntityId[] {
  if (!sections.includes('preamp')) return []
  const chosen = strips === 'all' ? INPUTS : strips.filter(isInputStrip)
  return [...new Set(chosen.flatMap((strip) => altInputOf(strip, held) ?? []))]
}

/**
 * Leaves out the gain and 48 V of inputs that these strips no longer have as alt sources: somebody else may have plugged his
 * ribbon microphone in there. Those that a reset once gave to a strip go with the whole patch.
 */
export function withoutStrangers(changes: readonly ParamChange[], scope: SceneScope, held: Held): ParamChange[] {
  const brought = new Map(changes.map(({ key, value }) => [key, value]))
  const then: Held = (key) => brought.get(key) ?? held(key)
  const alts = new Set(altInputs(scope, then))
  const played = new Set(INPUTS.map((strip) => inputOf(strip, then)))
  const isWholePatch = scope.strips === 'all' && scope.sections.includes('routing')
  return changes.filter(({ key }) => {
    const { entity, path } = splitParamKey(key)
    return !isPreampPath(path) || isStripId(entity) || alts.has(entity) || (isWholePatch && !played.has(entity))
  })
}

export function preampsOf(inputs: readonly EntityId[], held: Held): [ParamKey, ParamValue][] {
  const keys = inputs.flatMap((input) => [paramKey(input, P.preampGain), paramKey(input, P.preampPhantom)])
  return keys.flatMap((key): [ParamKey, ParamValue][] => {
    const value = held(key)
    return value === undefined ? [] : [[key, value]]
  })
}

/** Each session has to reach them anew before these changes can be written or compared. */
export function reachIdleInputs(driver: ConsoleDriver, changes: readonly ParamChange[]): Promise<void> {
  const inputs = changes
    .map(({ key }) => splitParamKey(key))
    .flatMap(({ entity, path }) => (isPreampPath(path) && !isStripId(entity) ? entity : []))
  return driver.reachInputs([...new Set(inputs)])
}

const INPUTS = ALL_STRIPS.filter(isInputStrip)
