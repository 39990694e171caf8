/*
 * Checks the numbering of strips in both directions, at the borders between kinds and at both
 * ends.
 */
import { expect, test } from 'vitest'
import { fxHostStrip, stripIndex76 } from './host'

test.each([
  [undefined, undefined],
  [0, undefined],
  [0.6, undefined],
  [Number.NaN, undefined],
  [1.4, 'ch.1'],
  [40, 'ch.40'],
  [40.5, 'aux.1'],
  [49, 'bus.1'],
  [65, 'main.1'],
  [69, 'mtx.1'],
  [76, 'mtx.8'],
  [76.5, undefined],
])('the console’s strip number %s is %s', (number, strip) => {
  // The lower bound applies before rounding, so 0.6 is none and not ch.1; 76.5 rounds to 77, past
  // the end.
  expect(fxHostStrip(number)).toBe(strip)
})

test('strips and numbers are one to one', () => {
  for (let number = 1; number <= 76; number++) expect(stripIndex76(fxHostStrip(number)!)).toBe(number)
  for (const strip of ['bus.17', 'dca.1', 'ch.0'] as const) expect(stripIndex76(strip)).toBeUndefined()
})
