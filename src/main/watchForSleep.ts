const LOOK_MS = 500
/** Nothing else holds this process up for so long. */
const SLEEP_MS = 3000
/** Nobody's hand is as quick after opening a laptop. */
const JUST_MS = 1000

/** Gives what tells whether this computer has just woken: what a window says then, it said before the sleep. */
export function watchForSleep(): () => boolean {
  // The wall clock, since a monotonic one may stop meanwhile.
  let awakeAt = Date.now()
  let wokeAt = Number.NEGATIVE_INFINITY
  const look = () => {
    const now = Date.now()
    if (now - awakeAt >= SLEEP_MS) wokeAt = now
    awakeAt = now
    return now - wokeAt < JUST_MS
  }
  setInterval(look, LOOK_MS).unref()
  return look
}
