/*
 * Combines six rights into one answer: a single refusal makes it false.
 */
import { useCan } from '../../state/selectors'

/** A run changes settings of all these kinds. */
export function useMayRun(): boolean {
  // All the hooks run before the answer is formed: joined by `&&`, their number could differ
  // between renders.
  const rights = [
    useCan({ capability: 'mix.fader' }),
    useCan({ capability: 'mix.mute' }),
    useCan({ capability: 'mix.pan' }),
    useCan({ capability: 'routing.edit' }),
    useCan({ capability: 'processing.edit' }),
    useCan({ capability: 'sends.edit' }),
  ]
  return rights.every(Boolean)
}
