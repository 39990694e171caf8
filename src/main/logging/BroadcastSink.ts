import { isLevelEnabled, type LogEntry, type LogLevel } from '../../shared/domain/logs'
import type { LogSink } from './Logger'

const BATCH_MS = 100

/** Hands on what arrives within 100 ms of the first entry as one list. */
export class BroadcastSink implements LogSink {
  readonly #emit: (entries: LogEntry[]) => void
  readonly #minLevel: LogLevel
  #pending: LogEntry[] = []

  /** `emit` must not throw: logging that failure would start the next batch, and so on for ever. */
  constructor(emit: (entries: LogEntry[]) => void, minLevel: LogLevel = 'info') {
    this.#emit = emit
    this.#minLevel = minLevel
  }

  write(entry: LogEntry): void {
    if (!isLevelEnabled(entry.level, this.#minLevel)) return
    if (this.#pending.length === 0) setTimeout(() => this.#deliver(), BATCH_MS)
    this.#pending.push(entry)
  }

  #deliver(): void {
    const entries = this.#pending
    this.#pending = []
    this.#emit(entries)
  }
}
