import { isLevelEnabled, type LogCategory, type LogEntry, type LogLevel } from '../../../../shared/domain/logs'
import { someNames } from '../../utils/someNames'

export interface LogFilter {
  minLevel: LogLevel
  /** None chosen shows all. */
  categories: ReadonlySet<LogCategory>
  search: string
  /** Entries up to this one were cleared from view. */
  clearedThroughSeq: number
}

/** Both lists as one, in order. An entry that stands in both, or twice, stays once. */
export function mergeBySeq(first: readonly LogEntry[], second: readonly LogEntry[]): LogEntry[] {
  if (first.length === 0 && second.every(({ seq }, at) => at === 0 || seq > (second[at - 1]?.seq ?? 0))) {
    return [...second]
  }
  const bySeq = new Map<number, LogEntry>()
  for (const entry of first) bySeq.set(entry.seq, entry)
  for (const entry of second) bySeq.set(entry.seq, entry)
  return [...bySeq.values()].sort((a, b) => a.seq - b.seq)
}

export function matchesLogFilter(entry: LogEntry, filter: LogFilter): boolean {
  const { minLevel, categories, clearedThroughSeq } = filter
  if (entry.seq <= clearedThroughSeq || !isLevelEnabled(entry.level, minLevel)) return false
  if (categories.size > 0 && !categories.has(entry.category)) return false
  const wanted = filter.search.toLowerCase()
  // "CH 1" on every other page is "ch.1" here.
  const asKey = wanted.replace(/^([a-z]+) (?=\d)/, '$1.')
  return wanted === '' || holds(entry, wanted) || (asKey !== wanted && holds(entry, asKey))
}

const holds = ({ message, category, data }: LogEntry, wanted: string): boolean =>
  message.toLowerCase().includes(wanted) || category.includes(wanted) || dataHolds(data, wanted)

function dataHolds(data: LogEntry['data'], wanted: string): boolean {
  if (!data) return false
  try {
    return JSON.stringify(data).toLowerCase().includes(wanted)
  } catch {
    return false
  }
}

/** What an entry speaks of, such as a scene and its console: "Outro · FOH". */
export function subjectOf(data: LogEntry['data']): string {
  const { name, console, host, changes, total } = data ?? {}
  // An evening has hundreds of them, and somebody looks for the one that opened a microphone.
  const change = Array.isArray(changes) ? someNames(changes, Number(total ?? changes.length)) : undefined
  const isText = (value: unknown) => typeof value === 'string' && value !== ''
  return [...new Set([name, change, console ?? host].filter(isText))].join(' · ')
}

const padded = (value: number, digits = 2) => String(value).padStart(digits, '0')

/** "14:03:07.042", in local time. */
export function formatLogTime(ms: number): string {
  const time = new Date(ms)
  return `${padded(time.getHours())}:${padded(time.getMinutes())}:${padded(time.getSeconds())}.${padded(time.getMilliseconds(), 3)}`
}

export const formatLogDate = (ms: number): string => new Date(ms).toLocaleString()

export function stringifyLogData(data: unknown): string {
  try {
    return JSON.stringify(data, null, 2) ?? String(data)
  } catch {
    return String(data)
  }
}
