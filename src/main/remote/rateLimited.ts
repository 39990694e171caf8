import type { LogLevel } from '../../shared/domain/logs'
import { logSource, OWN_WINDOW } from '../ipc/callContext'
import type { CategoryLogger } from '../logging/Logger'

/** For what anybody on the network can cause: a flood of it would wash the show out of the log. */
export function rateLimited(log: CategoryLogger['warn'], linesPerMinute = 20): CategoryLogger['warn'] {
  const isWelcome = perMinute(linesPerMinute)
  return (message, data) => {
    if (isWelcome('')) log(message, data)
  }
}

/** For the log itself: whatever a tablet asks for, wrongly or too often, leaves no more lines than a busy engineer's. */
export function limitTabletLines(): (level: LogLevel) => boolean {
  const isWelcome = perMinute(100)
  return (level) => {
    const source = logSource()
    return level === 'debug' || source === OWN_WINDOW || isWelcome(source)
  }
}

/** Whether it is still one of the first so many in this minute, for each name. */
function perMinute(limit: number): (name: string) => boolean {
  const counts = new Map<string, number>()
  let since = Number.NEGATIVE_INFINITY
  return (name) => {
    const now = performance.now()
    if (now - since >= 60_000) {
      since = now
      counts.clear()
    }
    const count = (counts.get(name) ?? 0) + 1
    counts.set(name, count)
    return count <= limit
  }
}
