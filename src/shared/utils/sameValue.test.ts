/*
 * Checks when a console value counts as the configured one.
 */
import { expect, test } from 'vitest'
import type { ParamValue } from '../domain/params'
import { sameValue } from './sameValue'

// The tolerance grows with the configured number: 12,345.678 allows about 1.23, while near 0 it
// stays at 0.0001, so 0.0002 differs.
test.each<[ParamValue | undefined, ParamValue, boolean]>([
  [Math.fround(-12.3), -12.3, true],
  [-12.4, -12.3, false],
  [Math.fround(12_345.678), 12_345.678, true],
  [0.0002, 0, false],
  [true, 1, true],
  [0, false, true],
  [2, true, true],
  [true, false, false],
  ['A', 'A', true],
  ['A', 'a', false],
  ['1', 1, false],
  [undefined, 0, false],
])('%j on the console, %j configured: %s', (current, configured, same) => {
  expect(sameValue(current, configured)).toBe(same)
})
