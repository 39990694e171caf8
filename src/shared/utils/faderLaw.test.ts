/*
 * Checks the fader taper in both directions, then how levels and frequencies are clamped and
 * written.
 */
import { expect, test } from 'vitest'
import { dbToFaderPos, faderPosToDb, formatDb, formatFreq, freqToPos, posToFreq } from './faderLaw'

// Between the points at -10 and 10 dB, 4 dB lies 14/20 along: 0.5 + 0.7 * 0.5 = 0.85.
test.each([
  [10, 1],
  [4, 0.85],
  [0, 0.75],
  [-3, 0.675],
  [-10, 0.5],
  [-30, 0.25],
  [-60, 0.0625],
  [-89.52, 0.001],
  [-144, 0],
])('%s dB is at %s of the travel', (db, pos) => {
  expect(dbToFaderPos(db)).toBeCloseTo(pos, 5)
  expect(faderPosToDb(pos)).toBeCloseTo(db, 5)
})

test('the fader never leaves its travel', () => {
  // Infinity gives 0, not 1, because the check for finite numbers comes first.
  expect([-90, -100, Number.NaN, Number.POSITIVE_INFINITY, 12].map(dbToFaderPos)).toEqual([0, 0, 0, 0, 1])
  expect([-1, Number.NaN, 1.5].map(faderPosToDb)).toEqual([-144, -144, 10])
})

test.each([
  [-144, 1, '-∞'],
  [-90, 1, '-∞'],
  [3, 1, '+3.0'],
  [0, 1, '0.0'],
  [0.04, 1, '+0.0'],
  [-2.25, 1, '-2.3'],
  [-2.25, 2, '-2.25'],
])('%s dB with %s digits reads %s', (db, digits, text) => {
  expect(formatDb(db, digits)).toBe(text)
})

test('frequencies', () => {
  expect([250, 999.6, 2500, 12_000].map(formatFreq)).toEqual(['250', '1000', '2.50k', '12.0k'])
  // The arrow function keeps map's index from arriving as min.
  expect([10, 20, 20_000].map((hz) => freqToPos(hz))).toEqual([0, 0, 1])
  expect(posToFreq(freqToPos(1000))).toBeCloseTo(1000)
})
