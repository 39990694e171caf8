/** The console's words as an engineer reads them, in the order in which they are offered. */
type Labels = Readonly<Partial<Record<string, string>>>

export const FILTER_LABEL: Labels = {
  OFF: 'Off',
  LP12: 'Low-pass 12 dB',
  HP12: 'High-pass 12 dB',
  BP: 'Band-pass',
}

export const XO_LABEL: Labels = {
  OFF: 'Off',
  LO6: 'Lows only, 6 dB',
  LO12: 'Lows only, 12 dB',
  HI6: 'Highs only, 6 dB',
  HI12: 'Highs only, 12 dB',
  PC: 'Peak/cut',
}

export const TAP_LABEL: Labels = {
  IN: 'Input',
  FILT: 'After filter',
  3: 'Tap 3',
  4: 'Tap 4',
  5: 'Tap 5',
  PFL: 'Pre-fader',
  AFL: 'After fader',
  POST: 'Post',
  BUS: 'Bus input',
  DYN: 'Dynamics',
  EQ: 'EQ',
  INS2: 'Insert 2',
}

/** "CH.2" is "CH 2". */
export const sourceLabel = (code: string): string => (code === 'SELF' ? 'Self' : code.replace('.', ' '))
