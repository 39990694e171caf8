import { FADER_MAX_DB, FADER_MIN_DB, type ParamRange, type ParamScale } from '../../../../shared/domain/params'

const range = (min: number, max: number, step: number, scale: ParamScale = 'linear'): ParamRange => ({
  min,
  max,
  step,
  scale,
})

/** The console's own ranges, for the time until it tells them. */
export const FALLBACK_RANGES = {
  fader: range(FADER_MIN_DB, FADER_MAX_DB, 0.1, 'fader'),
  pan: range(-100, 100, 1),
  width: range(-150, 150, 1),
  trim: range(-18, 18, 0.5),
  balance: range(-9, 9, 0.5),
  preampGain: range(-3, 60, 0.5),
  lowCut: range(20, 2000, 1, 'log'),
  highCut: range(50, 20_000, 1, 'log'),
  gateThreshold: range(-80, 0, 0.5),
  gateRange: range(3, 60, 0.5),
  gateAttack: range(0, 120, 0.5),
  gateHold: range(0, 200, 1),
  gateRelease: range(4, 4000, 1, 'log'),
  eqGain: range(-15, 15, 0.25),
  eqFreq: range(20, 20_000, 1, 'log'),
  eqQ: range(0.44, 10, 0.01, 'log'),
  dynThreshold: range(-60, 0, 0.5),
  dynRatio: range(1.1, 100, 0.1, 'log'),
  dynKnee: range(0, 5, 1),
  dynAttack: range(0, 120, 0.5),
  dynHold: range(1, 2000, 1, 'log'),
  dynRelease: range(4, 4000, 1, 'log'),
  dynMakeup: range(-6, 12, 0.5),
  percent: range(0, 100, 1),
} satisfies Record<string, ParamRange>
