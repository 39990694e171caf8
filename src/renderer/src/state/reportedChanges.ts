import type { ParamChange, ParamKey, ParamValue } from '../../../shared/domain/params'
import type { ConsoleSnapshot } from '../../../shared/ipc/records'
import { useConsoleStore } from './consoleStore'
import { withChanges } from './withChanges'

/** Longer than any write takes to come back. */
const OWN_WRITE_WINS_MS = 300

const writtenAt = new Map<ParamKey, number>()
const keptBack = new Map<ParamKey, ParamValue>()
let timer: ReturnType<typeof setTimeout> | undefined

/**
 * Every window hears every change, its own included, a little later. Taken in at once, these echoes would
 * pull a moving fader back to where it was and undo the last steps of a wheel. So for a moment after its
 * own write of a key this window keeps back what is said of that key, then takes in the newest of it.
 */
export const reportedChanges = {
  /** This window has just written these keys. */
  noteWrites(keys: Iterable<ParamKey>): void {
    const now = performance.now()
    for (const key of keys) writtenAt.set(key, now)
  },

  apply(changes: readonly ParamChange[]): void {
    const now = performance.now()
    const free = changes.filter(({ key, value }) => {
      // A late timer must not bring an older value back afterwards.
      keptBack.delete(key)
      if (!isHeld(key, now)) return true
      keptBack.set(key, value)
      return false
    })
    useConsoleStore.getState().apply(free)
    scheduleRelease(now)
  },

  /** The whole state, read anew. It says no more of a key just written than any other report does. */
  hydrate({ values, topology, fromCache }: ConsoleSnapshot): void {
    keptBack.clear()
    const now = performance.now()
    const { values: shown, hydrate } = useConsoleStore.getState()
    const own: ParamChange[] = []
    for (const key of writtenAt.keys()) {
      const reported = values[key]
      const value = shown[key]
      if (reported === undefined || value === undefined || !isHeld(key, now)) continue
      keptBack.set(key, reported)
      own.push({ key, value })
    }
    hydrate(withChanges(values, own), topology, fromCache)
    scheduleRelease(now)
  },

  /** Another console's state comes: nothing said or written before belongs to it. */
  forget(): void {
    keptBack.clear()
    writtenAt.clear()
    clearTimeout(timer)
    timer = undefined
  },
}

function isHeld(key: ParamKey, now: number): boolean {
  const at = writtenAt.get(key)
  if (at === undefined) return false
  if (now - at < OWN_WRITE_WINS_MS) return true
  writtenAt.delete(key)
  return false
}

function scheduleRelease(now: number): void {
  if (timer !== undefined || keptBack.size === 0) return
  const next = Math.min(...[...keptBack.keys()].map((key) => (writtenAt.get(key) ?? now) + OWN_WRITE_WINS_MS))
  timer = setTimeout(release, Math.max(0, next - now))
}

function release(): void {
  timer = undefined
  const now = performance.now()
  const due = [...keptBack].filter(([key]) => !isHeld(key, now))
  for (const [key] of due) keptBack.delete(key)
  useConsoleStore.getState().apply(due.map(([key, value]) => ({ key, value })))
  scheduleRelease(now)
}
