import type { ParamChange, ParamKey, ParamValue } from '../../../shared/domain/params'
import { reportedChanges } from '../state/reportedChanges'

/** The least time between two hand-overs. */
export const DESK_APPLY_MS = 33

let waiting = new Map<ParamKey, ParamValue>()
let timer: ReturnType<typeof setTimeout> | undefined
let lastHandOver = Number.NEGATIVE_INFINITY

/**
 * The console's own changes on their way into the store. One moving fader brings 80 messages a second and
 * each hand-over copies the whole value map, so they go in together, latest value first: at once after a
 * quiet spell, then every 33 ms.
 */
export const deskChanges = {
  push(changes: readonly ParamChange[]): void {
    for (const { key, value } of changes) waiting.set(key, value)
    if (timer !== undefined) return
    const wait = DESK_APPLY_MS - (performance.now() - lastHandOver)
    if (wait <= 0) deskChanges.flush()
    else timer = setTimeout(deskChanges.flush, wait)
  },

  flush(): void {
    clearTimeout(timer)
    timer = undefined
    if (waiting.size === 0) return
    const changes = [...waiting].map(([key, value]) => ({ key, value }))
    waiting = new Map()
    lastHandOver = performance.now()
    reportedChanges.apply(changes)
  },

  /** What waits is out of date. The next change shows at once. */
  clear(): void {
    clearTimeout(timer)
    timer = undefined
    waiting = new Map()
    lastHandOver = Number.NEGATIVE_INFINITY
  },
}
