/*
 * Checks which outputs are listed, in what order and under which names, for several choices of
 * Main LR and Mono.
 */
import { expect, test } from 'vitest'
import type { StripKind } from '../../../../shared/domain/entities'
import { outputEntries } from './outputEntries'

/**
 * With two mains, main.3 in the last case lies beyond the count.
 */
const counts = { ch: 40, aux: 8, bus: 16, main: 2, mtx: 2, dca: 4 }

test.each<{ mainLr: string; mono: string; kinds?: StripKind[]; expected: string[] }>([
  {
    mainLr: 'main.1',
    mono: 'main.2',
    expected: ['main.1 Main LR', 'main.2 Mono', 'mtx.1 MTX 1', 'mtx.2 MTX 2'],
  },
  {
    mainLr: 'bus.1',
    mono: 'mtx.1',
    expected: ['bus.1 Main LR', 'mtx.1 Mono', 'main.1 Main 1', 'main.2 Main 2', 'mtx.2 MTX 2'],
  },
  { mainLr: 'main.2', mono: 'main.2', expected: ['main.2 Main LR', 'main.1 Main 1', 'mtx.1 MTX 1', 'mtx.2 MTX 2'] },
  { mainLr: 'main.3', mono: 'bus.2', kinds: ['mtx'], expected: ['mtx.1 MTX 1', 'mtx.2 MTX 2'] },
])('with $mainLr as Main LR and $mono as Mono, each output shows once', ({ mainLr, mono, kinds, expected }) => {
  // A case without kinds sees them all. Strip and role are joined to one text, so a mismatch in
  // either fails.
  const entries = outputEntries({ counts, visibleKinds: kinds ?? 'all', mainLr, mono })
  expect(entries.map(({ strip, role }) => `${strip} ${role}`)).toEqual(expected)
})
