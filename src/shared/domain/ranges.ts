import { FADER_MAX_DB, FADER_MIN_DB, type ParamRange, type ParamScale } from './params'

const range = (min: number, max: number, step: number, scale: ParamScale = 'linear'): ParamRange => ({
  min,
  max,
  step,
  scale,
})

/** What the console takes, in the units that it displays. */
export const RANGES = {
  fader: range(FADER_MIN_DB, FADER_MAX_DB, 0.1, 'fader'),
  pan: range(-100, 100, 1),
  width: range(-150, 150, 1),
  trim: range(-18, 18, 0.5),
  balance: range(-9, 9, 0.5),
  /** The console clamps to what the input's hardware allows and reports back what it took. */
  preampGain: range(-3, 60, 0.5),
  lowCut: range(20, 2000, 1, 'log'),
  highCut: range(50, 20000, 1, 'log'),
  gateThreshold: range(-80, 0, 0.5),
  gateRange: range(3, 60, 0.5),
  gateAttack: range(0, 120, 0.5),
  gateHold: range(0, 200, 1),
  gateRelease: range(4, 4000, 1, 'log'),
  eqGain: range(-15, 15, 0.25),
  eqFreq: range(20, 20000, 1, 'log'),
  eqQ: range(0.44, 10, 0.01, 'log'),
  dynThreshold: range(-60, 0, 0.5),
  dynRatio: range(1.1, 100, 0.1, 'log'),
  dynKnee: range(0, 5, 1),
  dynAttack: range(0, 120, 0.5),
  dynHold: range(1, 2000, 1, 'log'),
  dynRelease: range(4, 4000, 1, 'log'),
  dynMakeup: range(-6, 12, 0.5),
  percent: range(0, 100, 1),
  color: range(1, 12, 1),
  oscLevel: range(-40, 6, 0.5),
  oscFreq: range(20, 20000, 1, 'log'),
  icon: range(0, 999, 1),
  /** In the unit that the strip's delay mode names. */
  delay: range(0, 500, 0.1),
  scFreq: range(20, 20000, 1, 'log'),
  scQ: range(0.44, 10, 0.01, 'log'),
  xoDepth: range(0, 20, 0.5),
  dim: range(0, 40, 1),
  monLimit: range(-40, 0, 1),
  monDelay: range(0.1, 100, 0.1),
} as const satisfies Record<string, ParamRange>
