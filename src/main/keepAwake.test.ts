/*
 * Walks `keepAwake` through the states of a link and checks when the blocker is started and
 * stopped.
 */
import { expect, test, vi } from 'vitest'
import type { ConnectionState } from '../shared/domain/connection'
import { keepAwake } from './keepAwake'

test('the computer stays awake from the first console to the end of its link, also while that is lost', () => {
  const blocker = { start: vi.fn(() => 7), stop: vi.fn() }
  const heed = keepAwake(blocker)
  // Returns totals since the start of the test, not of this step. The 7 is the id that `start`
  // gave, which `stop` must get back.
  const become = (...states: ConnectionState['status'][]) => {
    for (const status of states) heed({ status })
    return [blocker.start.mock.calls.length, blocker.stop.mock.calls]
  }
  expect(become('idle', 'connecting')).toEqual([0, []])
  expect(become('connected', 'reconnecting', 'connected')).toEqual([1, []])
  expect(become('idle', 'connecting')).toEqual([1, [[7]]])
  expect(become('connected')).toEqual([2, [[7]]])
})
