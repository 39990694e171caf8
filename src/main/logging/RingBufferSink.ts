/*
 * Keeps the latest log entries in memory and answers filtered queries by walking back from the
 * newest, so that a limit cuts off the oldest matches.
 */
import { isLevelEnabled, type LogEntry, type LogQuery } from '../../shared/domain/logs'
import type { LogSink } from './Logger'

const DEFAULT_LIMIT = 1000

/** The newest entries, for the logs page. */
export class RingBufferSink implements LogSink {
  readonly #capacity: number
  readonly #entries: LogEntry[] = []

  constructor(capacity = 5000) {
    this.#capacity = capacity
  }

  write(entry: LogEntry): void {
    this.#entries.push(entry)
    if (this.#entries.length > this.#capacity) this.#entries.shift()
  }

  /** The newest matches, oldest first. */
  query(query: LogQuery = {}): LogEntry[] {
    const { limit = DEFAULT_LIMIT, sinceSeq = 0 } = query
    const found: LogEntry[] = []
    for (let at = this.#entries.length - 1; at >= 0 && found.length < limit; at--) {
      const entry = this.#entries[at]
      // The logger numbers entries upwards, so the first one at or below `sinceSeq` ends the walk:
      // with 4 to 8 held and `sinceSeq` 6, it stops at 6 and returns 7 and 8.
      if (!entry || entry.seq <= sinceSeq) break
      if (matches(entry, query)) found.push(entry)
    }
    return found.reverse()
  }
}

function matches(entry: LogEntry, { minLevel, categories, search }: LogQuery): boolean {
  if (minLevel && !isLevelEnabled(entry.level, minLevel)) return false
  if (categories && !categories.includes(entry.category)) return false
  return !search || entry.message.toLowerCase().includes(search.toLowerCase())
}
