/*
 * Feeds spectrum frames to the analyser's paint function and reads the picture back as runs of
 * colour. It checks where a tone lands, how its peak ages, and when painting is skipped.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type RtaLook, rtaPaint } from './rtaPaint'
import { meterScreen } from './testing/meterScreen'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * 90 dB on 90 pixels: a pixel per dB, so -30 dB stands 30 pixels from the top.
 */
const SETUP = { width: 400, height: 90, topDb: 0, rangeDb: 90, peakHold: true, grid: false, overlay: false }
const LOOK: RtaLook = {
  colors: { bar: 'bar', peak: 'peak', line: 'line', text: 'text', backing: 'backing' },
  font: 'monospace',
  pointerX: undefined,
}
const ONE_KHZ = 68
/**
 * The picture spans 20 Hz to 20 kHz on a logarithmic scale, which puts 1 kHz at pixel 227 of 400.
 */
const X = Math.round((Math.log(1000 / 20) / Math.log(1000)) * 400)
const bands = (db: number) => Array.from({ length: 120 }, (_, band) => (band === ONE_KHZ ? db : -90))

/** Clears by painting, so that what is gone can be seen. */
function analyser(look = () => LOOK, setup = SETUP) {
  const screen = meterScreen(rtaPaint(setup, look), 400, 90, [], 120)
  screen.pen.clearRect = () => {
    screen.pen.fillStyle = 'none'
    screen.pen.fillRect(0, 0, 400, 90)
  }
  return screen
}

test('a tone stands at its frequency; its peak is held for 1.5 s, then sinks', () => {
  const screen = analyser()
  screen.show(bands(-30), 20)
  expect(screen.column(X)).toBe('none 29, peak 2, bar 59')
  expect(screen.row(60)).toMatch(/^none 22\d, bar [34], none 1\d\d$/)
  screen.show(bands(-60), 1500)
  expect(screen.column(X)).toBe('none 29, peak 2, none 29, bar 30')
  screen.show(bands(-60), 1000)
  // One second after the hold the peak has sunk by 12 dB, from -30 to -42.
  expect(screen.column(X)).toBe('none 41, peak 2, none 17, bar 30')
})

test('it vanishes when the data stops, and is painted again only for a new look', () => {
  let look = LOOK
  const screen = analyser(() => look, { ...SETUP, grid: true })
  screen.show(bands(-30), 20)
  // Sinking at 24 dB a second, the bar would still be there after 520 ms; it goes at once because
  // the bands are dropped.
  expect(screen.show('no frames', 520)).toBe(false)
  expect(screen.column(X)).not.toContain('bar')
  screen.fills()
  screen.show(bands(-90), 200)
  expect(screen.fills()).toBe(0)
  look = { ...LOOK, colors: { ...LOOK.colors, line: 'light line' } }
  screen.show(bands(-90), 20)
  expect(screen.column(X)).toContain('light line')
})
