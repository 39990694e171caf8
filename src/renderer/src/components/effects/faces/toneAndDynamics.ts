/*
 * Describes the front panels of equalizers, dynamics, enhancers and amplifiers as lists of
 * sections, keyed by effect code. Most entries are written out, but repeated bands are generated:
 * the graphic EQs from one table of bands, the dynamic bands from a tuple of tokens, and the
 * combinator's bands from a list of cap colours. Some groups are exported as well, because the
 * channel strips contain the same equalizers. All of it is built when the module loads, so each
 * constant has to stand above the entries that use it.
 */
import { CAPS, type FaceControl, type FaceSection } from '../../panel/face'
import { bipolarKnob, column, knob, knobTo10, mixKnob, rows, switched, toggle } from '../../panel/faces/controls'
import { E88, MACH4 } from '../../panel/faces/processors'

const { grey, cyan, blue, green, white, orange, red } = CAPS

/** The third-octave bands of the graphic EQ, as token and print. */
const GEQ_BANDS: readonly (readonly [token: string, label: string])[] = [
  ...[
    '20',
    '25',
    '31',
    '40',
    '50',
    '63',
    '80',
    '100',
    '125',
    '160',
    '200',
    '250',
    '315',
    '400',
    '500',
    '630',
    '800',
  ].map((hz) => [hz, `${hz} Hz`] as const),
  ...['1k', '1k25', '1k6', '2k', '2k5', '3k15', '4k', '5k', '6k3', '8k', '10k', '12k5', '16k', '20k'].map(
    (token) => [token, `${token.replace(/k$/, '').replace('k', '.')} kHz`] as const,
  ),
]

/** From the first to the last, both included. */
function geqBands(first: string, last: string, cap: string): FaceControl[] {
  // Looks for an exact token and gives −1 if there is none. An unknown last band would then make
  // the slice end at 0 and return an empty list without an error, so both arguments must be
  // spelled as in the table.
  const at = (band: string) => GEQ_BANDS.findIndex(([token]) => token === band)
  // The +1 is there because slice leaves out its end. For '20' to '200' the positions are 0 and
  // 10, so slice(0, 11) gives 11 bands. The next two calls in GEQ start right after the band where
  // the one before ended and give 10 each, which makes up all 31 without a gap or a repeat.
  return GEQ_BANDS.slice(at(first), at(last) + 1).map(([token, label]) => ({ token, label, cap, bipolar: true }))
}

/**
 * Takes single bands by name where geqBands takes a run, and borrows only the print from the
 * table: '1k' is labelled "1 kHz" and '31' "31 Hz". A token that is not in the table would be
 * printed as it is.
 */
const octaveBands = (cap: string, ...tokens: string[]) =>
  tokens.map((token) => bipolarKnob(token, GEQ_BANDS.find(([band]) => band === token)?.[1] ?? token, cap))

/**
 * The order is the contract: deqBand gives each position its label and kind of control. All
 * members are strings, so the compiler notices a missing token but not two that are swapped. The
 * tokens are passed in full because they follow no single pattern; SPKMAN has 'dynthr' among names
 * that start with "deq".
 */
type DeqTokens = [
  filter: string,
  freq: string,
  q: string,
  gain: string,
  threshold: string,
  ratio: string,
  attack: string,
  release: string,
  mode: string,
]

/** A dynamic band: what it works on, how it works, how fast. */
const deqBand = ([filter, hz, q, gain, threshold, ratio, attack, release, mode]: DeqTokens, cap: string) => [
  toggle(filter, 'Filter'),
  knob(hz, 'Freq', cap),
  knob(q, 'Q', cap),
  bipolarKnob(gain, 'Gain', cap),
  knob(threshold, 'Threshold', cap),
  toggle(ratio, 'Ratio'),
  knob(attack, 'Attack', cap),
  knob(release, 'Release', cap),
  toggle(mode, 'Above/below'),
]

/**
 * Puts the band's number in front of each token, so band 2 gets '2-filt', '2-f' and so on to
 * '2-mode'. The nine controls fill three rows column by column: filter, frequency and Q; gain,
 * threshold and ratio; attack, release and mode.
 */
const deq3Band = (n: 1 | 2 | 3, cap: string): FaceSection =>
  rows(
    3,
    `Band ${n}`,
    ...deqBand(
      [`${n}-filt`, `${n}-f`, `${n}-q`, `${n}-g`, `${n}-thr`, `${n}-ratio`, `${n}-att`, `${n}-rel`, `${n}-mode`],
      cap,
    ),
  )

/**
 * Ordered for three rows: the low band in the first column, the high boost with its bandwidth in
 * the second, the high attenuation in the third. The leading 1 keeps these tokens apart from those
 * of the second equalizer, which belongs to the same effect.
 */
const PULSAR_EQ1 = [
  toggle('1lf', 'Low freq'),
  knobTo10('1lb', 'Low boost', red),
  knobTo10('1latt', 'Low atten', grey),
  toggle('1hf', 'High freq'),
  knobTo10('1hb', 'High boost', red),
  knobTo10('1hw', 'Bandwidth', grey),
  toggle('1hattf', 'Atten freq'),
  knobTo10('1hatt', 'High atten', grey),
]

/**
 * Ordered for two rows, so that each frequency switch stands above the knob it belongs to. That
 * position is what tells the two knobs labelled "Boost" apart on the panel.
 */
const PULSAR_EQ5 = [
  toggle('5lf', 'Low peak'),
  knobTo10('5lb', 'Boost', red),
  toggle('5mf', 'Dip freq'),
  knobTo10('5md', 'Dip', grey),
  toggle('5hf', 'High peak'),
  knobTo10('5hb', 'Boost', red),
]

/**
 * Two separately switched sections, used both by PULSAR and by the '*VINTAGE*' channel strip. The
 * tokens must therefore fit both effects, and a change here shows on both panels.
 */
export const PULSAR_EQS = [
  switched('eq1', rows(3, 'Program EQ', ...PULSAR_EQ1), 'EQ1'),
  switched('eq5', rows(2, 'Mid-range', ...PULSAR_EQ5), 'EQ5'),
]

/** The sweepable middle bands of a channel's EQ. */
export const TWO_MIDS = [
  knob('lmf', 'Low-mid freq', cyan),
  bipolarKnob('lmg', 'Low-mid gain', cyan),
  knob('lmq', 'Low-mid Q', cyan),
  toggle('lmf3', 'Low-mid ÷3'),
  knob('hmf', 'High-mid freq', blue),
  bipolarKnob('hmg', 'High-mid gain', blue),
  knob('hmq', 'High-mid Q', blue),
  toggle('hmf3', 'High-mid ×3'),
]

const cabinet = column('Cabinet', toggle('cab', 'Cab sim'))
/**
 * Shared by the amplifiers other than DELUXE, whose output knob is printed from 1 to 10 and so is
 * built separately.
 */
const ampOutput = column('Output', knobTo10('out', 'Output', white))
/**
 * A list, so that it can fill a column by itself or lead a larger section. In ANGEL, with three
 * rows, these knobs take the first column and the three switches the second.
 */
const ampTone = [knobTo10('bass', 'Bass', grey), knobTo10('mid', 'Middle', grey), knobTo10('treb', 'Treble', grey)]
/**
 * Prints the ends of the scale as 1 and 10, for the knobs of DELUXE. This changes the print only,
 * not the values that are sent.
 */
const oneToTen = (token: string, label: string, cap: string) => knob(token, label, cap, ['1', '10'])

/**
 * In the C5-CMB entry the colours drive the bands: index 0 is red and gives 'thr_1', 'gain_1',
 * 'width_1' and 'byp_1'. Five colours make 20 controls, and four rows put each band in a column of
 * its own. F110 uses the same trick with TWO_MIDS, whose eight controls become two columns of
 * four. Tokens are case-sensitive: the trim is 'TRIM' in GEQ but 'trim' in EXT. E88 and MACH4 are
 * taken over whole from the processors' panels, so they are changed there and not here.
 */
export const TONE_AND_DYNAMICS = {
  EXT: [
    column('Return', toggle('egrp', 'Group'), knob('ein', 'Input', cyan), toggle('emode', 'Mode')),
    column('Output', knob('lat', 'Latency 0–800', grey), bipolarKnob('trim', 'Trim', white)),
  ],
  GEQ: [
    rows(2, 'Low', ...geqBands('20', '200', grey)),
    rows(2, 'Mid', ...geqBands('250', '2k', cyan)),
    rows(2, 'High', ...geqBands('2k5', '20k', blue)),
    column('Output', toggle('type', 'TruEQ'), bipolarKnob('TRIM', 'Trim', white)),
  ],
  PIA: [
    rows(1, 'Low', ...octaveBands(grey, '31', '63', '125', '250', '500')),
    rows(1, 'High', ...octaveBands(blue, '1k', '2k', '4k', '8k', '16k')),
    column('Output', bipolarKnob('gain', 'Gain', white), mixKnob('mix', 'Mix', '125%')),
  ],
  DEQ3: [deq3Band(1, cyan), deq3Band(2, blue), deq3Band(3, green)],
  'C5-CMB': [
    rows(
      4,
      'Compressor',
      knob('thr', 'Threshold', grey),
      toggle('ratio', 'Ratio'),
      bipolarKnob('gain', 'Gain', grey),
      toggle('slope', 'Slope'),
      knob('att', 'Attack', grey),
      knob('rel', 'Release', grey),
      toggle('arel', 'Auto release'),
    ),
    switched('sbcon', column('SBC', knob('sbc', 'Speed', orange)), 'SBC'),
    rows(
      4,
      'Bands',
      ...[red, orange, green, cyan, blue].flatMap((cap, i) => [
        bipolarKnob(`thr_${i + 1}`, `Threshold ${i + 1}`, cap),
        bipolarKnob(`gain_${i + 1}`, `Gain ${i + 1}`, cap),
        bipolarKnob(`width_${i + 1}`, `Width ${i + 1}`, cap),
        toggle(`byp_${i + 1}`, `Bypass ${i + 1}`),
      ]),
    ),
    column('Solo', knob('bandsel', 'Band', grey), toggle('$bdsolo', 'Band solo')),
    column('Output', mixKnob()),
  ],
  LIMITER: [
    column('Input', knob('gin', 'Gain', red)),
    rows(
      3,
      'Limiter',
      knob('sqz', 'Squeeze', orange),
      knob('knee', 'Knee', orange),
      toggle('again', 'Auto gain'),
      knob('att', 'Attack', blue),
      knob('rel', 'Release', blue),
    ),
    column('Output', bipolarKnob('gout', 'Gain', white)),
  ],
  SPKMAN: [
    rows(
      2,
      'Filters',
      knob('hpf', 'Low cut', grey),
      toggle('hptype', 'Low cut type'),
      knob('lpf', 'High cut', grey),
      toggle('lptype', 'High cut type'),
    ),
    column('Tilt EQ', knob('tiltf', 'Freq', green), bipolarKnob('tiltg', 'Gain', green)),
    rows(
      2,
      'Alignment',
      knob('dist', 'Distance m', cyan),
      knob('pos', 'Position m', cyan),
      knob('phase', 'Phase', cyan),
      toggle('invert', 'Invert'),
    ),
    switched(
      'dyneq',
      rows(
        3,
        'Dyn EQ',
        ...deqBand(['deqfilt', 'deqf', 'deqq', 'deqg', 'dynthr', 'deqratio', 'deqatt', 'deqrel', 'deqmode'], blue),
      ),
    ),
    switched(
      'lim',
      column('Limiter', knob('limthr', 'Threshold', red), knob('limrms', 'RMS', red), knob('limrel', 'Release', red)),
    ),
  ],
  'DE-S2': [
    column('L / Mid', knob('lo', 'Low', blue), knob('hi', 'High', blue)),
    column('R / Side', knob('los', 'Low', green), knob('his', 'High', green)),
    column('Setup', toggle('gdr', 'Voice'), toggle('mode', 'Mode')),
  ],
  SOUL: [
    column('Low', knob('lf', 'Freq', grey), bipolarKnob('lg', 'Gain', grey)),
    column(
      'Low mid',
      knob('lmf', 'Freq', cyan),
      toggle('lmf3', '÷3'),
      knob('lmq', 'Q', cyan),
      bipolarKnob('lmg', 'Gain', cyan),
    ),
    column(
      'High mid',
      knob('hmf', 'Freq', blue),
      toggle('hmf3', '×3'),
      knob('hmq', 'Q', blue),
      bipolarKnob('hmg', 'Gain', blue),
    ),
    column('High', knob('hf', 'Freq', green), bipolarKnob('hg', 'Gain', green)),
    column('Output', mixKnob('mix', 'Mix', '125%')),
  ],
  E88,
  E84: [
    column('Low', toggle('lf', 'Freq'), bipolarKnob('lg', 'Gain', grey)),
    column('Mid', toggle('mf', 'Freq'), bipolarKnob('mg', 'Gain', cyan), toggle('mq', 'Hi-Q')),
    column('High', toggle('hf', 'Freq'), bipolarKnob('hg', 'Gain', blue)),
    column('Output', bipolarKnob('g', 'Gain', white), mixKnob('mix', 'Mix', '125%')),
  ],
  F110: [
    switched('peq', rows(4, 'Parametric', ...TWO_MIDS)),
    switched(
      'shv',
      rows(
        2,
        'Shelving',
        toggle('lf', 'Low freq'),
        bipolarKnob('lg', 'Low gain', grey),
        toggle('hf', 'High freq'),
        bipolarKnob('hg', 'High gain', green),
      ),
    ),
    column('Output', bipolarKnob('g', 'Gain', white), mixKnob('mix', 'Mix', '125%')),
  ],
  PULSAR: [...PULSAR_EQS, column('Output', mixKnob('mix', 'Mix', '125%'))],
  MACH4,
  ENHANCE: [
    rows(
      2,
      'Exciter',
      knob('bass', 'Bass', red),
      knob('bassf', 'Bass freq', red),
      knob('mid', 'Mid', orange),
      knob('midq', 'Mid Q', orange),
      knob('high', 'High', cyan),
      knob('highf', 'High freq', cyan),
    ),
    column('Stereo', toggle('st', 'Stereo'), knob('stlv', 'Level', blue), knob('lmf', 'Low mono freq', blue)),
    column('Mono', toggle('m', 'Mono'), knob('lmvl', 'Level', green)),
    column('Output', knob('g', 'Gain', white), toggle('solo', 'Solo')),
  ],
  EXCITER: [
    column('Tune', knob('tune', 'Tune', blue), knob('peak', 'Peak', blue), knob('zfill', 'Zero fill', blue)),
    column('Harmonics', knob('harm', 'Harmonics', orange), bipolarKnob('timbre', 'Timbre', orange, ['odd', 'even'])),
    column('Output', mixKnob(), toggle('dry', 'Dry')),
  ],
  'P-BASS': [
    column('Bass', knob('int', 'Intensity', red), knob('bass', 'Bass', red), knob('xf', 'Crossover', grey)),
    column('Monitor', toggle('solo', 'Solo')),
  ],
  TAPE: [
    column('Tape', knob('drv', 'Drive', red), knob('spd', 'Speed', grey, ['7.5', '30'])),
    column('Tone', bipolarKnob('low', 'Low', orange), bipolarKnob('hi', 'High', orange)),
    column('Output', bipolarKnob('out', 'Gain', white)),
  ],
  BODY: [column('Body', knob('body', 'Body', orange))],
  RACKAMP: [
    rows(
      2,
      'Amp',
      knobTo10('pre', 'Preamp', red),
      knobTo10('buzz', 'Buzz', red),
      knobTo10('punch', 'Punch', red),
      knobTo10('crunch', 'Crunch', red),
    ),
    column('Tone', knobTo10('leq', 'Low EQ', grey)),
    ampOutput,
    cabinet,
  ],
  UKROCK: [
    column('Amp', knobTo10('gain', 'Gain', red), knobTo10('mstr', 'Master', red)),
    column('Tone', ...ampTone),
    ampOutput,
    cabinet,
  ],
  ANGEL: [
    column('Amp', knobTo10('gain', 'Gain', red), knobTo10('mstr', 'Master', red)),
    rows(3, 'Tone', ...ampTone, toggle('bt', 'Bottom'), toggle('midb', 'Mid boost'), toggle('bri', 'Bright')),
    ampOutput,
    cabinet,
  ],
  JAZZC: [
    column('Amp', knobTo10('vol', 'Volume', red), toggle('bri', 'Bright')),
    column('Tone', ...ampTone),
    ampOutput,
    cabinet,
  ],
  DELUXE: [
    column('Amp', oneToTen('vol', 'Volume', red), oneToTen('sag', 'Sag', red)),
    column('Tone', oneToTen('bass', 'Bass', grey), oneToTen('treb', 'Treble', grey)),
    column('Output', oneToTen('out', 'Output', white)),
    cabinet,
  ],
}
