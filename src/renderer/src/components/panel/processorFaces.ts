/*
 * Describes the front panels of three equalisers as plain data: titled sections, each with its
 * controls in order, built by the helpers of faceControls. The table at the end files them by
 * processor section and model code. A constant's name is also its model's code there, because the
 * shorthand object turns it into the map's key: renaming one changes the code that finds it.
 */
import type { ProcessorSection } from '../../../../shared/fx/records'
import { CAPS, type FaceLayout } from './face'
import { E88_HF, E88_HMF, E88_LF, E88_LMF, freq, k, mix, pm, sw, ten } from './faceControls'

const { grey, cyan, blue, green, red } = CAPS

/**
 * The bands run from low to high, each with its own cap colour. The outer two have Shelf and Hi-Q,
 * where the middle two have a Q marked from wide to narrow.
 */
const E88: FaceLayout = {
  sections: [
    {
      title: 'Low',
      controls: [sw('lt', 'Shelf'), freq('lf', grey, E88_LF), pm('lg', 'Gain', grey), sw('lq', 'Hi-Q')],
    },
    {
      title: 'Low mid',
      controls: [freq('lmf', cyan, E88_LMF), pm('lmg', 'Gain', cyan), k('lmq', 'Q', cyan, ['wide', 'narrow'])],
    },
    {
      title: 'High mid',
      controls: [freq('hmf', blue, E88_HMF), pm('hmg', 'Gain', blue), k('hmq', 'Q', blue, ['wide', 'narrow'])],
    },
    {
      title: 'High',
      controls: [sw('ht', 'Shelf'), freq('hf', green, E88_HF), pm('hg', 'Gain', green), sw('hq', 'Hi-Q')],
    },
    { title: 'Output', controls: [mix('mix', 'Mix', '125%')] },
  ],
}

/**
 * Codes that start with 1 belong to Low and High, those with 5 to Mid-range. Red marks the boosts,
 * grey the cuts and the bandwidth.
 */
const PULSAR: FaceLayout = {
  sections: [
    { title: 'Low', controls: [sw('1lf', 'Freq'), ten('1lb', 'Boost', red), ten('1latt', 'Atten', grey)] },
    {
      title: 'High',
      rows: 2,
      controls: [
        sw('1hf', 'Freq'),
        ten('1hb', 'Boost', red),
        sw('1hattf', 'Atten sel'),
        ten('1hatt', 'Atten', grey),
        ten('1hw', 'Bandwidth', grey),
      ],
    },
    {
      title: 'Mid-range',
      rows: 2,
      controls: [
        sw('5lf', 'Low peak'),
        ten('5lb', 'Boost', red),
        sw('5mf', 'Dip freq'),
        ten('5md', 'Dip', grey),
        sw('5hf', 'High peak'),
        ten('5hb', 'Boost', red),
      ],
    },
    { title: 'Output', controls: [sw('eq1', 'Program'), sw('eq5', 'Mid-range'), mix('mix', 'Mix', '125%')] },
  ],
}

/**
 * The band codes spell their frequencies, as "2k5" for 2.5 kHz.
 */
const MACH4: FaceLayout = {
  sections: [
    {
      title: 'Bands',
      rows: 1,
      controls: [
        pm('sub', 'Sub', grey),
        pm('40', '40 Hz', grey),
        pm('160', '160 Hz', grey),
        pm('650', '650 Hz', grey),
        pm('2k5', '2.5 kHz', grey),
      ],
    },
    { title: 'Air', controls: [ten('air', 'Air', blue), sw('airm', 'Air freq'), sw('again', 'Auto')] },
    { title: 'Output', controls: [mix('mix', 'Mix', '125%')] },
  ],
}

/** Models whose panel is drawn after the device, by section and code. The others get one from their parameters. */
export const LAYOUTS: Readonly<Record<ProcessorSection, ReadonlyMap<string, FaceLayout>>> = {
  gate: new Map(),
  eq: new Map(Object.entries({ E88, PULSAR, MACH4 })),
  dyn: new Map(),
}
