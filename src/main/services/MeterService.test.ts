/*
 * Runs MeterService between two fakes: a console whose frames a test pushes in by hand, and ports
 * that record what they are sent. Frames go in through `report`, wait for a tick of the service's
 * timer, and come out in `received`, so a test has to advance the fake clock before it looks for
 * them. Layouts, by contrast, arrive as soon as a driver or port is attached.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { MeterPortMessage } from '../../shared/ipc/records'
import { nullLogger } from '../logging/Logger'
import type { MeterFrameListener } from '../protocol/consoleDriver'
import { MeterService } from './MeterService'

beforeEach(() => vi.useFakeTimers())
afterEach(() => {
  // The spy on `performance.now` lies over the fake clock, so it has to come off before the real
  // timers return.
  vi.restoreAllMocks()
  vi.useRealTimers()
})

function console(version: number, supported = true) {
  // Does nothing until the service calls `start`, which puts its own listener here.
  let report: MeterFrameListener = () => {}
  const source = {
    supported,
    layout: { version, slots: [] },
    start: vi.fn((_fps: number, onFrame: MeterFrameListener) => {
      report = onFrame
    }),
    setRate: vi.fn(),
    stop: vi.fn(),
  }
  // `report` looks the listener up at call time, so a test may destructure it before the driver is
  // attached.
  return { source, driver: { createMeterSource: () => source }, report: (db: number) => report(Float32Array.of(db)) }
}

function port() {
  const received: MeterPortMessage[] = []
  const listeners: Record<string, (event: { data: unknown }) => void> = {}
  return {
    received,
    postMessage: (message: MeterPortMessage) => void received.push(message),
    on: (event: 'close' | 'message', listener: (event: { data: unknown }) => void) => {
      listeners[event] = listener
    },
    start: vi.fn(),
    close: vi.fn(),
    leave: () => listeners.close?.({ data: undefined }),
    // Goes through the listener that `addPort` registered; before that it has no effect.
    watch: (isInSight: boolean) => listeners.message?.({ data: isInSight }),
  }
}

const layout = (version: number, supported = true, silent = false) => ({
  type: 'layout',
  layout: { version, slots: [] },
  supported,
  ...(silent && { silent }),
})
const frame = (layoutVersion: number, seq: number, db: number) => ({
  type: 'frame',
  layoutVersion,
  seq,
  values: Float32Array.of(db),
})

test('each tick brings the newest frame to everybody who is still there', () => {
  const meters = new MeterService(nullLogger)
  const [window, closed, broken, tablet] = [port(), port(), port(), port()]
  broken.postMessage = vi.fn(() => {
    throw new Error('gone')
  })
  // `broken` comes first, so its throw would cost the others their messages if the service let it
  // through.
  for (const each of [broken, window, closed]) meters.addPort(each)
  closed.leave()

  const { driver, report, source } = console(3)
  meters.attachDriver(driver)
  report(-20)
  report(-10)
  vi.advanceTimersByTime(100)
  // Both reports fall before the first tick: -10 replaces -20, and the later ticks in these 100 ms
  // find nothing new to send.
  expect(window.received).toEqual([layout(3), frame(3, 1, -10)])
  expect(closed.received).toEqual([])
  expect(broken.postMessage).toHaveBeenCalledTimes(1)

  meters.addPort(tablet)
  expect(tablet.received).toEqual([layout(3)])
  meters.dispose()
  expect(source.stop).toHaveBeenCalled()
  expect(window.close).toHaveBeenCalled()
  expect(vi.getTimerCount()).toBe(0)
})

test('the last frame of a session never appears in the next one', () => {
  const meters = new MeterService(nullLogger)
  const window = port()
  meters.addPort(window)
  const first = console(1)
  const second = console(2)
  meters.attachDriver(first.driver)
  first.report(-5)
  vi.advanceTimersByTime(50)
  // No tick follows before the session ends, so this value is still waiting when the driver is
  // detached.
  first.report(-1)
  meters.attachDriver(undefined)
  meters.attachDriver(second.driver)
  vi.advanceTimersByTime(50)
  second.report(-30)
  vi.advanceTimersByTime(50)
  // The sequence number runs on across sessions: the second console's first frame has 2.
  expect(window.received).toEqual([layout(1), frame(1, 1, -5), layout(2), frame(2, 2, -30)])
  meters.dispose()
})

test('a console without meters says so and is never asked for frames', () => {
  const meters = new MeterService(nullLogger)
  const { driver, source } = console(1, false)
  meters.attachDriver(driver)
  const window = port()
  meters.addPort(window)
  expect(window.received).toEqual([layout(1, false)])
  expect(source.start).not.toHaveBeenCalled()
  meters.attachDriver(undefined)
  expect(source.stop).toHaveBeenCalled()
})

test('the rate stays between 10 and 60 frames a second', () => {
  const meters = new MeterService(nullLogger)
  const { driver, report, source } = console(1)
  const window = port()
  meters.attachDriver(driver)
  meters.addPort(window)
  meters.setRate(9.6)
  meters.setRate(200)
  expect(source.setRate.mock.calls).toEqual([[10], [60]])
  report(-10)
  // At 60 frames a second a tick comes every 16.7 ms, so 17 ms hold exactly one.
  vi.advanceTimersByTime(17)
  expect(window.received).toHaveLength(2)
  meters.dispose()
})

test('while no page shows meters the console isn’t asked for them, and for the first that does it is at once', () => {
  const meters = new MeterService(nullLogger)
  const { driver, report, source } = console(1)
  const [window, tablet] = [port(), port()]
  for (const each of [window, tablet]) meters.addPort(each)
  meters.attachDriver(driver)
  window.watch(false)
  report(-10)
  vi.advanceTimersByTime(5000)
  // The window got both layouts but not the frame: news of silence also goes to pages that show no
  // meters.
  expect([window.received.length, tablet.received.at(-1)]).toEqual([2, layout(1, true, true)])
  expect(source.stop).not.toHaveBeenCalled()

  // From one page to the next.
  tablet.watch(false)
  // Half of the two seconds' rest, so the tablet's return cancels the pending stop.
  vi.advanceTimersByTime(1000)
  tablet.watch(true)
  vi.advanceTimersByTime(5000)
  expect(source.stop).not.toHaveBeenCalled()
  tablet.leave()
  vi.advanceTimersByTime(2000)
  expect(source.stop).toHaveBeenCalledOnce()
  expect(vi.getTimerCount()).toBe(0)
  window.watch(true)
  expect(source.start).toHaveBeenCalledTimes(2)
  meters.dispose()
})

test('meters that don’t arrive for three seconds are told of, until they do, but not after the computer has slept', () => {
  const meters = new MeterService(nullLogger)
  const { driver, report } = console(1)
  const window = port()
  meters.addPort(window)
  meters.attachDriver(driver)
  vi.advanceTimersByTime(2900)
  const awake = performance.now.bind(performance)
  // The clock jumps 20 s between two ticks, which the service takes for sleep and restarts its
  // count of silence.
  vi.spyOn(performance, 'now').mockImplementation(() => awake() + 20_000)
  vi.advanceTimersByTime(2900)
  // 5.8 s of timer time without a frame, yet under three seconds since the jump.
  expect(window.received).toEqual([layout(1)])
  vi.advanceTimersByTime(5000)
  report(-10)
  vi.advanceTimersByTime(50)
  // The layout without `silent` precedes the frame, because a tick settles the silence before it
  // sends values.
  expect(window.received).toEqual([layout(1), layout(1, true, true), layout(1), frame(1, 1, -10)])
  meters.dispose()
})
