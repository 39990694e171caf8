import type { CategoryLogger } from '../logging/Logger'

const PER_MINUTE = 20

/** For what anybody on the network can cause: a flood of it would wash the show out of the log. */
export function seldom(log: CategoryLogger['warn']): CategoryLogger['warn'] {
  let since = Number.NEGATIVE_INFINITY
  let told = 0
  return (message, data) => {
    const now = performance.now()
    if (now - since >= 60_000) {
      since = now
      told = 0
    }
    if (told++ < PER_MINUTE) log(message, data)
  }
}
