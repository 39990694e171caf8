import { CAPS, type FaceSection } from '../../panel/face'
import { column, highCut, k, lowCut, mix, pm, rows, sw } from '../../panel/faces/controls'

const { grey, cyan, blue, green, white, orange, red } = CAPS

const filters = column('Filters', lowCut(grey), highCut(grey))
const output = column('Output', mix())
const sides = [
  k('dlyl', 'Delay L', blue),
  k('depl', 'Depth L', blue),
  k('dlyr', 'Delay R', blue),
  k('depr', 'Depth R', blue),
]

const SEMITONES = ['−12', '0', '+12']
const CENTS = ['−50', '0', '+50']

const voice = (n: 1 | 2, cap: string): FaceSection =>
  rows(
    3,
    `Pitch ${n}`,
    pm(`semi${n}`, 'Semitones', cap, SEMITONES),
    pm(`cent${n}`, 'Cents', cap, CENTS),
    k(`dly${n}`, 'Delay', cap),
    pm(`pan${n}`, 'Pan', white, ['L', 'C', 'R']),
    k(`lvl${n}`, 'Level', white),
  )

export const DELAYS_AND_MODULATION = {
  'ST-DL': [
    rows(2, 'Time', k('time', 'Time', blue), sw('fact', 'Factor'), sw('pat', 'Pattern'), pm('offs', 'Offset', blue)),
    rows(2, 'Feedback', sw('mode', 'Mode'), k('feed', 'Feedback', red), lowCut(red, 'flc'), highCut(red, 'fhc')),
    filters,
  ],
  'TAP-DL': [
    rows(2, 'Time', k('time', 'Time', blue), sw('fact', 'Factor'), k('pdel', 'Pre-delay', blue), sw('mode', 'Mode')),
    rows(
      2,
      'Repeats',
      k('rep', 'Repeats', red),
      pm('slp', 'Slope', red),
      k('wid', 'Width', cyan),
      k('diff', 'Diffusion', cyan),
    ),
    filters,
  ],
  'TAPE-DL': [
    column('Echo', k('time', 'Time', blue), k('sust', 'Sustain', red)),
    column('Tape', k('drv', 'Drive', orange), k('wf', 'Wow & flutter', green)),
  ],
  OILCAN: [
    column('Echo', k('time', 'Time', blue), k('sust', 'Sustain', red)),
    column('Tone', k('tone', 'Tone', orange), k('wb', 'Wobble', green)),
  ],
  'BBD-DL': [column('Delay', k('dly', 'Time', blue), k('feed', 'Feedback', red))],
  DIMCRS: [
    rows(1, 'Mode', sw('sw1', 'Mode 1'), sw('sw2', 'Mode 2'), sw('sw3', 'Mode 3'), sw('sw4', 'Mode 4')),
    column('Input', sw('in', 'Input')),
    column('Output', sw('drysw', 'Dry')),
  ],
  CHORUS: [
    rows(
      2,
      'Modulation',
      k('spd', 'Speed', green),
      k('wave', 'Wave', green),
      k('phase', 'Phase', green),
      k('sprd', 'Spread', green),
    ),
    rows(2, 'Chorus', ...sides),
    filters,
    output,
  ],
  FLANGER: [
    rows(2, 'Flanger', ...sides),
    column('Modulation', k('spd', 'Speed', green), k('phase', 'Phase', green)),
    column('Feedback', pm('feed', 'Feedback', red), lowCut(red, 'flc'), highCut(red, 'fhc')),
    filters,
    output,
  ],
  PHASER: [
    rows(
      2,
      'LFO',
      k('spd', 'Speed', green),
      k('depth', 'Depth', green),
      k('phase', 'Phase', green),
      pm('wave', 'Wave', green),
    ),
    column('Filter', k('stg', 'Stages', blue), k('range', 'Range', blue), k('reso', 'Resonance', blue)),
    rows(
      2,
      'Envelope',
      pm('emod', 'Amount', orange),
      k('att', 'Attack', orange),
      k('hld', 'Hold', orange),
      k('rel', 'Release', orange),
    ),
    output,
  ],
  PANNER: [
    rows(
      2,
      'LFO',
      k('spd', 'Speed', green),
      k('depth', 'Depth', green),
      k('phase', 'Phase', green),
      pm('wave', 'Wave', green),
    ),
    rows(
      3,
      'Envelope',
      k('espd', 'To speed', orange),
      k('edep', 'To depth', orange),
      k('att', 'Attack', orange),
      k('hld', 'Hold', orange),
      k('rel', 'Release', orange),
    ),
  ],
  ROTARY: [
    column('Rotor', sw('sw', 'Speed'), k('lo', 'Slow', green), k('hi', 'Fast', green)),
    column('Accel', k('dac', 'Drum', orange), k('hac', 'Horn', orange)),
    column('Mic', pm('bal', 'Balance', blue), k('dist', 'Distance', blue)),
    output,
  ],
  MOOD: [
    rows(2, 'Filter', k('fbase', 'Base', blue), k('reso', 'Resonance', blue), sw('filt', 'Type'), sw('slope', 'Slope')),
    rows(
      2,
      'Envelope',
      pm('env', 'Amount', orange),
      k('att', 'Attack', orange),
      k('hld', 'Hold', orange),
      k('rel', 'Release', orange),
    ),
    rows(2, 'LFO', k('lfo', 'Amount', green), k('spd', 'Speed', green), k('phase', 'Phase', green), sw('wave', 'Wave')),
    column('Output', k('drv', 'Drive', red), mix()),
  ],
  DOUBLE: [column('Doubler', sw('mode', 'Mode'), k('sprd', 'Spread', blue)), output],
  'V-IMG': [
    column('Width', pm('wid', 'Width', blue)),
    column('Stereoize', k('st', 'Amount', cyan), sw('mode', 'Mode'), sw('deep', 'Deep')),
    column('Output', pm('gain', 'Gain', white)),
  ],
  PITCH: [
    column(
      'Pitch',
      pm('semi', 'Semitones', blue, SEMITONES),
      pm('cent', 'Cents', blue, CENTS),
      k('dly', 'Delay', blue),
    ),
    filters,
    output,
  ],
  'D-PITCH': [voice(1, blue), voice(2, green), filters],
  // Its notes are switched on the keyboard that is drawn above the panel.
  PCORR: [
    column('Correction', k('spd', 'Speed', blue), k('amnt', 'Amount', blue)),
    column('Tuning', k('a4', 'A4 in Hz', grey)),
  ],
  SUB: [
    column('Octaves', k('oct1', 'Octave −1', blue), k('oct2', 'Octave −2', blue)),
    column('Tone', sw('rng', 'Range')),
  ],
  'SUB-M': [
    column('Tune', k('freq', 'Frequency', blue)),
    rows(
      1,
      'Bands',
      k('bd1', 'Band 1', cyan),
      k('bd2', 'Band 2', cyan),
      k('bd3', 'Band 3', cyan),
      k('bd4', 'Band 4', cyan),
      k('bd5', 'Band 5', cyan),
    ),
    output,
  ],
}
