/*
 * Checks the level curves of compressor, expander and gate at single points, then the reverse
 * functions that turn a dragged point into a ratio or range.
 */
import { describe, expect, test } from 'vitest'
import {
  compressorOutputDb,
  expanderOutputDb,
  expanderRatioForOutput,
  gateOutputDb,
  gateRangeForOutput,
  kneeWidthDb,
  ratioForOutputAtZero,
} from './dynamicsCurves'

// With the soft knee, -20 lies 5 dB into it: -0.75 * 5² / 20 lowers it by 0.9375. At -15 the knee
// ends and meets the hard curve, -20 + 5 / 4. The levels are object keys, thus strings, and
// `+input` makes them numbers again.
test.each([
  ['a hard knee', { threshold: -20, ratio: 4, kneeDb: 0 }, { [-40]: -40, [-20]: -20, 0: -15 }],
  ['a soft one', { threshold: -20, ratio: 4, kneeDb: 10 }, { [-25]: -25, [-20]: -20.9375, [-15]: -18.75 }],
  ['makeup lifts it all', { threshold: -20, ratio: 2, kneeDb: 0, makeup: 6 }, { [-40]: -34, 0: -4 }],
  ['a ratio below 1 does nothing', { threshold: -20, ratio: 0.5, kneeDb: 0 }, { 0: 0 }],
])('compressor: %s', (_name, params, levels) => {
  for (const [input, output] of Object.entries(levels)) expect(compressorOutputDb(+input, params)).toBe(output)
})

// The threshold itself counts as open. 10 dB below it, the gate takes off its fixed 30, while the
// expander triples the distance to -70 before makeup adds 1.
test('a gate closes by its range, an expander more and more', () => {
  const gate = { threshold: -40, range: 30 }
  expect([-50, -40, -30].map((x) => gateOutputDb(x, gate))).toEqual([-80, -40, -30])
  expect(gateOutputDb(-50, { ...gate, range: -5 })).toBe(-50)
  expect([-50, -40, -30].map((x) => expanderOutputDb(x, { threshold: -40, ratio: 3, makeup: 1 }))).toEqual([
    -69, -39, -29,
  ])
  expect([-1, 0, 3].map(kneeWidthDb)).toEqual([0, 0, 6])
})

// With the threshold at -20 and -15 let out, 20 dB of input become 5, so the ratio is 4. Makeup is
// taken off first.
describe('a point dragged on the curve gives the setting that passes through it', () => {
  test.each([
    [-10, { threshold: -20 }, 2],
    [-15, { threshold: -20 }, 4],
    [5, { threshold: -20 }, 1],
    [-20, { threshold: -20 }, Infinity],
    [-40, { threshold: -20 }, Infinity],
    [-4, { threshold: -20, makeup: 6 }, 2],
    [-10, { threshold: 0 }, 1],
  ])('0 dB let out at %d with %j: ratio %d', (outDb, curve, ratio) => {
    expect(ratioForOutputAtZero(outDb, curve)).toBe(ratio)
  })

  // Both are held at an input 10 dB below the threshold, here -40: -60 lies 30 under the
  // threshold, thus 3.
  test('below the threshold', () => {
    expect([-20, -60].map((outDb) => expanderRatioForOutput(outDb, { threshold: -30 }))).toEqual([1, 3])
    expect([-10, -65].map((outDb) => gateRangeForOutput(outDb, { threshold: -30 }))).toEqual([0, 25])
  })
})
