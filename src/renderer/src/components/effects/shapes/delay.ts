/*
 * Works out the echoes that a delay's drawing shows. delayTaps puts the heights from levels at
 * multiples of the delay time, the first one a full delay time after 0. For DEL/REV it also asks
 * for a hall's shape, whose duration can stretch the drawing.
 */
import { clamp } from '../../../../../shared/utils/faderLaw'
import { type FxValues, numberOf, type TimePoints, TOKENS } from './fxValues'
import { type ReverbShape, reverbShape } from './reverb'

/** Times in seconds. */
interface DelayTaps {
  duration: number
  time: number
  /** One for each echo. */
  taps: TimePoints
  /** Of the model that is a delay and a reverb in one. */
  tail?: ReverbShape
}

const MOST_ECHOES = 12
const FAINTEST_ECHO = 0.04

export function delayTaps(code: string, values: FxValues): DelayTaps {
  const time = clamp(numberOf(values, TOKENS.delayTime, 400), 1, 3000) / 1000
  const taps = levels(code, values).map((level, i) => [(i + 1) * time, level] as const)
  const tail = code === 'DEL/REV' ? tailShape(values) : undefined
  return {
    time,
    taps,
    duration: Math.max((taps.length + 0.5) * time, 4 * time, tail?.duration ?? 0),
    ...(tail && { tail }),
  }
}

function levels(code: string, values: FxValues): number[] {
  if (code === 'TAP-DL') {
    const repeats = clamp(Math.round(numberOf(values, ['rep'], 4)), 1, 16)
    const slopeDb = numberOf(values, ['slp'], -3)
    // The slope is in dB per echo: -6 gives 1, 0.501, 0.251. The floor of 0.02 keeps steep slopes
    // drawable, and a rising slope stays at 1.
    return Array.from({ length: repeats }, (_, i) => clamp(10 ** ((slopeDb * i) / 20), 0.02, 1))
  }
  const feedback = clamp(numberOf(values, TOKENS.feedback, 40) / 100, 0, 0.98)
  // Feedback 0 still leaves one echo, as 0 ** 0 is 1.
  const all = Array.from({ length: MOST_ECHOES }, (_, i) => feedback ** i)
  return all.filter((level) => level >= FAINTEST_ECHO)
}

const tailShape = (values: FxValues) =>
  reverbShape('HALL', {
    pdel: numberOf(values, ['pdel'], 20),
    dcy: numberOf(values, ['dcy'], 1.5),
    size: numberOf(values, ['size'], 50),
  })
