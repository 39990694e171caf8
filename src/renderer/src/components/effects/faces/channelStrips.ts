/*
 * Describes the front panels of the effects that combine several processors in one slot, as data
 * without behaviour. Each entry is a list of sections, built when the module loads by helpers that
 * group controls and, with switched, put a section under an on/off parameter. The first argument
 * of a control is its token, from which the panel derives the parameter to read and write; the
 * label is only print. FX_LAYOUTS merges this table with those of the other effects, and
 * FxSlotControls picks the controls for the loaded model.
 */
import { CAPS } from '../../panel/face'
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
  switched,
  toggle,
} from '../../panel/faces/controls'
import { MACH4_BANDS } from '../../panel/faces/processors'
import { PULSAR_EQS, TWO_MIDS } from './toneAndDynamics'

/**
 * Cap colours tell neighbouring groups apart: in the four-band EQ of '*EVEN*', low is grey,
 * low-mid cyan, high-mid blue and high green. They have no effect on what a control sets.
 */
const { grey, cyan, blue, green, white, orange, red } = CAPS

/**
 * One object shared by the output sections of '*EVEN*', '*SOUL*' and '*BUS*', so a change here
 * shows on all three. The label says EQ because the knob stands in the output section, away from
 * the EQ it belongs to.
 */
const eqMix = mixKnob('mix', 'EQ mix', '125%')

/**
 * The asterisks belong to the codes and keep '*SOUL*' apart from the plain SOUL in the tone table;
 * in the merge, a later table would replace an equal key. Tokens count within one effect only:
 * 'lf' is a knob in '*SOUL*' and a switch in '*BUS*'. The number given to rows is the height, and
 * controls fill it downwards, column by column. In the EQ of '*SOUL*', with a height of 2, 'lf'
 * stands above 'lg' and 'hf' above 'hg', so inserting one control shifts all that follow. Imported
 * groups are spread into the lists while the module loads.
 */
export const CHANNEL_STRIPS = {
  '*EVEN*': [
    switched(
      'g_on',
      rows(
        3,
        'Gate',
        knob('g_thr', 'Threshold', green),
        toggle('g_m40', '−40'),
        knob('g_hyst', 'Hysteresis', green),
        knob('g_range', 'Range', green),
        knob('g_rel', 'Release', green),
        toggle('g_fast', 'Fast attack'),
      ),
    ),
    switched(
      'eq_on',
      // A band in each column, then the switches of the outer two.
      rows(
        3,
        'EQ',
        freq('lf', grey, E88_LF, 'Low freq'),
        bipolarKnob('lg', 'Low gain', grey),
        toggle('lq', 'Low Hi-Q'),
        freq('lmf', cyan, E88_LMF, 'Low-mid freq'),
        bipolarKnob('lmg', 'Low-mid gain', cyan),
        knob('lmq', 'Low-mid Q', cyan, ['wide', 'narrow']),
        freq('hmf', blue, E88_HMF, 'High-mid freq'),
        bipolarKnob('hmg', 'High-mid gain', blue),
        knob('hmq', 'High-mid Q', blue, ['wide', 'narrow']),
        freq('hf', green, E88_HF, 'High freq'),
        bipolarKnob('hg', 'High gain', green),
        toggle('hq', 'High Hi-Q'),
        toggle('lt', 'Low shelf'),
        toggle('ht', 'High shelf'),
      ),
    ),
    switched(
      'd_con',
      rows(
        2,
        'Compressor',
        knob('d_cthr', 'Threshold', orange),
        toggle('d_ratio', 'Ratio'),
        toggle('d_crec', 'Recovery'),
        toggle('d_cfast', 'Fast attack'),
      ),
    ),
    switched(
      'd_lon',
      column(
        'Limiter',
        knob('d_lthr', 'Threshold', red),
        toggle('d_lrec', 'Recovery'),
        toggle('d_lfast', 'Fast attack'),
      ),
    ),
    column('Output', knob('d_gain', 'Gain', white), eqMix),
  ],
  '*SOUL*': [
    switched(
      'g_on',
      rows(
        3,
        'Gate',
        knob('g_thr', 'Threshold', green),
        knob('g_range', 'Range', green),
        toggle('g_mode', 'Mode'),
        knob('g_hld', 'Hold', green),
        knob('g_rel', 'Release', green),
        toggle('g_fast', 'Fast attack'),
      ),
    ),
    switched(
      'eq_on',
      rows(
        2,
        'EQ',
        knob('lf', 'Low freq', grey),
        bipolarKnob('lg', 'Low gain', grey),
        ...TWO_MIDS,
        knob('hf', 'High freq', green),
        bipolarKnob('hg', 'High gain', green),
      ),
    ),
    switched(
      'd_on',
      rows(
        3,
        'Compressor',
        knob('d_thr', 'Threshold', orange),
        toggle('d_ratio', 'Ratio'),
        knob('d_rel', 'Release', orange),
        toggle('d_fast', 'Fast attack'),
        toggle('d_peak', 'Peak'),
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
        knob('d_in', 'Input', grey),
        knob('d_out', 'Output', grey),
        toggle('d_ratio', 'Ratio'),
        knob('d_att', 'Attack', grey, ['1', '7']),
        knob('d_rel', 'Release', grey, ['1', '7']),
      ),
    ),
    ...PULSAR_EQS,
    switched(
      'l_on',
      column(
        'LA Leveler',
        knob('l_ingain', 'Gain', white),
        knob('l_peak', 'Peak reduction', white),
        toggle('l_mode', 'Mode'),
      ),
    ),
  ],
  '*BUS*': [
    switched(
      'w_on',
      rows(
        3,
        'Warmth',
        knob('w_drv', 'Drive', red),
        bipolarKnob('w_hrm', 'Harmonics', red),
        bipolarKnob('w_col', 'Colour', red),
        knob('w_trim', 'Trim', grey),
        knob('w_mix', 'Mix', grey, ['0', '100%']),
      ),
    ),
    switched(
      'eq_on',
      rows(
        2,
        'EQ',
        toggle('lf', 'Low freq'),
        bipolarKnob('lg', 'Low gain', grey),
        toggle('mf', 'Mid freq'),
        bipolarKnob('mg', 'Mid gain', cyan),
        toggle('hf', 'High freq'),
        bipolarKnob('hg', 'High gain', blue),
        toggle('mq', 'Mid Hi-Q'),
        bipolarKnob('g', 'Gain', white),
      ),
    ),
    switched(
      'd_on',
      rows(
        3,
        'Compressor',
        knob('d_thr', 'Threshold', orange),
        toggle('d_ratio', 'Ratio'),
        knob('d_gain', 'Gain', orange),
        toggle('d_att', 'Attack'),
        toggle('d_rel', 'Release'),
      ),
    ),
    column('Output', eqMix),
  ],
  '*MASTER*': [
    switched(
      't_on',
      column(
        'Tape',
        knob('t_drv', 'Drive', red),
        knob('t_spd', 'Speed', grey, ['7.5', '30']),
        bipolarKnob('t_low', 'Low', orange),
      ),
    ),
    switched('eq_on', rows(2, 'EQ', ...MACH4_BANDS, knobTo10('air', 'Air', blue))),
    switched(
      'e_on',
      rows(
        2,
        'Enhancer',
        knob('e_bass', 'Bass', red),
        knob('e_bassf', 'Bass freq', red),
        knob('e_mid', 'Mid', orange),
        knob('e_midq', 'Mid Q', orange),
        knob('e_high', 'High', cyan),
        knob('e_highf', 'High freq', cyan),
        knob('e_stlvl', 'Stereo level', blue),
        toggle('e_st', 'Stereo'),
        knob('e_mlvl', 'Mono level', green),
        toggle('e_m', 'Mono'),
        knob('e_lmf', 'Low mono freq', blue),
      ),
    ),
    switched(
      'l_on',
      rows(
        3,
        'Limiter',
        knob('l_gin', 'Input gain', red),
        knob('l_sqz', 'Squeeze', orange),
        knob('l_knee', 'Knee', orange),
        knob('l_att', 'Attack', blue),
        knob('l_rel', 'Release', blue),
        toggle('l_again', 'Auto gain'),
      ),
    ),
    column('Output', bipolarKnob('l_gout', 'Gain', white)),
  ],
}
