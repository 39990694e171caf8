/*
 * Plays a sleep by moving the faked clock without running its timers.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { watchForSleep } from './watchForSleep'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

test.each([
  ['first thing', 0, true],
  ['after the timers have run', 600, true],
  ['from somebody who has come back', 1500, false],
])('what is heard after a sleep %s', (_, ms, isLate) => {
  const hasJustWoken = watchForSleep()
  vi.advanceTimersByTime(10_000)
  expect(hasJustWoken()).toBe(false)
  vi.setSystemTime(Date.now() + 10_000)
  // With 1500, the look at 500 ms noticed the waking exactly 1000 ms ago, which no longer counts
  // as just now.
  vi.advanceTimersByTime(ms)
  expect(hasJustWoken()).toBe(isLate)
})
