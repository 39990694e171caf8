import type { ParamValue } from '../domain/params'
import { sameValue } from './sameValue'

/** In dB, as nearly everything that hands move. */
const UNHEARD_STEP = 0.5

export interface Shown {
  value: ParamValue | undefined
  /** A level, and no input's number. */
  isGradual: boolean
}

/**
 * "3 dB quieter" would be louder once a hand at the desk has pulled the fader down further, and "3 dB louder" would open a
 * microphone that somebody has closed.
 */
export function hasMoved(shown: Shown | undefined, now: ParamValue | undefined, wanted: ParamValue): boolean {
  const { value: then, isGradual } = shown ?? {}
  if (then === undefined || now === undefined || sameValue(now, then) || sameValue(now, wanted)) return false
  if (!isGradual) return true
  const isFurtherDown = Number(now) < Math.min(Number(then), Number(wanted)) - UNHEARD_STEP
  return isFurtherDown || (Number(wanted) > Number(then) && Number(now) > Number(wanted) + UNHEARD_STEP)
}
