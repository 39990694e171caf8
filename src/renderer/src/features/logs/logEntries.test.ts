/*
 * Checks the pure helpers behind the log page with tables of cases: joining lists by sequence
 * number, naming what an entry speaks of, and filtering. A builder fills in valid defaults, so a
 * case spells out just the fields it depends on. Joined and filtered lists are compared as
 * sequence numbers, which covers both the choice of entries and their order.
 */
import { expect, test } from 'vitest'
import type { LogEntry } from '../../../../shared/domain/logs'
import { type LogFilter, matchesLogFilter, mergeBySeq, subjectOf } from './logEntries'

/**
 * The overrides are spread last, so they win over the defaults.
 */
const entry = (seq: number, more: Partial<LogEntry> = {}): LogEntry => ({
  seq,
  ts: 0,
  level: 'info',
  category: 'app',
  message: `Entry ${seq}`,
  ...more,
})
const entries = (...seqs: number[]) => seqs.map((seq) => entry(seq))

// The second case repeats numbers within one list, so it can't take the shortcut that copies an
// ascending list. The third does take it, and its gap between 4 and 7 stays.
test.each([
  [entries(1, 2, 3), entries(3, 4, 5), [1, 2, 3, 4, 5]],
  [[], entries(1, 2, 1, 2, 3), [1, 2, 3]],
  [[], entries(4, 7), [4, 7]],
])('lists that overlap hold each entry once and in order', (first, second, expected) => {
  expect(mergeBySeq(first, second).map(({ seq }) => seq)).toEqual(expected)
})

// Equal parts are said once, a name that isn't text is passed over, and the host counts where no
// console is given. Of a total of 30 changes three are named, which leaves 27.
test.each([
  [{ id: 's-1', name: 'Outro', console: 'FOH' }, 'Outro · FOH'],
  [{ name: 'FOH', console: 'FOH', host: '10.0.0.5' }, 'FOH'],
  [{ host: '10.0.0.5', name: 7 }, '10.0.0.5'],
  [{ changes: ['ch.36/mute=false', 'ch.37/mute=false'], console: 'FOH' }, 'ch.36/mute=false, ch.37/mute=false · FOH'],
  [
    { changes: ['ch.1/mute=true', 'ch.2/mute=true', 'ch.3/mute=true', 'ch.4/mute=true'], total: 30 },
    'ch.1/mute=true, ch.2/mute=true, ch.3/mute=true and 27 more',
  ],
  [undefined, ''],
])('an entry with %j speaks of "%s"', (data, subject) => {
  expect(subjectOf(data)).toBe(subject)
})

const log = [
  entry(1, { level: 'debug', message: 'Ping' }),
  entry(2, { category: 'connection', message: 'Connected', data: { host: '10.0.0.5' } }),
  entry(3, { level: 'warn', category: 'osc', data: { changes: ['ch.1/mute=true'] } }),
  entry(4, { level: 'error', category: 'scene', message: 'Scene recall failed' }),
]
/**
 * Lets the whole sample through, as its numbers begin at 1, above the mark of 0.
 */
const everything: LogFilter = { minLevel: 'debug', categories: new Set(), search: '', clearedThroughSeq: 0 }

test.each<[string, Partial<LogFilter>, number[]]>([
  ['everything', {}, [1, 2, 3, 4]],
  ['warnings and worse', { minLevel: 'warn' }, [3, 4]],
  ['two categories', { categories: new Set(['osc', 'scene']) }, [3, 4]],
  ['a word in the message', { search: 'RECALL' }, [4]],
  ['a word in the data', { search: '10.0.0.5' }, [2]],
  ['a strip as the pages call it', { search: 'CH 1' }, [3]],
  ['what came after the view was cleared', { clearedThroughSeq: 3 }, [4]],
])('the list shows %s', (_, part, expected) => {
  expect(log.filter((each) => matchesLogFilter(each, { ...everything, ...part })).map(({ seq }) => seq)).toEqual(
    expected,
  )
})
