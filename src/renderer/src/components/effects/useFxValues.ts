import { useMemo } from 'react'
import { fxId } from '../../../../shared/domain/entities'
import { fxParamPath, paramKey } from '../../../../shared/domain/params'
import type { FxModelSpec } from '../../../../shared/fx/records'
import { useParams } from '../../state/selectors'
import type { FxValues } from './shapes/fxValues'

/** What the slot's parameters hold, by token. The same record until one of them changes. */
export function useFxValues(slot: number, spec: FxModelSpec | undefined): FxValues {
  const keys = useMemo(
    () => (spec?.params ?? []).map(({ token }) => paramKey(fxId(slot), fxParamPath(token))),
    [slot, spec],
  )
  const values = useParams(keys)
  return useMemo(
    () => Object.fromEntries((spec?.params ?? []).map(({ token }, i) => [token, values[i]])),
    [spec, values],
  )
}
