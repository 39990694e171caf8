/*
 * Checks how a console's type word becomes a drawn shape for outer and inner bands, a slope, its
 * kind and a label.
 */
import { expect, test } from 'vitest'
import { eqFilterTypeFor, eqTypeLabel, eqTypeSlopeDb, eqTypeSlopeKind } from './eqTypes'

test.each([
  ['BW24', 'highPass', 'lowPass', 24, 'butterworth', 'Butterworth 24 dB cut'],
  ['bs12', 'highPass', 'lowPass', 12, 'bessel', 'Bessel 12 dB cut'],
  ['LR48', 'highPass', 'lowPass', 48, 'linkwitzRiley', 'Linkwitz-Riley 48 dB cut'],
  ['LR24X', 'highPass', 'lowPass', undefined, undefined, 'LR24X'],
  ['CUT', 'highPass', 'lowPass', undefined, undefined, 'Cut'],
  ['HPF 12', 'highPass', 'lowPass', undefined, undefined, 'HPF 12'],
  ['PEQ', 'peak', 'peak', undefined, undefined, 'Bell'],
  ['SHV', 'lowShelf', 'highShelf', undefined, undefined, 'Shelf'],
  ['BWX', 'lowShelf', 'highShelf', undefined, undefined, 'BWX'],
  ['', 'lowShelf', 'highShelf', undefined, undefined, ''],
] as const)('the console calls it "%s"', (type, low, high, slopeDb, slopeKind, label) => {
  expect(eqFilterTypeFor('low', type)).toBe(low)
  expect(eqFilterTypeFor('high', type)).toBe(high)
  // Inner bands are bells whatever the word says, even "BW24".
  expect(eqFilterTypeFor('2', type)).toBe('peak')
  // "LR24X" is still a cut, since its start is enough for the shape, but the X breaks the
  // whole-word match: no slope, and the label stays raw.
  expect(eqTypeSlopeDb(type)).toBe(slopeDb)
  expect(eqTypeSlopeKind(type)).toBe(slopeKind)
  expect(eqTypeLabel(type)).toBe(label)
})
