/*
 * Checks how drags, keys and wheel turns on a band become patches, and how the plot places its
 * scale and curve. The drag cases run through one helper that plays a press and its moves against
 * a fixed plot, feeding each patch back into the band as the graph would. The expected objects are
 * exact, so a value that was not moved must be missing from the patch.
 */
import { expect, test } from 'vitest'
import type { EqGraphBand } from './eqBand'
import { beginBandPull, continueBandPull, dragRatios, keyedEdit, wheeledEdit } from './eqEdits'
import { curvePath, eqPlot, gainLines } from './eqPlot'

const LIMITS = { gainRange: 15, qRange: [0.44, 10] } as const
/** 600 pixels for three decades, 300 for 30 dB. */
const PLOT = eqPlot(644, 332, 15)

const BELL: EqGraphBand = {
  id: '2',
  label: '2',
  name: 'Band 2',
  type: 'peak',
  freq: 1000,
  gain: 3,
  q: 2,
  active: true,
  color: 'red',
}
/**
 * Its range ends at 2000 Hz, so a drag or key that goes further is held there.
 */
const CUT: EqGraphBand = { ...BELL, type: 'highPass', gain: 0, freqRange: [20, 2000] }
const FIXED_CUT: EqGraphBand = { ...CUT, fixedQ: true }

interface Move {
  x?: number
  y?: number
  shift?: boolean
  alt?: boolean
  /** What somebody else has set before it. */
  others?: Partial<EqGraphBand>
}

/** Presses the handle and moves to each place in turn, in px from the press. */
function drag(band: EqGraphBand, moves: readonly Move[]) {
  const ratios = ({ shift = false, alt = false }: Move) => dragRatios(band, { shiftKey: shift, altKey: alt })
  // The press carries no keys; Shift and Alt count from the move that brings them.
  const pull = beginBandPull(band, { x: 0, y: 0 }, ratios({}), LIMITS, 0)
  let set = {}
  for (const move of moves) {
    const { x = 0, y = 0, others } = move
    // The band as it stands at this move: its own edits so far, then what others have set, which
    // wins for this move only.
    const shown = { ...band, ...set, ...others }
    set = { ...set, ...continueBandPull(pull, shown, { x, y }, ratios(move), LIMITS, PLOT, 0) }
  }
  return set
}

// A decade is 200 px and a decibel 10 px, so 200 px right and 50 up give 10,000 Hz and 3 + 5 = 8
// dB. Shift takes a quarter: 50 px is a quarter of a decade, 1778 Hz, rounded to 1780. With Alt,
// 60 px up doubles Q from 2 to 4.
test.each<[string, EqGraphBand, Move[], object]>([
  ['sideways and up', BELL, [{ x: 200, y: -50 }], { freq: 10_000, gain: 8 }],
  ['finely', BELL, [{ x: 200, y: -40, shift: true }], { freq: 1780, gain: 4 }],
  ['fine from half way: on from there, not back', BELL, [{ y: -50 }, { y: -90, shift: true }], { gain: 9 }],
  ['beyond the scale', BELL, [{ x: 900, y: -900 }], { freq: 20_000, gain: 15 }],
  ['up with Alt', BELL, [{ x: 50, y: -60, alt: true }], { q: 4 }],
  ['with Alt after a move: the gain stays', BELL, [{ y: -50 }, { y: -110, alt: true }], { gain: 8, q: 4 }],
  ['up while somebody else moves it sideways', BELL, [{ y: -40 }, { y: -50, others: { freq: 2000 } }], { gain: 8 }],
  [
    'on from where somebody else has put it',
    BELL,
    [
      { x: 20, y: -40 },
      { x: 21, y: -50, others: { freq: 5000, gain: -6 } },
    ],
    { freq: 5060, gain: -5 },
  ],
  ['a cut', CUT, [{ x: 200, y: -50 }], { freq: 2000 }],
  ['a cut of fixed steepness with Alt', FIXED_CUT, [{ x: -200, y: -60, alt: true }], { freq: 100 }],
])('dragged %s', (_, band, moves, expected) => {
  expect(drag(band, moves)).toEqual(expected)
})

// An arrow moves the frequency by a sixtieth of three decades: 1000 × 10^0.05 is 1122, rounded to
// 1120. At a limit the patch still comes, with the value unchanged; undefined means that the key
// does nothing on this band.
test.each<[string, boolean, EqGraphBand, object | undefined]>([
  ['ArrowRight', false, BELL, { freq: 1120 }],
  ['ArrowLeft', true, { ...BELL, freq: 200 }, { freq: 194 }],
  ['ArrowLeft', true, { ...BELL, freq: 50 }, { freq: 48.6 }],
  ['ArrowRight', false, { ...CUT, freq: 2000 }, { freq: 2000 }],
  ['ArrowUp', false, BELL, { gain: 3.5 }],
  ['ArrowDown', true, { ...BELL, gain: 0.1 }, { gain: 0 }],
  ['ArrowUp', false, { ...BELL, gain: 15 }, { gain: 15 }],
  ['ArrowUp', false, CUT, { q: 2.16 }],
  ['ArrowDown', false, FIXED_CUT, undefined],
  ['PageUp', false, BELL, { q: 2.3 }],
  ['PageDown', false, { ...BELL, q: 0.45 }, { q: 0.44 }],
  ['PageUp', false, FIXED_CUT, undefined],
  ['Delete', false, BELL, { gain: 0 }],
  ['0', false, CUT, undefined],
  ['a', false, BELL, undefined],
])('%s (fine %s)', (key, fine, band, expected) => {
  expect(keyedEdit(band, key, fine, LIMITS)).toEqual(expected)
})

test('the wheel turns Q where there is one', () => {
  // Only the sign of the turn counts: 2 × 1.08 = 2.16 one way, 2 / 1.08 = 1.85 the other.
  expect(wheeledEdit(BELL, -100, LIMITS)).toEqual({ q: 2.16 })
  expect(wheeledEdit(BELL, 100, LIMITS)).toEqual({ q: 1.85 })
  expect(wheeledEdit(BELL, 0, LIMITS)).toBeUndefined()
  expect(wheeledEdit(FIXED_CUT, -100, LIMITS)).toBeUndefined()
})

test('the scale fits its range, and a curve runs on a little beyond it', () => {
  expect(gainLines(15)).toEqual([-12, -6, 0, 6, 12])
  expect(gainLines(12)).toEqual([-12, -9, -6, -3, 0, 3, 6, 9, 12])
  // 0 dB lies at 160 px and the plot ends at 310; -80 dB would be at 960, but is held 60 px below
  // the edge.
  expect(curvePath(PLOT, [20, 200, 20_000], [15, 0, -80])).toBe('M34.0 10.0L234.0 160.0L634.0 370.0')
})
