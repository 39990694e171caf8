/*
 * Gives the width at which a sound is drawn. DIMCRS has it from its pressed switches, 0.15 for
 * none up to 0.97 for four; other models from a percentage.
 */
import { clamp } from '../../../../../shared/utils/faderLaw'
import { type FxValues, numberOf, TOKENS } from './fxValues'

/** From 0, a point in the middle, to 1. */
export function stereoWidth(code: string, values: FxValues): number {
  if (code !== 'DIMCRS') return clamp(numberOf(values, TOKENS.width, 50) / 100, 0, 1)
  const pressed = ['sw1', 'sw2', 'sw3', 'sw4'].filter((token) => numberOf(values, [token], 0) > 0).length
  return pressed > 0 ? 0.25 + 0.18 * pressed : 0.15
}
