import type { FxModelSpec } from '../../../../../shared/fx/records'
import { clamp } from '../../../../../shared/utils/faderLaw'
import { type FxValues, numberOf } from './fxValues'

/** What the limiter makes of a level, in dB: its ceiling is 0 dB before the output gain. */
export function limiterTransfer(values: FxValues): (inDb: number) => number {
  const input = numberOf(values, ['gin'], 0)
  const output = numberOf(values, ['gout'], 0)
  const knee = clamp(numberOf(values, ['knee'], 2), 0, 10) * 1.5
  return (inDb) => {
    const over = inDb + input
    if (Math.abs(over) < knee / 2) return over - (over + knee / 2) ** 2 / (2 * knee) + output
    return Math.min(0, over) + output
  }
}

const DRIVE_TOKENS = ['gain', 'drv', 'pre', 'crunch', 'int', 'harm', 'peak', 'body', 'stlv', 'vol']

/** How hard an amp or a colour is driven, from 0 to 1. */
export function saturationDrive(spec: FxModelSpec | undefined, values: FxValues): number {
  for (const token of DRIVE_TOKENS) {
    const param = spec?.params.find((candidate) => candidate.token === token)
    const value = values[token]
    if (!param || typeof value !== 'number' || !Number.isFinite(value)) continue
    const { min = 0, max = 10 } = param
    return max > min ? clamp((value - min) / (max - min), 0, 1) : 0.5
  }
  return 0.5
}

/** A soft clip of a wave between -1 and 1. */
export function saturate(x: number, drive: number): number {
  const hardness = 0.3 + 6 * drive
  return Math.tanh(hardness * x) / Math.tanh(hardness)
}
