/*
 * Checks the conversion of delay values to milliseconds, and the fallback for unknown units.
 */
import { expect, test } from 'vitest'
import { delayMs, delayUnit } from './delay'

test.each([
  ['M', 3.43, 10],
  ['FT', 1, 0.889],
  ['SMP', 48, 1],
  ['MS', 12.5, 12.5],
  ['YD', 7, 7],
])('a delay in %s of %d lasts %d ms', (mode, value, ms) => {
  expect(delayMs(mode, value)).toBeCloseTo(ms, 3)
})

// "constructor" is a property that plain objects inherit, so it proves that only the table's own
// keys count.
test('a unit that nobody knows counts as milliseconds', () => {
  expect(['YD', 'constructor', 'SMP'].map((mode) => delayUnit(mode).unit)).toEqual(['ms', 'ms', 'smp'])
})
