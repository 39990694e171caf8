const LOG_LEVEL_RANK = { debug: 10, info: 20, warn: 30, error: 40 } as const

export type LogLevel = keyof typeof LOG_LEVEL_RANK

export const LOG_LEVELS = ['debug', 'info', 'warn', 'error'] as const satisfies readonly LogLevel[]

/** In the order in which the logs page offers them. */
export const LOG_CATEGORIES = [
  'app',
  'connection',
  'osc',
  'protocol',
  'sync',
  'user',
  'scene',
  'persistence',
  'permission',
  'ipc',
  'renderer',
] as const

export type LogCategory = (typeof LOG_CATEGORIES)[number]

/** Plain JSON only: entries go to the log file, to windows and to tablets. */
export type LogData = Readonly<Record<string, unknown>>

export interface LogEntry {
  /** Counted from 1 in each run of the application, without gaps. */
  readonly seq: number
  /** Milliseconds since the epoch. */
  readonly ts: number
  readonly level: LogLevel
  readonly category: LogCategory
  readonly message: string
  readonly data?: LogData
}

/** The longest message that a page may hand in. */
export const PAGE_MESSAGE_MAX = 2000

export interface LogQuery {
  minLevel?: LogLevel | undefined
  categories?: readonly LogCategory[] | undefined
  search?: string | undefined
  limit?: number | undefined
  sinceSeq?: number | undefined
}

export function isLevelEnabled(level: LogLevel, threshold: LogLevel): boolean {
  return LOG_LEVEL_RANK[level] >= LOG_LEVEL_RANK[threshold]
}
