/*
 * Pins the name suggested for a device, with user agent and touch points passed in so that the
 * real navigator plays no part.
 */
import { expect, test } from 'vitest'
import { suggestDeviceName } from './suggestDeviceName'

// The same Macintosh text gives iPad with 5 touch points and Tablet with 0.
test.each([
  ['Mozilla/5.0 (iPad; CPU OS 12_5 like Mac OS X)', 5, 'iPad'],
  ['Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)', 5, 'iPad'],
  ['Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)', 0, 'Tablet'],
  ['Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X)', 5, 'iPhone'],
  ['Mozilla/5.0 (Linux; Android 13; Pixel 7) Chrome/120 Mobile Safari/537.36', 5, 'Android phone'],
  ['Mozilla/5.0 (Linux; Android 13; SM-X200) Chrome/120 Safari/537.36', 5, 'Android tablet'],
])('%s with %i touch points is suggested as %s', (userAgent, touchPoints, name) => {
  expect(suggestDeviceName(userAgent, touchPoints)).toBe(name)
})
