import { clamp } from '../../../../../shared/utils/faderLaw'
import { type FxValues, numberOf } from './fxValues'

/** The note switches of Pitch Fix, from C up to B. */
export const PCORR_NOTES = [
  'sw_c',
  'sw_db',
  'sw_d',
  'sw_eb',
  'sw_e',
  'sw_f',
  'sw_gb',
  'sw_g',
  'sw_ab',
  'sw_a',
  'sw_bb',
  'sw_b',
] as const

/** The notes that the correction snaps to. On the console a switch that is on leaves its note out. */
export const enabledNotes = (values: FxValues): boolean[] =>
  PCORR_NOTES.map((token) => numberOf(values, [token], 0) === 0)

export interface PitchVoice {
  /** With the cents as a fraction. */
  semitones: number
  /** From 0 to 1. */
  level: number
}

export function pitchVoices(code: string, values: FxValues): PitchVoice[] {
  const semitones = (n: 1 | 2 | '', fallback: number) =>
    numberOf(values, [`semi${n}`], fallback) + numberOf(values, [`cent${n}`], 0) / 100
  const octave = (n: 1 | 2) => ({ semitones: -12 * n, level: heard(numberOf(values, [`oct${n}`], 50) / 100) })
  const shifted = (n: 1 | 2, fallback: number) => ({
    semitones: semitones(n, fallback),
    level: heard(10 ** (numberOf(values, [`lvl${n}`], 0) / 20)),
  })
  switch (code) {
    case 'D-PITCH':
      return [shifted(1, 7), shifted(2, -5)]
    case 'SUB':
      return [octave(1), octave(2)]
    case 'SUB-M':
      return [{ semitones: -12, level: 1 }]
    default:
      return [{ semitones: semitones('', 0), level: 1 }]
  }
}

/** A voice that is nearly silent can still be seen. */
const heard = (level: number) => clamp(level, 0.05, 1)
