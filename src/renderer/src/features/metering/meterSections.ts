import { type StripId, type StripKind, stripIds } from '../../../../shared/domain/entities'

interface MeterSectionData {
  title: string
  strips: readonly StripId[]
}

const SECTIONS: readonly { title: string; kinds: readonly StripKind[] }[] = [
  { title: 'Inputs', kinds: ['ch', 'aux'] },
  { title: 'Buses', kinds: ['bus'] },
  { title: 'Matrices', kinds: ['mtx'] },
  { title: 'Main', kinds: ['main'] },
]

/** As on the desk; a section without strips is left out. */
export const meterSections = (
  counts: Readonly<Record<StripKind, number>>,
  visibleKinds: 'all' | readonly StripKind[],
): MeterSectionData[] =>
  SECTIONS.map(({ title, kinds }) => ({
    title,
    strips: kinds
      .filter((kind) => visibleKinds === 'all' || visibleKinds.includes(kind))
      .flatMap((kind) => stripIds(kind, counts[kind])),
  })).filter(({ strips }) => strips.length > 0)

export type MainRoles = Readonly<Record<string, string>>

/** What the two main outputs are called, whichever strips they are. */
export const mainRoles = (mainLr: string, mono: string): MainRoles => ({ [mono]: 'M/C', [mainLr]: 'LR' })
