import { useUiStore } from './uiStore'

/**
 * What the mixer has at its left edge. After an outage, and back from another page, a finger has to find the strip that was
 * there. No part of a store: it changes with each step of a swipe.
 */
export const mixerScroll: {
  view?: string
  /** Counted in strips of the view: 16.5 is the middle of its 17th. */
  left: number
} = { left: 0 }

/** For banks of another size, wherever it was chosen: the next pull would go to the kick instead of the singer. */
export function keepLeftmostStrip(): void {
  const { view, left } = mixerScroll
  if (view) useUiStore.getState().setMixerBankStart(view, Math.round(left))
}
