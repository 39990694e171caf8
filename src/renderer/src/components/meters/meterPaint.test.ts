/*
 * Paints level and gain reduction meters onto a canvas whose pixels can be read back, and compares
 * runs of colour with worked-out lengths. Values go into the shared meter store through
 * `screen.show`, which draws a frame for each 20 ms of faked time, so the timers must be faked
 * before a screen is made. Most meters here are 100 pixels long, so that a pixel is one percent of
 * the scale.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { MeterSignal } from '../../../../shared/domain/meters'
import { levelPaint, reductionPaint } from './meterPaint'
import { NAMED_COLORS as colors, meterScreen } from './testing/meterScreen'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const strip = 'ch.1'
/**
 * The values given to `show` stand in the order of these slots.
 */
const slot = (signal: MeterSignal, channel: 0 | 1 = 0) => ({ strip, signal, channel }) as const
const SETUP = { strip, isStereo: false, isUpright: true, peakHold: false, colors } as const

// The zones end at 55, 85 and 99 pixels. So -2 dB, at 0.5 + 18 / 40 = 0.95, fills 95 pixels, of
// which the last 10 are high.
test.each([
  [-90, 'empty 100'],
  [-20, 'empty 50, low 50'],
  [-6, 'empty 15, mid 30, low 55'],
  [-2, 'empty 5, high 10, mid 30, low 55'],
  [3, 'clip 1, high 14, mid 30, low 55'],
])('a level of %d dB', (db, column) => {
  const screen = meterScreen(levelPaint(SETUP), 10, 100, [slot('level')])
  screen.show([db], 20)
  expect(screen.column(5)).toBe(column)
})

test('the peak mark is held, then drops to the level', () => {
  const screen = meterScreen(levelPaint({ ...SETUP, peakHold: true }), 10, 100, [slot('level')])
  screen.show([-0.3], 20)
  expect(screen.column(5)).toBe('clip 2, high 13, mid 30, low 55')
  screen.show([-20], 1480)
  // The bar has long fallen to -20 dB, but 1480 ms after the peak its mark still stands. Another
  // 40 ms end the hold.
  expect(screen.column(5)).toBe('clip 2, empty 48, low 50')
  screen.show([-20], 40)
  expect(screen.column(5)).toBe('empty 49, high 2, low 49')
})

test('without frames a meter falls to silence and rests; a still one is not painted', () => {
  const screen = meterScreen(levelPaint(SETUP), 10, 100, [slot('level')])
  screen.show([-6], 20)
  // Sets the count back to zero, so that the next one covers just the unchanged level.
  screen.fills()
  screen.show([-6], 1000)
  expect(screen.fills()).toBe(0)
  screen.show('no frames', 500)
  expect(screen.column(5)).toBe('empty 15, mid 30, low 55')
  expect(screen.show('no frames', 1000)).toBe(true)
  // 26 dB lower.
  expect(screen.column(5)).toBe('empty 59, low 41')
  // From -32 dB to the floor are 58 dB, which take about 2.23 s at 26 dB a second.
  expect(screen.show('no frames', 2260)).toBe(false)
  expect(screen.column(5)).toBe('empty 100')
})

test('stereo channels lie side by side', () => {
  const screen = meterScreen(levelPaint({ ...SETUP, isStereo: true, isUpright: false }), 100, 10, [
    slot('level', 0),
    slot('level', 1),
  ])
  screen.show([-20, -10], 20)
  // Each lane is 5 pixels broad and loses one at either side, hence the 2 empty ones in the
  // middle.
  expect(screen.column(20)).toBe('empty 1, low 3, empty 2, low 3, empty 1')
  expect(screen.row(2)).toBe('low 50, empty 50')
  expect(screen.row(7)).toBe('low 55, mid 20, empty 25')
})

test.each([
  [12, 'reduced 50, empty 50'],
  [40, 'reduced 100'],
  // A frame that holds no values yet.
  [-90, 'empty 100'],
])('a gain reduction of %d dB on a meter for 24', (db, shown) => {
  const setup = { ...SETUP, signal: 'dynGr', fullDb: 24 } as const
  const upright = meterScreen(reductionPaint(setup), 10, 100, [slot('dynGr')])
  expect(upright.show([db], 20)).toBe(db > 0)
  expect(upright.column(5)).toBe(shown)
  const sideways = meterScreen(reductionPaint({ ...setup, isUpright: false }), 100, 10, [slot('dynGr')])
  sideways.show([db], 20)
  // Upright, the reduction hangs from the top; sideways it starts at the right end, so the same
  // runs come in reverse.
  expect(sideways.row(5)).toBe(shown.split(', ').reverse().join(', '))
})
