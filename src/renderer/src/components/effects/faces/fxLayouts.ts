import type { FaceSection } from '../../panel/face'
import { CHANNEL_STRIPS } from './channelStrips'
import { DELAYS_AND_MODULATION } from './delaysAndModulation'
import { REVERBS } from './reverbs'
import { TONE_AND_DYNAMICS } from './toneAndDynamics'

/** The front panel of every effect, by its code. */
export const FX_LAYOUTS: ReadonlyMap<string, readonly FaceSection[]> = new Map(
  Object.entries({ ...REVERBS, ...DELAYS_AND_MODULATION, ...TONE_AND_DYNAMICS, ...CHANNEL_STRIPS }),
)
