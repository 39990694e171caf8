import {
  isModelPath,
  isPatchPath,
  isPreampPath,
  type ParamChange,
  type ParamDescriptor,
  type ParamKey,
  type ParamValue,
  splitParamKey,
} from '../../shared/domain/params'
import { familyBelow } from '../services/ConsoleSetter'

interface ValuesBefore {
  /** What takes these changes back. */
  previous: ParamChange[]
  /** Changes that nothing takes back: nobody knows what was there. */
  unknown: number
}

/** More is lost than what is changed: a newly loaded model sets everything beneath it anew. */
export function valuesBefore(
  changes: readonly ParamChange[],
  value: (key: ParamKey) => ParamValue | undefined,
  descriptors: () => readonly ParamDescriptor[],
): ValuesBefore {
  const changed = new Set(changes.map(({ key }) => key))
  // Gain and 48 V belong to the socket. Those of the new one were never read here, and the old one keeps its own.
  const patched = new Set([...changed].filter((key) => isPatchPath(pathOf(key))).map(entityOf))
  const isUnread = (key: ParamKey) => isPreampPath(pathOf(key)) && patched.has(entityOf(key))
  const own = held([...changed].filter((key) => !isUnread(key)))

  const families = [...changed].filter((key) => isModelPath(pathOf(key))).map(familyBelow)
  const isLost = ({ key, readOnly }: ParamDescriptor) =>
    !readOnly && !changed.has(key) && families.some((family) => key.startsWith(family)) && !LASTING.test(pathOf(key))
  const beneath = (families.length > 0 ? descriptors() : []).filter(isLost).map(({ key }) => key)
  return { previous: [...own, ...held(beneath)], unknown: changed.size - own.length }

  function held(keys: readonly ParamKey[]): ParamChange[] {
    return keys.flatMap((key) => {
      const before = value(key)
      return before === undefined ? [] : [{ key, value: before }]
    })
  }
}

/** What a gate, an EQ or a compressor keeps whatever its model. */
const LASTING = /^(gate|eq|dyn)\.(on$|sc\.|xo\.)/

const pathOf = (key: ParamKey) => splitParamKey(key).path
const entityOf = (key: ParamKey) => splitParamKey(key).entity
