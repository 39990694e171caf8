import type { ParamRange } from '../../../../shared/domain/params'

interface DelayUnit {
  label: string
  unit: string
  min: number
  max: number
  step: number
}

/** By the console's codes, in the order in which they are offered. */
export const DELAY_UNITS = {
  M: { label: 'Metres', unit: 'm', min: 0, max: 150, step: 0.1 },
  FT: { label: 'Feet', unit: 'ft', min: 0.5, max: 500, step: 0.5 },
  MS: { label: 'Milliseconds', unit: 'ms', min: 0.5, max: 500, step: 0.1 },
  SMP: { label: 'Samples', unit: 'smp', min: 16, max: 500, step: 1 },
} satisfies Record<string, DelayUnit>

/** A console may name a unit that we don't know: its time is read as milliseconds. */
export const delayUnit = (mode: string): DelayUnit =>
  Object.hasOwn(DELAY_UNITS, mode) ? DELAY_UNITS[mode as keyof typeof DELAY_UNITS] : DELAY_UNITS.MS

export const delayRange = ({ min, max, step }: DelayUnit): ParamRange => ({ min, max, step, scale: 'linear' })

const SPEED_OF_SOUND = 343
const METRES_A_FOOT = 0.3048
const SAMPLES_A_SECOND = 48_000

export function delayMs(mode: string, value: number): number {
  switch (mode) {
    case 'M':
      return (value / SPEED_OF_SOUND) * 1000
    case 'FT':
      return ((value * METRES_A_FOOT) / SPEED_OF_SOUND) * 1000
    case 'SMP':
      return (value / SAMPLES_A_SECOND) * 1000
    default:
      return value
  }
}
