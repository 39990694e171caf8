/*
 * Works out the outputs of the master page. The pure function builds the list from plain values,
 * and the hook collects these from the console and session stores and builds it anew when one of
 * them changes.
 */
import { useMemo } from 'react'
import { parseStripId, type StripId, type StripKind, stripIds } from '../../../../shared/domain/entities'
import { useConsoleStore } from '../../state/consoleStore'
import { useSessionStore } from '../../state/sessionStore'

export interface OutputEntry {
  strip: StripId
  /** What it is on this page, whatever its number: "Main LR", "MTX 2". */
  role: string
  /**
   * Holds for Main LR alone, so for one entry at most.
   */
  primary: boolean
}

interface OutputSetup {
  counts: Readonly<Record<StripKind, number>> | undefined
  visibleKinds: 'all' | readonly StripKind[]
  mainLr: string
  mono: string
}

/** Each strip stands here once, under the role that the profile gives it or else under its number. */
export function outputEntries({ counts, visibleKinds, mainLr, mono }: OutputSetup): OutputEntry[] {
  if (!counts) return []
  const isVisible = (kind: StripKind) => visibleKinds === 'all' || visibleKinds.includes(kind)
  const entries: OutputEntry[] = []
  // Leaves out, without an error, what doesn't parse, exceeds the console's count or is of a
  // hidden kind.
  const add = (strip: string, role: string) => {
    const parsed = parseStripId(strip)
    if (!parsed || parsed.index > counts[parsed.kind] || !isVisible(parsed.kind)) return
    if (entries.some((entry) => entry.strip === strip)) return
    entries.push({ strip: strip as StripId, role, primary: role === 'Main LR' })
  }
  // The first entry for a strip wins, so the roles must come before the numbers: with main.2 as
  // Main LR, its later turn as "Main 2" is skipped.
  add(mainLr, 'Main LR')
  add(mono, 'Mono')
  for (const [at, strip] of stripIds('main', counts.main).entries()) add(strip, `Main ${at + 1}`)
  for (const [at, strip] of stripIds('mtx', counts.mtx).entries()) add(strip, `MTX ${at + 1}`)
  return entries
}

export function useOutputEntries(): OutputEntry[] {
  // Undefined until the topology is known, which gives an empty list.
  const counts = useConsoleStore(({ topology }) => topology?.strips)
  const visibleKinds = useSessionStore(({ policy }) => policy.scope.visibleKinds)
  const mainLr = useSessionStore(({ profile }) => profile?.preferences.mainLrStrip ?? 'main.1')
  const mono = useSessionStore(({ profile }) => profile?.preferences.monoStrip ?? 'main.2')
  return useMemo(() => outputEntries({ counts, visibleKinds, mainLr, mono }), [counts, visibleKinds, mainLr, mono])
}
