import {
  isModelPath,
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
  const own = held([...changed])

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
