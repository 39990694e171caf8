import { useEffect } from 'react'
import type { ParamKey, ParamRange } from '../../../../shared/domain/params'
import { useCanWrite, useHasParam, useNumber } from '../../state/selectors'
import { type ParamDrag, useParamDrag } from '../bound/useParamDrag'
import { useRange } from '../bound/useRange'
import type { CurveHandle } from '../curves/TransferCurve'

/** A parameter that a curve shows, with what a handle for it needs. */
export function useCurveParam(
  param: ParamKey,
  fallback: ParamRange,
  usual: number,
): Pick<CurveHandle, 'value' | 'min' | 'max' | 'drag'> {
  const range = useRange(param, fallback)
  return { value: useNumber(param, usual), min: range.min, max: range.max, drag: useParamDrag(param, range) }
}

/**
 * Whether the curve offers a handle for a parameter: where it has room for one, and to those who may move it.
 * A handle that goes while a finger holds it lets go, or the console's own moves would be ignored from then on.
 */
export function useHandleOffered(param: ParamKey, drag: ParamDrag, hasRoom = true): boolean {
  const exists = useHasParam(param)
  const canWrite = useCanWrite(param)
  const isOffered = exists && canWrite && hasRoom
  // biome-ignore lint/correctness/useExhaustiveDependencies: each render has a new record of the same drag
  useEffect(() => {
    if (!isOffered) drag.end()
  }, [isOffered])
  return isOffered
}
