import { useMemo } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { WING_STRIPS } from '../../../../shared/domain/console'
import {
  isStripId,
  STRIP_KINDS,
  type StripId,
  type StripKind,
  stripDefaultLabel,
  stripIds,
} from '../../../../shared/domain/entities'
import { P, paramKey } from '../../../../shared/domain/params'
import { useConsoleStore } from '../../state/consoleStore'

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
  const ids = useMemo(
    () => [...new Set([...kinds.flatMap((kind) => stripIds(kind, counts?.[kind] ?? WING_STRIPS[kind])), ...include])],
    [kinds, counts, include],
  )
  const names = useConsoleStore(useShallow(({ values }) => ids.map((id) => values[paramKey(id, P.name)])))
  return useMemo(() => ids.map((id, at) => ({ id, label: labelOf(id, names[at]) })), [ids, names])
}

function labelOf(id: StripId, name: unknown): string {
  if (!isStripId(id)) return id
  const short = stripDefaultLabel(id)
  const own = typeof name === 'string' ? name.trim() : ''
  return own && own !== short ? `${short} · ${own}` : short
}
