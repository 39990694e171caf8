/*
 * Pins down how a control's value and its place on the travel turn into each other, and how
 * snapping and nudging build on that. The ranges below are shared by the tests, and between them
 * cover linear, logarithmic and fader scales with coarse and fine steps.
 */
import { describe, expect, test } from 'vitest'
import type { ParamRange } from '../../../../shared/domain/params'
import { normToValue, nudgeAlongTravel, nudgeBySteps, shownNorm, snapToRange, valueToNorm } from './paramRange'

const PAN: ParamRange = { min: -100, max: 100, step: 1, scale: 'linear' }
const FREQ: ParamRange = { min: 20, max: 20_000, step: 1, scale: 'log' }
const RATIO: ParamRange = { min: 1.1, max: 100, step: 0.1, scale: 'log' }
const THRESHOLD: ParamRange = { min: -60, max: 0, step: 0.5, scale: 'linear' }
/**
 * Only five steps long, so a nudge of 0.02 is a tenth of a step and would round away.
 */
const KNEE: ParamRange = { min: 0, max: 5, step: 1, scale: 'linear' }
const LEVEL: ParamRange = { min: -144, max: 10, step: 0.1, scale: 'fader' }
const TRIM: ParamRange = { min: 0, max: 5, step: 0.1, scale: 'linear' }

// 632.46 is the geometric mean of 20 and 20,000, hence the middle. A place beyond the travel, such
// as 2, is held at its end.
test('a frequency travels logarithmically and comes back as itself', () => {
  expect(valueToNorm(0, PAN)).toBe(0.5)
  expect(valueToNorm(632.46, FREQ)).toBeCloseTo(0.5, 3)
  expect(normToValue(valueToNorm(1000, FREQ), FREQ)).toBe(1000)
  expect(normToValue(2, PAN)).toBe(100)
})

test('a level travels as on a fader', () => {
  expect([-144, -10, 0, 10].map((db) => valueToNorm(db, LEVEL))).toEqual([0, 0.5, 0.75, 1])
  expect([0, 0.5, 0.75, 1].map((place) => normToValue(place, LEVEL))).toEqual([-144, -10, 0, 10])
})

// -20.26 is 40.52 steps below zero and goes to the 41st, -20.5. What isn't finite goes to the
// minimum, even positive infinity, whereas a finite 12 stops at the maximum.
test.each([
  [THRESHOLD, -20.26, -20.5],
  [THRESHOLD, -20.24, -20],
  [THRESHOLD, 12, 0],
  [THRESHOLD, -200, -60],
  [THRESHOLD, Number.NaN, -60],
  [THRESHOLD, Number.POSITIVE_INFINITY, -60],
  [RATIO, 3.149, 3.1],
  // The steps count from zero, so the first one above the minimum is no whole step away.
  [{ min: 0.44, max: 10, step: 0.25, scale: 'linear' } as const, 0.6, 0.5],
])('%o holds %d as %d', (range, value, held) => {
  expect(snapToRange(value, range)).toBe(held)
})

// The logarithm of a negative ratio is NaN, and so is 0 / 0 where minimum and maximum are equal;
// both are drawn at 0.
test('a value with no place on a logarithmic range is drawn at its start', () => {
  expect([-3, 0, 5, 1e6].map((hz) => shownNorm(hz, FREQ))).toEqual([0, 0, 0, 1])
  expect(shownNorm(4, { ...KNEE, min: 4, max: 4 })).toBe(0)
})

// From 2.4, a part of 0.005 leads to 2.425, which rounds back to 2. That is the wrong way, so a
// whole step is added instead: 3.4, held as 3.
describe('a nudge of a knob', () => {
  test.each([
    ['moves by a part of the travel', PAN, 0, 0.02, 4],
    ['moves a whole step where it would snap back', KNEE, 2, 0.02, 3],
    ['moves a whole step down as well', KNEE, 2, -0.01, 1],
    ['never goes the other way from a value between two steps', KNEE, 2.4, 0.005, 3],
    ['is not caught by the console’s rounding', TRIM, Math.fround(1.2), 0.005, 1.3],
    ['stays at the end of the range', KNEE, 5, 0.02, 5],
  ])('%s', (_, range, value, part, next) => {
    expect(nudgeAlongTravel(value, part, range)).toBe(next)
  })
})

// Fine from 1.2, the ratio's 1% gives 1.188, which rounds to 1.2 again, so one step down is taken.
test.each([
  [THRESHOLD, -20, 1, false, -18],
  [THRESHOLD, -20, -1, true, -20.5],
  [FREQ, 1000, 1, false, 1050],
  [FREQ, 1000, 1, true, 1010],
  [FREQ, 20, -1, false, 20],
  [RATIO, 1.2, -1, true, 1.1],
] as const)('a handle on %o moves from %d (direction %d, fine %s) to %d', (range, value, direction, fine, next) => {
  expect(nudgeBySteps(value, direction, fine, range)).toBe(next)
})
