/*
 * Checks the decibels of single filters, their sum over a whole EQ, and the frequencies at which a
 * curve is sampled. Two helpers build the bands: one gives a bell that is flat until a gain is
 * set, the other a cut with a slope. The slope decides the path through the code, since cuts with
 * one use a closed formula or the Bessel filter, and all else goes through biquad coefficients.
 */
import { expect, test } from 'vitest'
import {
  bandResponseDb,
  biquadCoefficients,
  biquadMagnitudeDb,
  type EqFilterSpec,
  eqResponseCurve,
  eqResponseDb,
  logFrequencies,
} from './eqMath'

const band = (spec: Partial<EqFilterSpec>): EqFilterSpec => ({ type: 'peak', freq: 1000, gain: 0, q: 1, ...spec })
/**
 * The spec is spread last, so a case can turn the cut into a low-pass or move its corner.
 */
const cut = (slopeDb: number, spec: Partial<EqFilterSpec> = {}) =>
  band({ type: 'highPass', freq: 100, slopeDb, ...spec })

/** Each row: a band, then [Hz, dB, to how many dB]. */
test.each<[string, EqFilterSpec, ...[hz: number, db: number, within: number][]]>([
  ['a bell at its centre and an octave off', band({ gain: 6 }), [1000, 6, 0.001], [2000, 1.866, 0.001]],
  ['a narrow bell', band({ gain: 12, q: 4 }), [1000, 12, 0.001], [2000, 0.42, 0.001], [20, 0, 0.01], [18_000, 0, 0.01]],
  ['a bell that cuts', band({ freq: 250, gain: -9, q: 4 }), [250, -9, 0.001]],
  ['a flat bell', band({}), [20, 0, 0], [1000, 0, 0]],
  ['a flat shelf', band({ type: 'highShelf' }), [20, 0, 0], [20_000, 0, 0]],
  [
    'a low shelf',
    band({ type: 'lowShelf', freq: 200, gain: 6, q: Math.SQRT1_2 }),
    [20, 6, 0.01],
    [200, 3, 0.01],
    [15_000, 0, 0.01],
  ],
  [
    'a high shelf',
    band({ type: 'highShelf', freq: 4000, gain: -8, q: Math.SQRT1_2 }),
    [20, 0, 0.01],
    [4000, -4, 0.01],
    [20_000, -8, 0.02],
  ],
  [
    'a cut with a Q',
    band({ type: 'highPass', freq: 100, q: Math.SQRT1_2, gain: 9 }),
    [25, -24.1, 0.1],
    [100, -3.01, 0.01],
    [1000, 0, 0.01],
  ],
  ['a resonant cut', band({ type: 'lowPass', q: 2 }), [1000, 6.02, 0.01], [8000, -37.7, 0.01]],
  ['6 dB an octave', cut(6), [25, -12.3, 0.1], [100, -3.01, 0.01]],
  ['24 dB an octave', cut(24), [25, -48.16, 0.01], [100, -3.01, 0.01]],
  ['a high cut', cut(12, { type: 'lowPass', freq: 5000 }), [5000, -3.01, 0.01], [20_000, -24.1, 0.1]],
  ['Linkwitz-Riley', cut(24, { slopeKind: 'linkwitzRiley' }), [12.5, -72.2, 0.1], [100, -6.02, 0.01]],
  ['a gentle Bessel', cut(12, { slopeKind: 'bessel' }), [50, -9.815, 0.001], [100, -3.01, 0.01], [200, -0.713, 0.001]],
  ['the steepest Bessel', cut(48, { slopeKind: 'bessel' }), [12.5, -98.99, 0.01], [50, -13.676, 0.001]],
  ['a Bessel too steep to draw', cut(54, { slopeKind: 'bessel' }), [50, -54.2, 0.1]],
  ['a corner above all sound', band({ type: 'lowPass', freq: 40_000, q: Math.SQRT1_2 }), [1000, 0, 0.01]],
  ['no number for a gain', band({ gain: Number.NaN }), [1000, 0, 0]],
  ['no number for a corner', cut(24, { freq: Number.POSITIVE_INFINITY }), [1000, 0, 0]],
  ['a band that is off', band({ gain: 6, active: false }), [1000, 0, 0]],
])('%s', (_, spec, ...points) => {
  // For 24 dB an octave the order is 4; at 25 Hz, a quarter of the corner, the loss is 10 ×
  // log10(1 + 4^8) = 48.16 dB. A tolerance of 0 asks for exactly 0 dB, which flat, switched-off
  // and non-finite bands must give. NaN would fail the comparison.
  for (const [hz, db, within] of points) {
    expect(Math.abs(bandResponseDb(spec, hz) - db), `${hz} Hz: ${bandResponseDb(spec, hz)}`).toBeLessThanOrEqual(within)
  }
})

test('the curve is the sum of all bands at every frequency', () => {
  const eq = [
    band({ gain: 6 }),
    band({ type: 'lowShelf', freq: 100, gain: -4, q: 0.7 }),
    band({ type: 'lowPass', freq: 9000 }),
    cut(18, { slopeKind: 'bessel' }),
    band({ freq: 300, gain: 12, active: false }),
    band({ gain: Number.NaN }),
  ]
  // The bands mix both paths: the low-pass has no slope and is a biquad, while the Bessel cut has
  // one.
  const freqs = logFrequencies(40)
  const curve = eqResponseCurve(eq, freqs)
  // Close and not equal: the curve adds all biquads before the steep cuts, the single sum goes in
  // list order, and rounding may differ.
  expect([...curve]).toEqual(freqs.map((hz) => expect.closeTo(eqResponseDb(eq, hz), 9)))
  // Only the first four bands count; the fifth is off and the sixth has no number for its gain, so
  // both add 0.
  expect(curve[20]).toBeCloseTo(
    eq.slice(0, 4).reduce((sum, spec) => sum + bandResponseDb(spec, freqs[20]!), 0),
    9,
  )
})

test('filters follow the sample rate', () => {
  // The coefficients hold only for the rate they were made with, so the next line must pass the
  // same one. Read at 48 kHz, this corner would seem to lie at 500 Hz.
  const filter = biquadCoefficients(band({ type: 'lowPass', q: Math.SQRT1_2 }), 96_000)
  expect(biquadMagnitudeDb(filter, 1000, 96_000)).toBeCloseTo(-3.01, 2)
})

test('frequencies are spread evenly to both ends', () => {
  // Three steps span a factor of 1000, so each multiplies by 10.
  expect(logFrequencies(4)).toEqual([20, 200, 2000, 20_000].map((hz) => expect.closeTo(hz, 6)))
  // A single point is the lower end; the general formula would divide 0 by 0 here.
  expect(logFrequencies(1, 50)).toEqual([50])
})
