/*
 * Writes a log entry as one line of text, with its data behind it if there is any.
 */
import { inspect } from 'node:util'
import { isLevelEnabled, type LogEntry, type LogLevel } from '../../shared/domain/logs'
import type { LogSink } from './Logger'

/** Readable lines on the terminal, for developers. */
export class ConsoleSink implements LogSink {
  readonly #minLevel: LogLevel

  constructor(minLevel: LogLevel = 'debug') {
    this.#minLevel = minLevel
  }

  write(entry: LogEntry): void {
    if (!isLevelEnabled(entry.level, this.#minLevel)) return
    const { ts, level, category, message, data } = entry
    // Padding to five characters keeps the categories in one column: "INFO" gets a blank, "ERROR"
    // none.
    const line = `${new Date(ts).toISOString()} ${level.toUpperCase().padEnd(5)} [${category}] ${message}`
    // Warnings and worse go to stderr, so they stay visible when stdout is redirected.
    const stream = isLevelEnabled(level, 'warn') ? process.stderr : process.stdout
    stream.write(data ? `${line} ${inspect(data)}\n` : `${line}\n`)
  }
}
