import { CAPS, type FaceControl, type FaceSection } from '../face'

// The words in which the tables of front panels are written.

/** A section whose controls all stand in one column. */
export const column = (title: string, ...controls: FaceControl[]): FaceSection => ({ title, controls })

/** A section with this many controls in a column. */
export const rows = (count: number, title: string, ...controls: FaceControl[]): FaceSection => ({
  title,
  rows: count,
  controls,
})

/** A section with an on/off parameter of its own. */
export const switched = (token: string, section: FaceSection, label?: string): FaceSection => ({
  ...section,
  enable: { token, ...(label && { label }) },
})

/** A knob. */
export const knob = (token: string, label: string, cap: string, scale?: readonly string[]): FaceControl => ({
  token,
  label,
  cap,
  ...(scale && { scale }),
})

/** A knob centred on 0. */
export const bipolarKnob = (token: string, label: string, cap: string, scale = ['−', '0', '+']): FaceControl => ({
  ...knob(token, label, cap, scale),
  bipolar: true,
})

/** A switch or a list. */
export const toggle = (token: string, label: string): FaceControl => ({ token, label })

export const knobTo10 = (token: string, label: string, cap: string): FaceControl => knob(token, label, cap, ['0', '10'])

export const mixKnob = (token = 'mix', label = 'Mix', top = '100%'): FaceControl =>
  knob(token, label, CAPS.white, ['0', top])

export const lowCut = (cap: string, token = 'lc', label = 'Low cut'): FaceControl => knob(token, label, cap)

export const highCut = (cap: string, token = 'hc', label = 'High cut'): FaceControl => knob(token, label, cap)

/** A frequency that the console only knows as a position, with the print of the modelled device. */
export const freq = (token: string, cap: string, hz: readonly number[], label = 'Freq'): FaceControl => ({
  ...knob(token, label, cap, hz.map(printedHz)),
  hz,
})

/** As short as round a knob: 800, 1.4k, 2k. */
export const printedHz = (hz: number): string => (hz < 1000 ? `${Math.round(hz)}` : `${oneDecimal(hz / 1000)}k`)

export const oneDecimal = (value: number): string => `${Number(value.toFixed(1))}`

/** Printed on the modelled channel. */
export const E88_LF = [33, 73, 120, 200, 300, 440]
export const E88_LMF = [120, 330, 570, 940, 1400, 2000]
export const E88_HMF = [800, 1400, 2400, 3700, 6000, 9000]
export const E88_HF = [1500, 3200, 5300, 8000, 13000, 18000]
