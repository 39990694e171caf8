import { useMemo } from 'react'
import { type StripId, type StripKind, stripIds } from '../../../shared/domain/entities'
import { useConsoleStore } from './consoleStore'
import { useSessionStore } from './sessionStore'

/** The kinds with something to edit, in the console's order. */
const DETAIL_KINDS = ['ch', 'aux', 'bus', 'main', 'mtx'] as const satisfies readonly StripKind[]

/** The strips that the user may open, as previous and next go through them. */
export function useStripSequence(): readonly StripId[] {
  const counts = useConsoleStore(({ topology }) => topology?.strips)
  const visibleKinds = useSessionStore(({ policy }) => policy.scope.visibleKinds)
  return useMemo(
    () =>
      DETAIL_KINDS.filter((kind) => visibleKinds === 'all' || visibleKinds.includes(kind)).flatMap((kind) =>
        stripIds(kind, counts?.[kind] ?? 0),
      ),
    [counts, visibleKinds],
  )
}
