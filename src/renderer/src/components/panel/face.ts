/** A front panel as on a device: sections of knobs and switches, from left to right. */
export interface FaceLayout {
  readonly sections: readonly FaceSection[]
}

export interface FaceSection {
  readonly title: string
  /** They fill a column from the top, then the next one. */
  readonly controls: readonly FaceControl[]
  /** Controls in a column. Without it all stand in one. */
  readonly rows?: number
  /** An on/off parameter that switches the whole section in or out. */
  readonly enable?: { readonly token: string; readonly label?: string }
}

/** Whether it is a knob, a switch or a list follows from its parameter; only a knob has a cap and what follows it. */
export interface FaceControl {
  readonly token: string
  readonly label: string
  readonly cap?: string
  /** Printed round the knob, evenly from the start of its travel to the end. */
  readonly scale?: readonly string[]
  /** In Hz, at even distances along the travel of a knob whose parameter only knows positions. */
  readonly hz?: readonly number[]
  /** Centred on 0. */
  readonly bipolar?: boolean
}

/** Controls that belong together have caps of one colour. */
export const CAPS = {
  grey: '#8d949c',
  cyan: '#4fc3f7',
  blue: '#1e6fd9',
  green: '#3ea64a',
  white: '#e4e6e8',
  orange: '#e6892b',
  red: '#c8453c',
} as const
