import { setImmediate as letFadersThrough } from 'node:timers/promises'

/** Nobody feels a fader that comes so much later. */
const SLICE_MS = 5

/** To be awaited between the steps of work that grows with a document: faders, meters and tablets get their turn. */
export function pausesBetween(): () => Promise<void> {
  let since = performance.now()
  return async () => {
    if (performance.now() - since < SLICE_MS) return
    await letFadersThrough()
    since = performance.now()
  }
}
