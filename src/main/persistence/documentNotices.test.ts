import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { collectDocumentNotices } from './documentNotices'

test('documents that are set aside together are told of together, and each once', () => {
  vi.useFakeTimers()
  const { noteSetAside, onSetAside, setAsideFiles } = collectDocumentNotices('data')
  const told = vi.fn()
  onSetAside(told)
  noteSetAside('/data/scenes/a.json')
  vi.advanceTimersByTime(300)
  noteSetAside('/data/scenes/b.json')
  vi.runAllTimers()
  noteSetAside('/data/patch-lists/c.json')
  vi.runAllTimers()
  expect(told.mock.calls).toEqual([[['a.json', 'b.json']], [['c.json']]])
  expect(setAsideFiles()).toEqual(['a.json', 'b.json', 'c.json'])
  vi.useRealTimers()
})

test('a single document that another program keeps open doesn’t pass for a folder where nothing can be saved', () => {
  const folder = mkdtempSync(join(tmpdir(), 'corvane-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const { all, troubles } = collectDocumentNotices(folder)
  troubles.onUnsaved(join(folder, 'song.json'), Object.assign(new Error('in use'), { code: 'EPERM' }))
  expect(all()).toEqual(['song.json couldn’t be saved: in use'])
})
