/*
 * Holds the hand-drawn front panels as tables of sections and controls, and the lookup that finds
 * them by section and model code. The names of the constants become the codes in that lookup, so
 * renaming one detaches its panel from the model. Tokens are written in lower case, since the code
 * that fills a panel compares them that way.
 */
import type { ProcessorSection } from '../../../../../shared/fx/records'
import { CAPS, type FaceSection } from '../face'
import {
  bipolarKnob,
  column,
  E88_HF,
  E88_HMF,
  E88_LF,
  E88_LMF,
  freq,
  knob,
  knobTo10,
  mixKnob,
  rows,
  toggle,
} from './controls'

const { grey, cyan, blue, green, red } = CAPS

export const E88 = [
  column('Low', toggle('lt', 'Shelf'), freq('lf', grey, E88_LF), bipolarKnob('lg', 'Gain', grey), toggle('lq', 'Hi-Q')),
  column(
    'Low mid',
    freq('lmf', cyan, E88_LMF),
    bipolarKnob('lmg', 'Gain', cyan),
    knob('lmq', 'Q', cyan, ['wide', 'narrow']),
  ),
  column(
    'High mid',
    freq('hmf', blue, E88_HMF),
    bipolarKnob('hmg', 'Gain', blue),
    knob('hmq', 'Q', blue, ['wide', 'narrow']),
  ),
  column(
    'High',
    toggle('ht', 'Shelf'),
    freq('hf', green, E88_HF),
    bipolarKnob('hg', 'Gain', green),
    toggle('hq', 'Hi-Q'),
  ),
  column('Output', mixKnob('mix', 'Mix', '125%')),
]

/**
 * The order here is the order from left to right on the panel.
 */
export const MACH4_BANDS = [
  bipolarKnob('sub', 'Sub', grey),
  bipolarKnob('40', '40 Hz', grey),
  bipolarKnob('160', '160 Hz', grey),
  bipolarKnob('650', '650 Hz', grey),
  bipolarKnob('2k5', '2.5 kHz', grey),
]

/**
 * One control to a column puts the five bands side by side, while the three controls of Air are
 * stacked.
 */
export const MACH4 = [
  rows(1, 'Bands', ...MACH4_BANDS),
  column('Air', knobTo10('air', 'Air', blue), toggle('airm', 'Air freq'), toggle('again', 'Auto')),
  column('Output', mixKnob('mix', 'Mix', '125%')),
]

/**
 * Controls fill a column from the top, so their order pairs them: in High, with two rows, Freq
 * stands over Boost, Atten sel over Atten, and Bandwidth is alone in the third column.
 */
const PULSAR = [
  column('Low', toggle('1lf', 'Freq'), knobTo10('1lb', 'Boost', red), knobTo10('1latt', 'Atten', grey)),
  rows(
    2,
    'High',
    toggle('1hf', 'Freq'),
    knobTo10('1hb', 'Boost', red),
    toggle('1hattf', 'Atten sel'),
    knobTo10('1hatt', 'Atten', grey),
    knobTo10('1hw', 'Bandwidth', grey),
  ),
  rows(
    2,
    'Mid-range',
    toggle('5lf', 'Low peak'),
    knobTo10('5lb', 'Boost', red),
    toggle('5mf', 'Dip freq'),
    knobTo10('5md', 'Dip', grey),
    toggle('5hf', 'High peak'),
    knobTo10('5hb', 'Boost', red),
  ),
  column('Output', toggle('eq1', 'Program'), toggle('eq5', 'Mid-range'), mixKnob('mix', 'Mix', '125%')),
]

/** Models whose panel is drawn after the device, by section and code. The others get one from their parameters. */
export const LAYOUTS: Readonly<Record<ProcessorSection, ReadonlyMap<string, readonly FaceSection[]>>> = {
  gate: new Map(),
  eq: new Map(Object.entries({ E88, PULSAR, MACH4 })),
  dyn: new Map(),
}
