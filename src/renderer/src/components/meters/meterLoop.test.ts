/*
 * Runs the meter loop against a simulated screen. The stubbed requestAnimationFrame keeps the one
 * callback asked for, and watchScreen hands it the time at each refresh for one simulated second.
 * The loop's state lives in its module, so each test's drawers are unregistered and the rate is
 * set back afterwards.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { meterStore } from '../../state/meterStore'
import { registerMeterDrawer, repaintWhenRestored, setMeterDrawRate } from './meterLoop'

/** The screen's clock goes on from test to test, as a page's does. */
let now = 0
let asked: ((now: number) => void) | undefined
const stops: (() => void)[] = []

beforeEach(() => {
  vi.stubGlobal('requestAnimationFrame', (draw: typeof asked) => {
    asked = draw
    return 1
  })
  vi.stubGlobal('cancelAnimationFrame', () => {
    asked = undefined
  })
  vi.spyOn(console, 'error').mockImplementation(() => {})
})
afterEach(() => {
  for (const stop of stops.splice(0)) stop()
  setMeterDrawRate(30)
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

function watchScreen(hz: number) {
  for (let refresh = 0; refresh < hz; refresh++) {
    now += 1000 / hz
    // Taken out before it is called: a frame asked for during the draw must wait for the next
    // refresh.
    const draw = asked
    asked = undefined
    draw?.(now)
  }
}

function addMeter(draw: () => boolean) {
  const drawer = vi.fn(draw)
  stops.push(registerMeterDrawer(drawer))
  return drawer
}

test('meters are drawn while they move and rest until there is something new', () => {
  let falling = 3
  const broken = addMeter(() => {
    throw new Error('no canvas')
  })
  const drawer = addMeter(() => falling-- > 0)
  watchScreen(60)
  // Three draws that still move and a fourth that reports rest; then no frame is pending.
  expect(drawer).toHaveBeenCalledTimes(4)
  expect(asked).toBeUndefined()

  meterStore.getState().setLayout({ version: 1, slots: [] }, true)
  watchScreen(60)
  expect(drawer).toHaveBeenCalledTimes(5)
  // The throwing drawer is tried in every pass, but its error is logged once.
  expect(broken).toHaveBeenCalledTimes(5)
  expect(console.error).toHaveBeenCalledOnce()
})

// At 30 a second passes lie at least 31.8 ms apart, so a 120 Hz screen draws at every fourth
// refresh. A rate of 500 is clamped.
test.each([
  { fps: 30, hz: 120, from: 28, to: 31 },
  { fps: 30, hz: 60, from: 28, to: 31 },
  { fps: 60, hz: 60, from: 59, to: 61 },
  { fps: 500, hz: 120, from: 58, to: 61 },
])('$fps pictures a second on a $hz Hz screen', ({ fps, hz, from, to }) => {
  setMeterDrawRate(fps)
  const drawer = addMeter(() => true)
  watchScreen(hz)
  expect(drawer.mock.calls.length).toBeGreaterThanOrEqual(from)
  expect(drawer.mock.calls.length).toBeLessThanOrEqual(to)
})

test('a canvas that lost its picture is painted anew', () => {
  const canvas = new EventTarget() as HTMLCanvasElement
  const drawer = addMeter(() => false)
  watchScreen(60)
  const forget = vi.fn()
  const stop = repaintWhenRestored(canvas, forget)
  canvas.dispatchEvent(new Event('contextrestored'))
  watchScreen(60)
  stop()
  canvas.dispatchEvent(new Event('contextrestored'))
  expect(forget).toHaveBeenCalledOnce()
  // Once after registering and once after the restore; the event after stop changes nothing.
  expect(drawer).toHaveBeenCalledTimes(2)
})
