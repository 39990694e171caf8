/*
 * Checks tap tempo from the taps to the light: averaging taps into a time, finding which delay
 * parameter a tap may set, and limiting and rounding the result. Times are plain numbers passed
 * in, so no clock needs faking.
 */
import { expect, test } from 'vitest'
import { TapTempo, tapLit, tappedTime, tapTarget } from './tapTempo'

// In the pause row, 3000 still averages to 1000, as its gap of 1400 is under 1.8 × 800 = 1440. The
// tap at 3420 lowers that limit to 1212, so counting restarts from 3000.
test.each([
  ['even taps', [1000, 1500, 2000], [undefined, 500, 500]],
  ['one late tap moves the time by a quarter', [0, 500, 1000, 1500, 2080], [undefined, 500, 500, 500, 520]],
  ['a new tempo takes over within four taps', [0, 500, 1300, 2100, 2900, 3700], [undefined, 500, 650, 700, 725, 800]],
  ['a pause starts again, just above 3.2 s', [0, 3200, 6401, 7001], [undefined, 3200, undefined, 600]],
  ['so does one of two beats', [0, 510, 1020, 2520, 3030], [undefined, 510, 510, undefined, 510]],
  [
    'one that the next row shows to be a pause',
    [0, 800, 1600, 3000, 3420, 3840],
    [undefined, 800, 800, 1000, 420, 420],
  ],
  ['a double hit is none', [0, 500, 1000, 1500, 1550, 2000], [undefined, 500, 500, 500, 387.5, 375]],
  ['a clock that runs backwards starts again', [500, 900, 10], [undefined, 400, undefined]],
])('%s', (_name, taps, times) => {
  // The counter keeps its taps between calls, so each row needs a new one.
  const counter = new TapTempo()
  expect(taps.map((at) => counter.tap(at))).toEqual(times)
})

test.each([
  ['ST-DL', { key: 'fx.3/param.time', min: 1, max: 3000 }],
  ['del/rev', { key: 'fx.3/param.time', min: 0, max: 3000 }],
  ['HALL', undefined],
  ['OILCAN', undefined],
  ['BBD-DL', undefined],
])('what a tap sets with %s loaded', (model, target) => {
  expect(tapTarget(new Map([['fx.3/model', model]]), 3)).toEqual(target)
})

test('a tapped time stays within what the delay allows', () => {
  const tapeDelay = { key: 'fx.3/param.time', min: 60, max: 650 } as const
  expect([20, 499.6, 900].map((ms) => tappedTime(ms, tapeDelay))).toEqual([60, 500, 650])
})

test('the light flashes from the tap on, and counts backwards before it', () => {
  expect([10000, 10089, 10090, 10499, 60000, 9990, 9500].map((now) => tapLit(now, 10000, 500))).toEqual([
    true,
    true,
    false,
    false,
    true,
    false,
    true,
  ])
  // A 40 ms period is lit for half of it, 20 ms, instead of the usual 90.
  expect([10, 30].map((now) => tapLit(now, 0, 40))).toEqual([true, false])
  expect(tapLit(0, 0, 0)).toBe(false)
})
