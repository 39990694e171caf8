/*
 * Describes the front panels of delays, modulation and pitch effects as lists of sections, keyed
 * by effect code. Sections and knobs that recur are built once at the top and reused by reference,
 * and the paired pitch voices come from one function. FX_LAYOUTS merges the table with the others,
 * and the panel then turns each control's token into the parameter it sets. The constants have to
 * stand above the table, because it reads them while the module loads.
 */
import { CAPS, type FaceSection } from '../../panel/face'
import { bipolarKnob, column, highCut, knob, lowCut, mixKnob, rows, toggle } from '../../panel/faces/controls'

const { grey, cyan, blue, green, white, orange, red } = CAPS

/**
 * Uses the default tokens of the two cuts. Effects that also filter their feedback, such as ST-DL
 * and FLANGER, pass 'flc' and 'fhc' for that second pair, so that the two pairs set different
 * parameters.
 */
const filters = column('Filters', lowCut(grey), highCut(grey))
/**
 * For effects whose output has nothing but the mix. MOOD builds its own section, as it has a drive
 * knob there as well.
 */
const output = column('Output', mixKnob())
/**
 * The order matters: both users spread this into two rows, which fill downwards, so delay stands
 * above depth, with the left side in the first column and the right side in the second.
 */
const sides = [
  knob('dlyl', 'Delay L', blue),
  knob('depl', 'Depth L', blue),
  knob('dlyr', 'Delay R', blue),
  knob('depr', 'Depth R', blue),
]

/**
 * Prints for the left end, the centre and the right end of a knob that works in both directions.
 * They are only labels and do not set the range of the parameter.
 */
const SEMITONES = ['−12', '0', '+12']
const CENTS = ['−50', '0', '+50']

/**
 * One of the two voices of D-PITCH. The number goes into each token and into the title: voice(2,
 * green) gives the section "Pitch 2" with 'semi2', 'cent2', 'dly2', 'pan2' and 'lvl2'. At a height
 * of three, the pitch and delay knobs fill the first column, and pan and level the second. Those
 * last two stay white in both voices; the rest take the cap colour passed in.
 */
const voice = (n: 1 | 2, cap: string): FaceSection =>
  rows(
    3,
    `Pitch ${n}`,
    bipolarKnob(`semi${n}`, 'Semitones', cap, SEMITONES),
    bipolarKnob(`cent${n}`, 'Cents', cap, CENTS),
    knob(`dly${n}`, 'Delay', cap),
    bipolarKnob(`pan${n}`, 'Pan', white, ['L', 'C', 'R']),
    knob(`lvl${n}`, 'Level', white),
  )

/**
 * A token has meaning only together with its effect, so the kind of control must be chosen per
 * entry: 'wave' is a plain knob in CHORUS, a bipolar one in PHASER and a switch in MOOD. Likewise
 * 'feed' runs from a centre in FLANGER but not in ST-DL. A height of 1 puts a whole section side
 * by side, as for the four mode switches of DIMCRS and the five bands of SUB-M. Keys with a hyphen
 * need quotes; they must equal the effect's code exactly, since the panel is looked up by it.
 */
export const DELAYS_AND_MODULATION = {
  'ST-DL': [
    rows(
      2,
      'Time',
      knob('time', 'Time', blue),
      toggle('fact', 'Factor'),
      toggle('pat', 'Pattern'),
      bipolarKnob('offs', 'Offset', blue),
    ),
    rows(2, 'Feedback', toggle('mode', 'Mode'), knob('feed', 'Feedback', red), lowCut(red, 'flc'), highCut(red, 'fhc')),
    filters,
  ],
  'TAP-DL': [
    rows(
      2,
      'Time',
      knob('time', 'Time', blue),
      toggle('fact', 'Factor'),
      knob('pdel', 'Pre-delay', blue),
      toggle('mode', 'Mode'),
    ),
    rows(
      2,
      'Repeats',
      knob('rep', 'Repeats', red),
      bipolarKnob('slp', 'Slope', red),
      knob('wid', 'Width', cyan),
      knob('diff', 'Diffusion', cyan),
    ),
    filters,
  ],
  'TAPE-DL': [
    column('Echo', knob('time', 'Time', blue), knob('sust', 'Sustain', red)),
    column('Tape', knob('drv', 'Drive', orange), knob('wf', 'Wow & flutter', green)),
  ],
  OILCAN: [
    column('Echo', knob('time', 'Time', blue), knob('sust', 'Sustain', red)),
    column('Tone', knob('tone', 'Tone', orange), knob('wb', 'Wobble', green)),
  ],
  'BBD-DL': [column('Delay', knob('dly', 'Time', blue), knob('feed', 'Feedback', red))],
  DIMCRS: [
    rows(1, 'Mode', toggle('sw1', 'Mode 1'), toggle('sw2', 'Mode 2'), toggle('sw3', 'Mode 3'), toggle('sw4', 'Mode 4')),
    column('Input', toggle('in', 'Input')),
    column('Output', toggle('drysw', 'Dry')),
  ],
  CHORUS: [
    rows(
      2,
      'Modulation',
      knob('spd', 'Speed', green),
      knob('wave', 'Wave', green),
      knob('phase', 'Phase', green),
      knob('sprd', 'Spread', green),
    ),
    rows(2, 'Chorus', ...sides),
    filters,
    output,
  ],
  FLANGER: [
    rows(2, 'Flanger', ...sides),
    column('Modulation', knob('spd', 'Speed', green), knob('phase', 'Phase', green)),
    column('Feedback', bipolarKnob('feed', 'Feedback', red), lowCut(red, 'flc'), highCut(red, 'fhc')),
    filters,
    output,
  ],
  PHASER: [
    rows(
      2,
      'LFO',
      knob('spd', 'Speed', green),
      knob('depth', 'Depth', green),
      knob('phase', 'Phase', green),
      bipolarKnob('wave', 'Wave', green),
    ),
    column('Filter', knob('stg', 'Stages', blue), knob('range', 'Range', blue), knob('reso', 'Resonance', blue)),
    rows(
      2,
      'Envelope',
      bipolarKnob('emod', 'Amount', orange),
      knob('att', 'Attack', orange),
      knob('hld', 'Hold', orange),
      knob('rel', 'Release', orange),
    ),
    output,
  ],
  PANNER: [
    rows(
      2,
      'LFO',
      knob('spd', 'Speed', green),
      knob('depth', 'Depth', green),
      knob('phase', 'Phase', green),
      bipolarKnob('wave', 'Wave', green),
    ),
    rows(
      3,
      'Envelope',
      knob('espd', 'To speed', orange),
      knob('edep', 'To depth', orange),
      knob('att', 'Attack', orange),
      knob('hld', 'Hold', orange),
      knob('rel', 'Release', orange),
    ),
  ],
  ROTARY: [
    column('Rotor', toggle('sw', 'Speed'), knob('lo', 'Slow', green), knob('hi', 'Fast', green)),
    column('Accel', knob('dac', 'Drum', orange), knob('hac', 'Horn', orange)),
    column('Mic', bipolarKnob('bal', 'Balance', blue), knob('dist', 'Distance', blue)),
    output,
  ],
  MOOD: [
    rows(
      2,
      'Filter',
      knob('fbase', 'Base', blue),
      knob('reso', 'Resonance', blue),
      toggle('filt', 'Type'),
      toggle('slope', 'Slope'),
    ),
    rows(
      2,
      'Envelope',
      bipolarKnob('env', 'Amount', orange),
      knob('att', 'Attack', orange),
      knob('hld', 'Hold', orange),
      knob('rel', 'Release', orange),
    ),
    rows(
      2,
      'LFO',
      knob('lfo', 'Amount', green),
      knob('spd', 'Speed', green),
      knob('phase', 'Phase', green),
      toggle('wave', 'Wave'),
    ),
    column('Output', knob('drv', 'Drive', red), mixKnob()),
  ],
  DOUBLE: [column('Doubler', toggle('mode', 'Mode'), knob('sprd', 'Spread', blue)), output],
  'V-IMG': [
    column('Width', bipolarKnob('wid', 'Width', blue)),
    column('Stereoize', knob('st', 'Amount', cyan), toggle('mode', 'Mode'), toggle('deep', 'Deep')),
    column('Output', bipolarKnob('gain', 'Gain', white)),
  ],
  PITCH: [
    column(
      'Pitch',
      bipolarKnob('semi', 'Semitones', blue, SEMITONES),
      bipolarKnob('cent', 'Cents', blue, CENTS),
      knob('dly', 'Delay', blue),
    ),
    filters,
    output,
  ],
  'D-PITCH': [voice(1, blue), voice(2, green), filters],
  // Its notes are switched on the keyboard that is drawn above the panel.
  PCORR: [
    column('Correction', knob('spd', 'Speed', blue), knob('amnt', 'Amount', blue)),
    column('Tuning', knob('a4', 'A4 in Hz', grey)),
  ],
  SUB: [
    column('Octaves', knob('oct1', 'Octave −1', blue), knob('oct2', 'Octave −2', blue)),
    column('Tone', toggle('rng', 'Range')),
  ],
  'SUB-M': [
    column('Tune', knob('freq', 'Frequency', blue)),
    rows(
      1,
      'Bands',
      knob('bd1', 'Band 1', cyan),
      knob('bd2', 'Band 2', cyan),
      knob('bd3', 'Band 3', cyan),
      knob('bd4', 'Band 4', cyan),
      knob('bd5', 'Band 5', cyan),
    ),
    output,
  ],
}
