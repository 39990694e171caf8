import { useMemo } from 'react'
import type { StripId } from '../../../shared/domain/entities'
import { type ParamPath, type ParamValue, paramKey } from '../../../shared/domain/params'
import { useParams } from './selectors'

/** Reads a value of one strip. */
export type ReadPath = (path: ParamPath) => ParamValue | undefined

/** Many values of a strip at once. The function is the same one until one of them changes. */
export function useStripValues(strip: StripId, paths: readonly ParamPath[]): ReadPath {
  const keys = useMemo(() => paths.map((path) => paramKey(strip, path)), [strip, paths])
  const values = useParams(keys)
  return useMemo(() => {
    const byPath = new Map(paths.map((path, at) => [path, values[at]]))
    return (path) => byPath.get(path)
  }, [paths, values])
}
