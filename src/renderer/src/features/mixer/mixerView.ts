import {
  SEND_SOURCE_KINDS,
  type StripId,
  type StripKind,
  stripId,
  stripIds,
  stripKindOf,
} from '../../../../shared/domain/entities'
import type { SofTarget, Spill, StripSet } from '../../state/uiStore'

export const STRIP_SETS = {
  inputs: { label: 'Inputs', kinds: ['ch', 'aux'] },
  buses: { label: 'Buses', kinds: ['bus'] },
  outputs: { label: 'Main / Matrix', kinds: ['main', 'mtx'] },
  dca: { label: 'DCA', kinds: ['dca'] },
} satisfies Record<StripSet, { label: string; kinds: readonly StripKind[] }>

/** What the faders are for just now. */
export type MixerView =
  { mode: 'set'; set: StripSet } | { mode: 'sof'; target: SofTarget } | { mode: 'spill'; spill: Spill }

/** Views with one key share their fader bank: going from one bus to the next keeps the strips under the hands. */
export function viewKey(view: MixerView): string {
  switch (view.mode) {
    case 'set':
      return view.set
    case 'sof':
      return `sof:${view.target.kind}`
    case 'spill':
      return `spill:${stripId('dca', view.spill.index)}`
  }
}

type VisibleKinds = 'all' | readonly StripKind[]

export const isKindVisible = (kind: StripKind, visible: VisibleKinds) => visible === 'all' || visible.includes(kind)

/** Those of which the user sees anything. */
export const visibleSets = (visible: VisibleKinds): StripSet[] =>
  (Object.keys(STRIP_SETS) as StripSet[]).filter((set) =>
    STRIP_SETS[set].kinds.some((kind: StripKind) => isKindVisible(kind, visible)),
  )

interface ViewSources {
  /** How many strips of each kind the console has. */
  counts: Readonly<Record<StripKind, number>> | undefined
  visibleKinds: VisibleKinds
  /** The members of the spilled DCA. */
  members: readonly StripId[]
}

/** The strips of a view, in the order in which the banks take them. */
export function viewStrips(view: MixerView, { counts, visibleKinds, members }: ViewSources): readonly StripId[] {
  const isVisible = (kind: StripKind) => isKindVisible(kind, visibleKinds)
  const ofKinds = (kinds: readonly StripKind[]) =>
    kinds.filter(isVisible).flatMap((kind) => stripIds(kind, counts?.[kind] ?? 0))
  switch (view.mode) {
    case 'set':
      return ofKinds(STRIP_SETS[view.set].kinds)
    case 'sof':
      return ofKinds(SEND_SOURCE_KINDS[view.target.kind]).filter((strip) => strip !== view.target.strip)
    case 'spill':
      return members.filter((strip) => isVisible(stripKindOf(strip)))
  }
}
