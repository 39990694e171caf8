import type { EqFilterSpec } from './eqMath'

export interface EqGraphBand extends EqFilterSpec {
  /** Comes back in every callback. */
  id: string
  /** One or two letters inside the handle. */
  label: string
  name: string
  active: boolean
  color: string
  /** Where the band can go, in Hz. */
  freqRange?: readonly [min: number, max: number] | undefined
  /** Its Q can't be changed here, as with the console's cuts. */
  fixedQ?: boolean | undefined
}

export interface EqBandPatch {
  freq?: number
  gain?: number
  q?: number
}

export interface EqGraphActions {
  /** A handle was pressed or got the focus; also while the graph is disabled. */
  onSelect?: ((id: string) => void) | undefined
  /** False refuses the drag. */
  onGestureStart?: ((id: string) => unknown) | undefined
  onGestureChange: (id: string, patch: EqBandPatch) => void
  onGestureEnd?: ((id: string) => void) | undefined
  /** A single edit: a key, a turn of the wheel, a double tap. */
  onCommit: (id: string, patch: EqBandPatch) => void
}
