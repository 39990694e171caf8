/*
 * Turns a modulation effect's speed, depth and wave into a curve over time. lfoShape settles the
 * rate first, because the duration and the phase of each point depend on it; ROTARY takes its rate
 * from rotorHz and has full depth. The curve is then sampled at 241 points.
 */
import { clamp } from '../../../../../shared/utils/faderLaw'
import { type FxValues, numberOf, steps, type TimePoints, TOKENS, upperText } from './fxValues'

interface LfoShape {
  rateHz: number
  /** From 0 to 1. */
  depth: number
  /** In seconds. */
  duration: number
  wave: keyof typeof WAVES
  /** Heights from -1 to 1. */
  points: TimePoints
}

/** By the phase of the cycle, from 0 to 1. */
const WAVES = {
  sine: (phase: number) => Math.sin(2 * Math.PI * phase),
  // Starts at -1, reaches 1 at half the cycle and comes back.
  triangle: (phase: number) => 1 - 4 * Math.abs(phase - 0.5),
  'saw-up': (phase: number) => 2 * phase - 1,
  'saw-down': (phase: number) => 1 - 2 * phase,
}

const WAVE_NAMES: ReadonlyMap<string, LfoShape['wave']> = new Map([
  ['TRI', 'triangle'],
  ['SAW+', 'saw-up'],
  ['SAW-', 'saw-down'],
])

export function lfoShape(code: string, values: FxValues): LfoShape {
  const isRotary = code === 'ROTARY'
  const rateHz = clamp(isRotary ? rotorHz(values) : numberOf(values, TOKENS.speed, 0.5), 0, 50)
  const depthPercent = isRotary ? 100 : numberOf(values, TOKENS.depth, 50)
  const depth = clamp(depthPercent / 100, 0.05, 1)
  const wave = WAVE_NAMES.get(upperText(values, 'wave')) ?? 'sine'
  // About two seconds, never more than eight cycles, always a whole one.
  const duration = rateHz === 0 ? 2 : Math.max(Math.min(2, 8 / rateHz), 1.25 / rateHz)
  return {
    rateHz,
    depth,
    duration,
    wave,
    points: steps(240).map((part) => {
      const t = part * duration
      // The remainder is the phase within the cycle: at 2 Hz, 0.75 s is 1.5 cycles, so phase 0.5.
      return [t, depth * WAVES[wave]((t * rateHz) % 1)]
    }),
  }
}

/**
 * Anything but FAST or SLOW, a missing switch included, stands still at 0.
 */
function rotorHz(values: FxValues): number {
  const speed = upperText(values, 'sw')
  if (speed === 'FAST') return numberOf(values, ['hi'], 6)
  return speed === 'SLOW' ? numberOf(values, ['lo'], 0.8) : 0
}
