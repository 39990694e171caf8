import { CAPS } from '../../panel/face'
import {
  column,
  E88_HF,
  E88_HMF,
  E88_LF,
  E88_LMF,
  freq,
  k,
  mix,
  pm,
  rows,
  sw,
  switched,
  ten,
} from '../../panel/faces/controls'
import { MACH4_BANDS } from '../../panel/faces/processors'
import { PULSAR_EQS, TWO_MIDS } from './toneAndDynamics'

const { grey, cyan, blue, green, white, orange, red } = CAPS

const eqMix = mix('mix', 'EQ mix', '125%')

export const CHANNEL_STRIPS = {
  '*EVEN*': [
    switched(
      'g_on',
      rows(
        3,
        'Gate',
        k('g_thr', 'Threshold', green),
        sw('g_m40', '−40'),
        k('g_hyst', 'Hysteresis', green),
        k('g_range', 'Range', green),
        k('g_rel', 'Release', green),
        sw('g_fast', 'Fast attack'),
      ),
    ),
    switched(
      'eq_on',
      // A band in each column, then the switches of the outer two.
      rows(
        3,
        'EQ',
        freq('lf', grey, E88_LF, 'Low freq'),
        pm('lg', 'Low gain', grey),
        sw('lq', 'Low Hi-Q'),
        freq('lmf', cyan, E88_LMF, 'Low-mid freq'),
        pm('lmg', 'Low-mid gain', cyan),
        k('lmq', 'Low-mid Q', cyan, ['wide', 'narrow']),
        freq('hmf', blue, E88_HMF, 'High-mid freq'),
        pm('hmg', 'High-mid gain', blue),
        k('hmq', 'High-mid Q', blue, ['wide', 'narrow']),
        freq('hf', green, E88_HF, 'High freq'),
        pm('hg', 'High gain', green),
        sw('hq', 'High Hi-Q'),
        sw('lt', 'Low shelf'),
        sw('ht', 'High shelf'),
      ),
    ),
    switched(
      'd_con',
      rows(
        2,
        'Compressor',
        k('d_cthr', 'Threshold', orange),
        sw('d_ratio', 'Ratio'),
        sw('d_crec', 'Recovery'),
        sw('d_cfast', 'Fast attack'),
      ),
    ),
    switched(
      'd_lon',
      column('Limiter', k('d_lthr', 'Threshold', red), sw('d_lrec', 'Recovery'), sw('d_lfast', 'Fast attack')),
    ),
    column('Output', k('d_gain', 'Gain', white), eqMix),
  ],
  '*SOUL*': [
    switched(
      'g_on',
      rows(
        3,
        'Gate',
        k('g_thr', 'Threshold', green),
        k('g_range', 'Range', green),
        sw('g_mode', 'Mode'),
        k('g_hld', 'Hold', green),
        k('g_rel', 'Release', green),
        sw('g_fast', 'Fast attack'),
      ),
    ),
    switched(
      'eq_on',
      rows(
        2,
        'EQ',
        k('lf', 'Low freq', grey),
        pm('lg', 'Low gain', grey),
        ...TWO_MIDS,
        k('hf', 'High freq', green),
        pm('hg', 'High gain', green),
      ),
    ),
    switched(
      'd_on',
      rows(
        3,
        'Compressor',
        k('d_thr', 'Threshold', orange),
        sw('d_ratio', 'Ratio'),
        k('d_rel', 'Release', orange),
        sw('d_fast', 'Fast attack'),
        sw('d_peak', 'Peak'),
      ),
    ),
    column('Output', eqMix),
  ],
  '*VINTAGE*': [
    switched(
      'd_on',
      rows(
        3,
        '76 Limiter',
        k('d_in', 'Input', grey),
        k('d_out', 'Output', grey),
        sw('d_ratio', 'Ratio'),
        k('d_att', 'Attack', grey, ['1', '7']),
        k('d_rel', 'Release', grey, ['1', '7']),
      ),
    ),
    ...PULSAR_EQS,
    switched(
      'l_on',
      column('LA Leveler', k('l_ingain', 'Gain', white), k('l_peak', 'Peak reduction', white), sw('l_mode', 'Mode')),
    ),
  ],
  '*BUS*': [
    switched(
      'w_on',
      rows(
        3,
        'Warmth',
        k('w_drv', 'Drive', red),
        pm('w_hrm', 'Harmonics', red),
        pm('w_col', 'Colour', red),
        k('w_trim', 'Trim', grey),
        k('w_mix', 'Mix', grey, ['0', '100%']),
      ),
    ),
    switched(
      'eq_on',
      rows(
        2,
        'EQ',
        sw('lf', 'Low freq'),
        pm('lg', 'Low gain', grey),
        sw('mf', 'Mid freq'),
        pm('mg', 'Mid gain', cyan),
        sw('hf', 'High freq'),
        pm('hg', 'High gain', blue),
        sw('mq', 'Mid Hi-Q'),
        pm('g', 'Gain', white),
      ),
    ),
    switched(
      'd_on',
      rows(
        3,
        'Compressor',
        k('d_thr', 'Threshold', orange),
        sw('d_ratio', 'Ratio'),
        k('d_gain', 'Gain', orange),
        sw('d_att', 'Attack'),
        sw('d_rel', 'Release'),
      ),
    ),
    column('Output', eqMix),
  ],
  '*MASTER*': [
    switched(
      't_on',
      column('Tape', k('t_drv', 'Drive', red), k('t_spd', 'Speed', grey, ['7.5', '30']), pm('t_low', 'Low', orange)),
    ),
    switched('eq_on', rows(2, 'EQ', ...MACH4_BANDS, ten('air', 'Air', blue))),
    switched(
      'e_on',
      rows(
        2,
        'Enhancer',
        k('e_bass', 'Bass', red),
        k('e_bassf', 'Bass freq', red),
        k('e_mid', 'Mid', orange),
        k('e_midq', 'Mid Q', orange),
        k('e_high', 'High', cyan),
        k('e_highf', 'High freq', cyan),
        k('e_stlvl', 'Stereo level', blue),
        sw('e_st', 'Stereo'),
        k('e_mlvl', 'Mono level', green),
        sw('e_m', 'Mono'),
        k('e_lmf', 'Low mono freq', blue),
      ),
    ),
    switched(
      'l_on',
      rows(
        3,
        'Limiter',
        k('l_gin', 'Input gain', red),
        k('l_sqz', 'Squeeze', orange),
        k('l_knee', 'Knee', orange),
        k('l_att', 'Attack', blue),
        k('l_rel', 'Release', blue),
        sw('l_again', 'Auto gain'),
      ),
    ),
    column('Output', pm('l_gout', 'Gain', white)),
  ],
}
