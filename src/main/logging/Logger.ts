import { isLevelEnabled, type LogCategory, type LogData, type LogEntry, type LogLevel } from '../../shared/domain/logs'

export interface LogSink {
  /** Runs inside the caller's `log`: it queues work and never blocks, and never changes the entry. */
  write(entry: LogEntry): void
  flush?(): Promise<void>
}

/** What a service holds: the logger, bound to the service's category. */
export interface CategoryLogger {
  debug(message: string, data?: LogData): void
  info(message: string, data?: LogData): void
  warn(message: string, data?: LogData): void
  error(message: string, data?: LogData): void
  /** Ask before building large data for a debug entry. */
  isDebugEnabled(): boolean
}

interface LoggerOptions {
  sinks: readonly LogSink[]
  level?: LogLevel
  now?: () => number
  /** Asked before each entry is written. */
  accepts?: (level: LogLevel) => boolean
}

export class Logger {
  readonly #sinks: LogSink[]
  readonly #now: () => number
  readonly #accepts: (level: LogLevel) => boolean
  #level: LogLevel
  #seq = 0

  constructor({ sinks, level = 'info', now = Date.now, accepts = () => true }: LoggerOptions) {
    this.#sinks = [...sinks]
    this.#level = level
    this.#now = now
    this.#accepts = accepts
  }

  getLevel(): LogLevel {
    return this.#level
  }

  setLevel(level: LogLevel): void {
    this.#level = level
  }

  addSink(sink: LogSink): void {
    this.#sinks.push(sink)
  }

  log(level: LogLevel, category: LogCategory, message: string, data?: LogData): void {
    if (!isLevelEnabled(level, this.#level) || !this.#accepts(level)) return
    const entry: LogEntry = {
      seq: ++this.#seq,
      ts: this.#now(),
      level,
      category,
      message,
      ...(data && { data: sanitise(data) }),
    }
    for (const sink of this.#sinks) {
      try {
        sink.write(entry)
      } catch {
        // Reporting it would log again, and the other sinks still want the entry.
      }
    }
  }

  child(category: LogCategory): CategoryLogger {
    return {
      debug: (message, data) => this.log('debug', category, message, data),
      info: (message, data) => this.log('info', category, message, data),
      warn: (message, data) => this.log('warn', category, message, data),
      error: (message, data) => this.log('error', category, message, data),
      isDebugEnabled: () => isLevelEnabled('debug', this.#level),
    }
  }

  async flush(): Promise<void> {
    await Promise.all(this.#sinks.map((sink) => sink.flush?.()))
  }
}

const ignore = () => {}

export const nullLogger: CategoryLogger = {
  debug: ignore,
  info: ignore,
  warn: ignore,
  error: ignore,
  isDebugEnabled: () => false,
}

const SENSITIVE_KEY = /pin|password|secret|token/i

function sanitise(data: LogData): LogData {
  return Object.fromEntries(
    Object.entries(data).map(([key, value]) => [key, SENSITIVE_KEY.test(key) ? '[redacted]' : plain(value)]),
  )
}

function plain(value: unknown): unknown {
  if (typeof value === 'string') return short(value)
  if (!(value instanceof Error)) return value
  // Errors have no JSON form of their own: they would reach the log file as {}.
  const { name, message } = value
  return { name, message: short(message), stack: short(stackWithCauses(value)) }
}

const CAUSES_MAX = 3

/** "Cannot read song.json" tells nobody why; what the system said does. */
function stackWithCauses(error: Error): string {
  const stacks: string[] = []
  for (let each: unknown = error; each instanceof Error && stacks.length <= CAUSES_MAX; each = each.cause) {
    stacks.push(each.stack ?? String(each))
  }
  return stacks.join('\nCaused by ')
}

const TEXT_MAX = 4096

/**
 * Some texts quote all that a page or a tablet has sent: a few of them would fill the memory and wash the show out of
 * the log. What is left is a copy, since a mere slice would keep the whole text.
 */
const short = (text: string): string =>
  text.length > TEXT_MAX ? Buffer.from(text.slice(0, TEXT_MAX)).toString() : text
