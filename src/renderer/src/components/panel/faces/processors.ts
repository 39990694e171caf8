import type { ProcessorSection } from '../../../../../shared/fx/records'
import { CAPS, type FaceSection } from '../face'
import { column, E88_HF, E88_HMF, E88_LF, E88_LMF, freq, k, mix, pm, rows, sw, ten } from './controls'

const { grey, cyan, blue, green, red } = CAPS

export const E88 = [
  column('Low', sw('lt', 'Shelf'), freq('lf', grey, E88_LF), pm('lg', 'Gain', grey), sw('lq', 'Hi-Q')),
  column('Low mid', freq('lmf', cyan, E88_LMF), pm('lmg', 'Gain', cyan), k('lmq', 'Q', cyan, ['wide', 'narrow'])),
  column('High mid', freq('hmf', blue, E88_HMF), pm('hmg', 'Gain', blue), k('hmq', 'Q', blue, ['wide', 'narrow'])),
  column('High', sw('ht', 'Shelf'), freq('hf', green, E88_HF), pm('hg', 'Gain', green), sw('hq', 'Hi-Q')),
  column('Output', mix('mix', 'Mix', '125%')),
]

export const MACH4_BANDS = [
  pm('sub', 'Sub', grey),
  pm('40', '40 Hz', grey),
  pm('160', '160 Hz', grey),
  pm('650', '650 Hz', grey),
  pm('2k5', '2.5 kHz', grey),
]

export const MACH4 = [
  rows(1, 'Bands', ...MACH4_BANDS),
  column('Air', ten('air', 'Air', blue), sw('airm', 'Air freq'), sw('again', 'Auto')),
  column('Output', mix('mix', 'Mix', '125%')),
]

const PULSAR = [
  column('Low', sw('1lf', 'Freq'), ten('1lb', 'Boost', red), ten('1latt', 'Atten', grey)),
  rows(
    2,
    'High',
    sw('1hf', 'Freq'),
    ten('1hb', 'Boost', red),
    sw('1hattf', 'Atten sel'),
    ten('1hatt', 'Atten', grey),
    ten('1hw', 'Bandwidth', grey),
  ),
  rows(
    2,
    'Mid-range',
    sw('5lf', 'Low peak'),
    ten('5lb', 'Boost', red),
    sw('5mf', 'Dip freq'),
    ten('5md', 'Dip', grey),
    sw('5hf', 'High peak'),
    ten('5hb', 'Boost', red),
  ),
  column('Output', sw('eq1', 'Program'), sw('eq5', 'Mid-range'), mix('mix', 'Mix', '125%')),
]

/** Models whose panel is drawn after the device, by section and code. The others get one from their parameters. */
export const LAYOUTS: Readonly<Record<ProcessorSection, ReadonlyMap<string, readonly FaceSection[]>>> = {
  gate: new Map(),
  eq: new Map(Object.entries({ E88, PULSAR, MACH4 })),
  dyn: new Map(),
}
