/*
 * Checks how trouble with documents becomes notices: what is gathered into one, what is withdrawn
 * again, and how a single file is told from a whole folder. Fake timers stand in for the waiting
 * in the first two tests; the last one tries a real folder.
 */
import { mkdtempSync, rmSync, type StatsFs } from 'node:fs'
import { statfs } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { collectDocumentNotices } from './documentNotices'

// Spying keeps the real functions, so that only `statfs` is replaced, and only where a test does
// so.
vi.mock('node:fs/promises', { spy: true })

test('documents that are set aside together are told of together, and each once', () => {
  vi.useFakeTimers()
  const { noteSetAside, onSetAside, setAsideFiles } = collectDocumentNotices('data')
  const told = vi.fn()
  onSetAside(told)
  noteSetAside('/data/scenes/a.json')
  // The first file starts a wait of 500 ms. After 300 the second still joins it, while the third
  // comes after the news and starts another.
  vi.advanceTimersByTime(300)
  noteSetAside('/data/scenes/b.json')
  vi.runAllTimers()
  noteSetAside('/data/patch-lists/c.json')
  vi.runAllTimers()
  expect(told.mock.calls).toEqual([[['a.json', 'b.json']], [['c.json']]])
  expect(setAsideFiles()).toEqual(['a.json', 'b.json', 'c.json'])
  vi.useRealTimers()
})

test('a full disk is told of until there is room', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const free = vi.mocked(statfs).mockResolvedValue({ bavail: 0, bsize: 4096 } as StatsFs)
  const { all, onOver, troubles } = collectDocumentNotices('data')
  const over = vi.fn()
  onOver(over)
  // The second failure finds the notice already there, and so starts no second watch for room.
  for (const file of ['a', 'b']) troubles.onUnsaved(file, Object.assign(new Error('full'), { code: 'ENOSPC' }))
  // The async variant lets the promise of each look at the disk settle between the timers.
  await vi.advanceTimersByTimeAsync(60_000)
  const [notice] = all()
  expect(notice).toContain('disk is full')
  // About 4 GB free, well over the 10 MiB at which the notice is withdrawn.
  free.mockResolvedValue({ bavail: 1e6, bsize: 4096 } as StatsFs)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(over.mock.calls).toEqual([[notice]])
  expect(all()).toEqual([])
})

test('a single document that another program keeps open doesn’t pass for a folder where nothing can be saved', () => {
  const folder = mkdtempSync(join(tmpdir(), 'corvane-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const { all, troubles } = collectDocumentNotices(folder)
  // The folder itself still takes a trial file, so the notice names the document and not the
  // folder.
  troubles.onUnsaved(join(folder, 'song.json'), Object.assign(new Error('in use'), { code: 'EPERM' }))
  expect(all()).toEqual(['song.json couldn’t be saved: in use'])
})
