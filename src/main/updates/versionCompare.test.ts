/*
 * Checks the order of version texts in both directions, with the expected sign between the two.
 */
import { expect, test } from 'vitest'
import { versionCompare } from './versionCompare'

test.each([
  ['0.10.0', 1, '0.9.3'],
  ['v0.4', 0, ' 0.4.0'],
  ['1.0.1', 1, '1.0'],
  ['0.13.0', 1, '0.13.0-beta.1'],
  ['1.0.0-beta.10', 1, '1.0.0-beta.2'],
  ['1.0.0-rc.1', 1, '1.0.0-beta.3'],
  ['1.0.0-beta.1', 1, '1.0.0-beta'],
  ['1.0.0-beta', 1, '1.0.0-7'],
  ['1.0.0-Beta', -1, '1.0.0-alpha'],
  ['1.0.0-rc-2', 1, '1.0.0-rc-1'],
])('%s against %s', (a, order, b) => {
  expect(versionCompare(a, b)).toBe(order)
  // `toBe` tells -0 from 0, so a tie isn't negated.
  expect(versionCompare(b, a)).toBe(order === 0 ? 0 : -order)
})
