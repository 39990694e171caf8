import { useShallow } from 'zustand/react/shallow'
import type { StripId } from '../../../../shared/domain/entities'
import { type ParamPath, paramKey } from '../../../../shared/domain/params'
import { useConsoleStore } from '../../state/consoleStore'
import { isPassFilter } from '../eq/eqMath'
import { EQ_FILTER_LABELS } from '../eq/eqTypes'
import { filterSpec, type StripFilter } from '../eq/stripFilters'

/** What kind of filter a band is set to be, and what can be set on it therefore. Its values don't matter here. */
export const useFilterKind = (strip: StripId, filter: StripFilter) =>
  useConsoleStore(
    useShallow(({ values }) => {
      const { type, slopeDb } = filterSpec(filter, (path: ParamPath) => values[paramKey(strip, path)])
      const isCut = isPassFilter(type)
      return {
        typeLabel: EQ_FILTER_LABELS[type],
        isCut,
        gain: isCut ? undefined : filter.gain,
        // The steepness of a cut leaves no room for a Q.
        q: isCut && slopeDb ? undefined : filter.q,
      }
    }),
  )
