/*
 * Turns strip kinds into id and label pairs for a picker: ids come from the live strip counts,
 * labels from the live console values, and the two are joined by position.
 */
import { useMemo } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { WING_STRIPS } from '../../../../shared/domain/console'
import { isStripId, STRIP_KINDS, type StripId, type StripKind, stripIds } from '../../../../shared/domain/entities'
import { useConsoleStore } from '../../state/consoleStore'
import { numberedName } from '../../state/identitySelectors'

export interface StripOption {
  id: StripId
  label: string
}

/** The strips of the console in hand, by name, and those chosen before on a larger one. */
export function useStripOptions(
  kinds: readonly StripKind[] = STRIP_KINDS,
  include: readonly StripId[] = [],
): readonly StripOption[] {
  const counts = useConsoleStore(({ topology }) => topology?.strips)
  // Until a topology is known the counts come from WING_STRIPS. The Set drops an included id that
  // the console has too.
  const ids = useMemo(
    () => [...new Set([...kinds.flatMap((kind) => stripIds(kind, counts?.[kind] ?? WING_STRIPS[kind])), ...include])],
    [kinds, counts, include],
  )
  // An id that isStripId refuses serves as its own label.
  const labels = useConsoleStore(
    useShallow(({ values }) => ids.map((id) => (isStripId(id) ? numberedName(values, id) : id))),
  )
  return useMemo(() => ids.map((id, at) => ({ id, label: labels[at] ?? id })), [ids, labels])
}
