import { type EntityId, isStripId } from '../../shared/domain/entities'
import {
  isPreampPath,
  P,
  type ParamChange,
  type ParamKey,
  type ParamValue,
  paramKey,
  splitParamKey,
} from '../../shared/domain/params'
import { inputOf } from '../../shared/domain/strips'
import type { ConsoleDriver } from '../protocol/consoleDriver'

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
