/*
 * Runs `isValidHost` over both its branches: digits and dots alone must make a full IPv4 address,
 * anything else a host name of at most 255 characters.
 */
import { expect, test } from 'vitest'
import { isValidHost } from './isValidHost'

test.each([
  ['192.168.1.62', true],
  ['255.249.199.01', true],
  ['999.1.1.1', false],
  ['192.168.1.256', false],
  ['192.168.1.001', false],
  ['10.0.0', false],
  ['10.0.0.1.', false],
  ['', false],
  ['w', true],
  ['Monitor-Wing.local', true],
  ['-bad', false],
  ['bad-', false],
  ['two words', false],
  [`w${'-'.repeat(253)}g`, true],
  [`w${'-'.repeat(254)}g`, false],
])('%s can be a console’s address: %s', (text, valid) => {
  expect(isValidHost(text)).toBe(valid)
})
