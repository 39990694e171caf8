import { expect, test, vi } from 'vitest'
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
