/*
 * Chooses the kind of drawing for an effect model. The model's own entry is looked up first, and
 * the family decides when there is none, so a model needs an entry only where it departs from its
 * family.
 */
import { fxFamily } from '../../../../../shared/fx/catalog'
import type { FxFamily } from '../../../../../shared/fx/records'

type FxVisualKind =
  'reverb' | 'delay' | 'modulation' | 'stereo' | 'pitch' | 'keys' | 'geq' | 'limiter' | 'saturation' | 'strip' | 'none'

/** Models that are drawn otherwise than their family. */
const BY_MODEL: ReadonlyMap<string, FxVisualKind> = new Map([
  ['DOUBLE', 'stereo'],
  ['V-IMG', 'stereo'],
  ['DIMCRS', 'stereo'],
  ['GEQ', 'geq'],
  ['PIA', 'geq'],
  ['MACH4', 'geq'],
  ['LIMITER', 'limiter'],
  ['PCORR', 'keys'],
])

/**
 * The Record type makes a new family a compile error until it has a drawing here.
 */
const BY_FAMILY: Readonly<Record<FxFamily, FxVisualKind>> = {
  Reverb: 'reverb',
  Delay: 'delay',
  Modulation: 'modulation',
  Pitch: 'pitch',
  'EQ & dynamics': 'none',
  'Amp & colour': 'saturation',
  'Channel strip': 'strip',
  Utility: 'none',
}

export const fxVisualKind = (code: string): FxVisualKind => BY_MODEL.get(code) ?? BY_FAMILY[fxFamily(code)]
