import type { RecallEffects } from '../scenes'

/** Of a recall that changes nothing. */
export const NO_EFFECTS: RecallEffects = {
  patched: [],
  powered: [],
  unpowered: [],
  leftPowered: [],
  gains: [],
  masters: [],
  mixes: [],
  opened: [],
  silenced: [],
  emptied: [],
  toMains: [],
  offMains: [],
  raised: [],
  raisedUnheard: [],
  lowered: [],
  straight: [],
  panned: [],
  regrouped: [],
  equalized: [],
  dynamics: [],
  inserts: [],
  renamed: [],
  oscillators: [],
}
