import { CAPS, type FaceControl, type FaceSection } from '../../panel/face'
import { column, k, mix, pm, rows, sw, switched, ten } from '../../panel/faces/controls'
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
  const at = (band: string) => GEQ_BANDS.findIndex(([token]) => token === band)
  return GEQ_BANDS.slice(at(first), at(last) + 1).map(([token, label]) => ({ token, label, cap, bipolar: true }))
}

const octaveBands = (cap: string, ...tokens: string[]) =>
  tokens.map((token) => pm(token, GEQ_BANDS.find(([band]) => band === token)?.[1] ?? token, cap))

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
  sw(filter, 'Filter'),
  k(hz, 'Freq', cap),
  k(q, 'Q', cap),
  pm(gain, 'Gain', cap),
  k(threshold, 'Threshold', cap),
  sw(ratio, 'Ratio'),
  k(attack, 'Attack', cap),
  k(release, 'Release', cap),
  sw(mode, 'Above/below'),
]

const deq3Band = (n: 1 | 2 | 3, cap: string): FaceSection =>
  rows(
    3,
    `Band ${n}`,
    ...deqBand(
      [`${n}-filt`, `${n}-f`, `${n}-q`, `${n}-g`, `${n}-thr`, `${n}-ratio`, `${n}-att`, `${n}-rel`, `${n}-mode`],
      cap,
    ),
  )

const PULSAR_EQ1 = [
  sw('1lf', 'Low freq'),
  ten('1lb', 'Low boost', red),
  ten('1latt', 'Low atten', grey),
  sw('1hf', 'High freq'),
  ten('1hb', 'High boost', red),
  ten('1hw', 'Bandwidth', grey),
  sw('1hattf', 'Atten freq'),
  ten('1hatt', 'High atten', grey),
]

const PULSAR_EQ5 = [
  sw('5lf', 'Low peak'),
  ten('5lb', 'Boost', red),
  sw('5mf', 'Dip freq'),
  ten('5md', 'Dip', grey),
  sw('5hf', 'High peak'),
  ten('5hb', 'Boost', red),
]

export const PULSAR_EQS = [
  switched('eq1', rows(3, 'Program EQ', ...PULSAR_EQ1), 'EQ1'),
  switched('eq5', rows(2, 'Mid-range', ...PULSAR_EQ5), 'EQ5'),
]

/** The sweepable middle bands of a channel's EQ. */
export const TWO_MIDS = [
  k('lmf', 'Low-mid freq', cyan),
  pm('lmg', 'Low-mid gain', cyan),
  k('lmq', 'Low-mid Q', cyan),
  sw('lmf3', 'Low-mid ÷3'),
  k('hmf', 'High-mid freq', blue),
  pm('hmg', 'High-mid gain', blue),
  k('hmq', 'High-mid Q', blue),
  sw('hmf3', 'High-mid ×3'),
]

const cabinet = column('Cabinet', sw('cab', 'Cab sim'))
const ampOutput = column('Output', ten('out', 'Output', white))
const ampTone = [ten('bass', 'Bass', grey), ten('mid', 'Middle', grey), ten('treb', 'Treble', grey)]
const oneToTen = (token: string, label: string, cap: string) => k(token, label, cap, ['1', '10'])

export const TONE_AND_DYNAMICS = {
  EXT: [
    column('Return', sw('egrp', 'Group'), k('ein', 'Input', cyan), sw('emode', 'Mode')),
    column('Output', k('lat', 'Latency 0–800', grey), pm('trim', 'Trim', white)),
  ],
  GEQ: [
    rows(2, 'Low', ...geqBands('20', '200', grey)),
    rows(2, 'Mid', ...geqBands('250', '2k', cyan)),
    rows(2, 'High', ...geqBands('2k5', '20k', blue)),
    column('Output', sw('type', 'TruEQ'), pm('TRIM', 'Trim', white)),
  ],
  PIA: [
    rows(1, 'Low', ...octaveBands(grey, '31', '63', '125', '250', '500')),
    rows(1, 'High', ...octaveBands(blue, '1k', '2k', '4k', '8k', '16k')),
    column('Output', pm('gain', 'Gain', white), mix('mix', 'Mix', '125%')),
  ],
  DEQ3: [deq3Band(1, cyan), deq3Band(2, blue), deq3Band(3, green)],
  'C5-CMB': [
    rows(
      4,
      'Compressor',
      k('thr', 'Threshold', grey),
      sw('ratio', 'Ratio'),
      pm('gain', 'Gain', grey),
      sw('slope', 'Slope'),
      k('att', 'Attack', grey),
      k('rel', 'Release', grey),
      sw('arel', 'Auto release'),
    ),
    switched('sbcon', column('SBC', k('sbc', 'Speed', orange)), 'SBC'),
    rows(
      4,
      'Bands',
      ...[red, orange, green, cyan, blue].flatMap((cap, i) => [
        pm(`thr_${i + 1}`, `Threshold ${i + 1}`, cap),
        pm(`gain_${i + 1}`, `Gain ${i + 1}`, cap),
        pm(`width_${i + 1}`, `Width ${i + 1}`, cap),
        sw(`byp_${i + 1}`, `Bypass ${i + 1}`),
      ]),
    ),
    column('Solo', k('bandsel', 'Band', grey), sw('$bdsolo', 'Band solo')),
    column('Output', mix()),
  ],
  LIMITER: [
    column('Input', k('gin', 'Gain', red)),
    rows(
      3,
      'Limiter',
      k('sqz', 'Squeeze', orange),
      k('knee', 'Knee', orange),
      sw('again', 'Auto gain'),
      k('att', 'Attack', blue),
      k('rel', 'Release', blue),
    ),
    column('Output', pm('gout', 'Gain', white)),
  ],
  SPKMAN: [
    rows(
      2,
      'Filters',
      k('hpf', 'Low cut', grey),
      sw('hptype', 'Low cut type'),
      k('lpf', 'High cut', grey),
      sw('lptype', 'High cut type'),
    ),
    column('Tilt EQ', k('tiltf', 'Freq', green), pm('tiltg', 'Gain', green)),
    rows(
      2,
      'Alignment',
      k('dist', 'Distance m', cyan),
      k('pos', 'Position m', cyan),
      k('phase', 'Phase', cyan),
      sw('invert', 'Invert'),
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
      column('Limiter', k('limthr', 'Threshold', red), k('limrms', 'RMS', red), k('limrel', 'Release', red)),
    ),
  ],
  'DE-S2': [
    column('L / Mid', k('lo', 'Low', blue), k('hi', 'High', blue)),
    column('R / Side', k('los', 'Low', green), k('his', 'High', green)),
    column('Setup', sw('gdr', 'Voice'), sw('mode', 'Mode')),
  ],
  SOUL: [
    column('Low', k('lf', 'Freq', grey), pm('lg', 'Gain', grey)),
    column('Low mid', k('lmf', 'Freq', cyan), sw('lmf3', '÷3'), k('lmq', 'Q', cyan), pm('lmg', 'Gain', cyan)),
    column('High mid', k('hmf', 'Freq', blue), sw('hmf3', '×3'), k('hmq', 'Q', blue), pm('hmg', 'Gain', blue)),
    column('High', k('hf', 'Freq', green), pm('hg', 'Gain', green)),
    column('Output', mix('mix', 'Mix', '125%')),
  ],
  E88,
  E84: [
    column('Low', sw('lf', 'Freq'), pm('lg', 'Gain', grey)),
    column('Mid', sw('mf', 'Freq'), pm('mg', 'Gain', cyan), sw('mq', 'Hi-Q')),
    column('High', sw('hf', 'Freq'), pm('hg', 'Gain', blue)),
    column('Output', pm('g', 'Gain', white), mix('mix', 'Mix', '125%')),
  ],
  F110: [
    switched('peq', rows(4, 'Parametric', ...TWO_MIDS)),
    switched(
      'shv',
      rows(
        2,
        'Shelving',
        sw('lf', 'Low freq'),
        pm('lg', 'Low gain', grey),
        sw('hf', 'High freq'),
        pm('hg', 'High gain', green),
      ),
    ),
    column('Output', pm('g', 'Gain', white), mix('mix', 'Mix', '125%')),
  ],
  PULSAR: [...PULSAR_EQS, column('Output', mix('mix', 'Mix', '125%'))],
  MACH4,
  ENHANCE: [
    rows(
      2,
      'Exciter',
      k('bass', 'Bass', red),
      k('bassf', 'Bass freq', red),
      k('mid', 'Mid', orange),
      k('midq', 'Mid Q', orange),
      k('high', 'High', cyan),
      k('highf', 'High freq', cyan),
    ),
    column('Stereo', sw('st', 'Stereo'), k('stlv', 'Level', blue), k('lmf', 'Low mono freq', blue)),
    column('Mono', sw('m', 'Mono'), k('lmvl', 'Level', green)),
    column('Output', k('g', 'Gain', white), sw('solo', 'Solo')),
  ],
  EXCITER: [
    column('Tune', k('tune', 'Tune', blue), k('peak', 'Peak', blue), k('zfill', 'Zero fill', blue)),
    column('Harmonics', k('harm', 'Harmonics', orange), pm('timbre', 'Timbre', orange, ['odd', 'even'])),
    column('Output', mix(), sw('dry', 'Dry')),
  ],
  'P-BASS': [
    column('Bass', k('int', 'Intensity', red), k('bass', 'Bass', red), k('xf', 'Crossover', grey)),
    column('Monitor', sw('solo', 'Solo')),
  ],
  TAPE: [
    column('Tape', k('drv', 'Drive', red), k('spd', 'Speed', grey, ['7.5', '30'])),
    column('Tone', pm('low', 'Low', orange), pm('hi', 'High', orange)),
    column('Output', pm('out', 'Gain', white)),
  ],
  BODY: [column('Body', k('body', 'Body', orange))],
  RACKAMP: [
    rows(
      2,
      'Amp',
      ten('pre', 'Preamp', red),
      ten('buzz', 'Buzz', red),
      ten('punch', 'Punch', red),
      ten('crunch', 'Crunch', red),
    ),
    column('Tone', ten('leq', 'Low EQ', grey)),
    ampOutput,
    cabinet,
  ],
  UKROCK: [
    column('Amp', ten('gain', 'Gain', red), ten('mstr', 'Master', red)),
    column('Tone', ...ampTone),
    ampOutput,
    cabinet,
  ],
  ANGEL: [
    column('Amp', ten('gain', 'Gain', red), ten('mstr', 'Master', red)),
    rows(3, 'Tone', ...ampTone, sw('bt', 'Bottom'), sw('midb', 'Mid boost'), sw('bri', 'Bright')),
    ampOutput,
    cabinet,
  ],
  JAZZC: [
    column('Amp', ten('vol', 'Volume', red), sw('bri', 'Bright')),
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
