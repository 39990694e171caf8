/*
 * Checks the wording on both sides of its unit changes, against a fixed time.
 */
import { expect, test } from 'vitest'
import { lastSeenText } from './lastSeen'

const NOW = Date.UTC(2026, 5, 10, 12)

test.each([
  [undefined, 'never connected'],
  [0.4, 'last seen just now'],
  [5, 'last seen 5 min ago'],
  [59.4, 'last seen 59 min ago'],
  [90, 'last seen 2 h ago'],
  [47 * 60, 'last seen 47 h ago'],
  [48 * 60, `last seen ${new Date(NOW - 48 * 3_600_000).toLocaleDateString()}`],
])('%s minutes ago', (minutes, text) => {
  // An undefined passes through minutes && unchanged. 90 minutes are 1.5 hours, which round to 2.
  expect(lastSeenText(minutes && NOW - minutes * 60_000, NOW)).toBe(text)
})
