/*
 * Sends entries through real loggers into the memory, file and broadcast sinks and checks what
 * comes out at the other end. Most checks go by `seq`, which the logger gives only to entries it
 * lets through, so a lost or misplaced entry shows as a wrong list of numbers. The file test works
 * in a temporary folder of its own, and the live feed runs on fake timers.
 */
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import type { LogQuery } from '../../shared/domain/logs'
import { BroadcastSink } from './BroadcastSink'
import { Logger } from './Logger'
import { RingBufferSink } from './RingBufferSink'
import { RotatingFileSink } from './RotatingFileSink'

test('entries are numbered, timed and cleaned of secrets, past a broken sink', () => {
  const ring = new RingBufferSink()
  const broken = {
    write: () => {
      throw new Error('disk on fire')
    },
  }
  // The broken sink stands first: the ring gets its entries only if the logger goes on after a
  // throw.
  const logger = new Logger({ sinks: [broken, ring], now: () => 7 })
  const log = logger.child('connection')

  // Dropped at the default level `info` before it is numbered, so "shown" becomes 1.
  log.debug('hidden')
  const err = new Error('boom', { cause: new Error('no such file') })
  log.info('shown', { newPIN: '1234', tokens: ['x'], err, host: 'x', auth: { token: 'nested' } })
  logger.setLevel('debug')
  log.debug('now shown')

  expect(ring.query()).toEqual([
    {
      seq: 1,
      ts: 7,
      level: 'info',
      category: 'connection',
      message: 'shown',
      data: {
        newPIN: '[redacted]',
        tokens: '[redacted]',
        err: { name: 'Error', message: 'boom', stack: expect.stringContaining('Caused by Error: no such file') },
        host: 'x',
        auth: { token: 'nested' },
      },
    },
    { seq: 2, ts: 7, level: 'debug', category: 'connection', message: 'now shown' },
  ])
})

test('an error that quotes all it was sent leaves room for other entries', () => {
  const ring = new RingBufferSink()
  const sent = 'x'.repeat(1_000_000)
  // The long text arrives as message, stack and `sent`. Each is cut to 4096 characters, which
  // leaves about 12,300 and the JSON around them.
  new Logger({ sinks: [ring] }).log('warn', 'ipc', 'rejected', { err: new Error(sent), sent })
  expect(JSON.stringify(ring.query()).length).toBeLessThan(20_000)
})

test.each<[LogQuery, number[]]>([
  [{}, [4, 5, 6, 7, 8]],
  [{ minLevel: 'warn' }, [5, 7]],
  [{ categories: ['user'] }, [6, 7, 8]],
  [{ categories: [] }, []],
  [{ search: 'MESSAGE 7' }, [7]],
  [{ search: '' }, [4, 5, 6, 7, 8]],
  [{ limit: 2 }, [7, 8]],
  [{ sinceSeq: 6 }, [7, 8]],
])('the ring answers %j', (query, expected) => {
  const ring = new RingBufferSink(5)
  const logger = new Logger({ sinks: [ring], level: 'debug' })
  // The ring of five has dropped 1 to 3 by the end, so `warn`, the odd numbers, finds only 5 and
  // 7.
  for (let n = 1; n <= 8; n++) logger.log(n % 2 ? 'warn' : 'debug', n <= 5 ? 'osc' : 'user', `message ${n}`)
  expect(ring.query(query).map(({ seq }) => seq)).toEqual(expected)
})

test('the log file keeps every line in order and a limited past', async () => {
  const dir = await mkdtemp(join(tmpdir(), 'corvane-log-'))
  // A line takes about 80 bytes here, so a file is full once it holds three.
  const sink = new RotatingFileSink(join(dir, 'logs'), { maxBytes: 200, maxFiles: 2 })
  const logger = new Logger({ sinks: [sink] })
  logger.log('info', 'app', 'entry')
  logger.log('info', 'app', 'entry')
  await logger.flush()
  expect(await readFile(join(dir, 'logs', 'corvane.log'), 'utf8')).toMatch(/^{"seq":1,.*}\n{"seq":2,.*}\n$/)

  for (let n = 3; n <= 20; n++) {
    logger.log('info', 'app', 'entry')
    // Each flush takes its one line as a batch and chains it to the one before, which keeps the
    // order without waiting.
    void logger.flush()
  }
  await logger.flush()
  const files = ['corvane.log.2', 'corvane.log.1', 'corvane.log']
  expect((await readdir(join(dir, 'logs'))).sort()).toEqual(files.toSorted())
  const lines = await Promise.all(files.map((name) => readFile(join(dir, 'logs', name), 'utf8')))
  const seqs = lines
    .join('')
    .trim()
    .split('\n')
    .map((line) => JSON.parse(line).seq)
  // Whatever is left must end at 20 without a gap: eight lines would have to be 13 to 20.
  expect(seqs).toEqual(seqs.map((_, at) => 20 - seqs.length + at + 1))
  await rm(dir, { recursive: true })
})

test('the live feed batches from the first entry on, without debug entries', () => {
  vi.useFakeTimers()
  const emit = vi.fn()
  const logger = new Logger({ sinks: [new BroadcastSink(emit)], level: 'debug' })
  logger.log('debug', 'app', 'quiet')
  logger.log('info', 'app', 'first')
  vi.advanceTimersByTime(90)
  logger.log('info', 'app', 'second')
  // That makes 100 ms since the first entry; a 100 ms wait begun anew by the second would still be
  // running.
  vi.advanceTimersByTime(10)
  expect(emit.mock.calls.map(([entries]) => entries.map(({ seq }: { seq: number }) => seq))).toEqual([[2, 3]])
  vi.advanceTimersByTime(500)
  expect(emit).toHaveBeenCalledOnce()
  vi.useRealTimers()
})
