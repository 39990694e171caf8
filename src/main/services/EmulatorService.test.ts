/*
 * Drives the service with a fake process: `fork` hands out event emitters, and a test plays the
 * emulator by emitting its reports and its exit. Timers are fake, so the timeouts and the pause
 * between revivals pass without waiting. Results are read from the promises of `start` and `stop`,
 * the states sent to a listener, and the recorded calls of `fork`, `kill` and `postMessage`.
 */
import { EventEmitter } from 'node:events'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { EmulatorReport } from '../../shared/domain/emulatorMessages'
import { nullLogger } from '../logging/Logger'
import { type EmulatorProcess, EmulatorService } from './EmulatorService'

/** Plays the emulator's process. */
class Child extends EventEmitter implements EmulatorProcess {
  readonly postMessage = vi.fn()
  readonly kill = vi.fn()
  report(message: EmulatorReport) {
    this.emit('message', message)
  }
  exit(code = 0) {
    this.emit('exit', code)
  }
}

const PORTS_TAKEN: EmulatorReport = { type: 'failed', code: 'EADDRINUSE', message: 'bind EADDRINUSE' }

function setUp() {
  const children: Child[] = []
  // Gives a new child at each call, and lets a test count the launches or make one throw.
  const fork = vi.fn(() => {
    const child = new Child()
    children.push(child)
    return child
  })
  const log = { ...nullLogger, warn: vi.fn() }
  // `Date.now` follows the fake timers, so advancing them also moves the clock that `revive`
  // measures with.
  const service = new EmulatorService({ fork, log, now: Date.now })
  const states: string[] = []
  service.onState(({ status }) => states.push(status))
  return { service, fork, log, states, latest: () => children.at(-1)! }
}

async function setUpRunning() {
  const parts = setUp()
  const started = parts.service.start()
  // `start` forks and attaches its listeners before its first await, so the child is there and is
  // heard at once.
  parts.latest().report({ type: 'ready' })
  await started
  return parts
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('several starts share one process', async () => {
  const { service, fork, states, latest } = setUp()
  const starts = [service.start(), service.start()]
  latest().report({ type: 'ready' })
  expect(await Promise.all(starts)).toEqual([{ status: 'running' }, { status: 'running' }])
  expect(await service.start()).toEqual({ status: 'running' })
  expect(fork).toHaveBeenCalledOnce()
  expect(states).toEqual(['starting', 'running'])
})

// The last column counts the kills: a child that reports a failure or stays silent is killed, one
// that has exited is already forgotten. The 10 s are the default start timeout.
test.each<[why: string, happen: (child: Child) => void, error: string, kills: number]>([
  ['the emulator says why', (child) => child.report({ type: 'failed', message: 'no network' }), 'no network', 1],
  ['its process ends', (child) => child.exit(1), 'The emulator exited before it started (code 1)', 0],
  ['nothing comes', () => vi.advanceTimersByTime(10_000), 'The emulator did not start in time', 1],
])('a start fails when %s, and leaves no process behind', async (_why, happen, error, kills) => {
  const { service, latest } = setUp()
  const started = service.start()
  happen(latest())
  expect(await started).toEqual({ status: 'failed', error })
  expect(latest().kill).toHaveBeenCalledTimes(kills)
})

test('a process that cannot be made is a failed start, and the next one tries again', async () => {
  const { service, fork, latest } = setUp()
  // The throw comes before a child is recorded, so `latest` below gives the one of the second
  // start.
  fork.mockImplementationOnce(() => {
    throw new Error('no such file')
  })
  expect(await service.start()).toEqual({ status: 'failed', error: 'no such file' })
  const started = service.start()
  latest().report({ type: 'ready' })
  expect(await started).toEqual({ status: 'running' })
})

test('an emulator of somebody else is left alone', async () => {
  const { service, latest } = setUp()
  const started = service.start()
  // Our own child is killed and forgotten, which leaves `stop` nobody to ask: it keeps the state
  // 'external' and posts no message.
  latest().report(PORTS_TAKEN)
  expect(await started).toEqual({ status: 'external' })
  expect(latest().kill).toHaveBeenCalledOnce()
  expect(await service.stop()).toEqual({ status: 'external' })
  expect(latest().postMessage).not.toHaveBeenCalled()
})

test('a start during a stop waits for it and gives a new emulator', async () => {
  const { service, fork, latest, states, log } = await setUpRunning()
  const stopped = service.stop()
  const started = service.start()
  // The stop awaits once before it posts its message, so the message isn't there yet when `stop`
  // returns.
  await vi.waitFor(() => expect(latest().postMessage).toHaveBeenCalledWith({ type: 'stop' }))
  latest().exit()
  expect(await stopped).toEqual({ status: 'stopped' })
  await vi.waitFor(() => expect(fork).toHaveBeenCalledTimes(2))
  latest().report({ type: 'ready' })
  expect(await started).toEqual({ status: 'running' })
  expect(states).toEqual(['starting', 'running', 'stopped', 'starting', 'running'])
  // The exit came while a stop was under way, so it is not reported as unexpected.
  expect(log.warn).not.toHaveBeenCalled()
})

test('a process that ignores the stop is killed after 2 s', async () => {
  const { service, latest } = await setUpRunning()
  const stopped = service.stop()
  // The async form lets pending promise steps run first, and it is one of these that sets the 2 s
  // timer.
  await vi.advanceTimersByTimeAsync(2000)
  expect(await stopped).toEqual({ status: 'stopped' })
  expect(latest().kill).toHaveBeenCalledOnce()
})

test('an emulator that ends by itself is reported as stopped', async () => {
  const { service, latest, log } = await setUpRunning()
  latest().exit(9)
  expect(service.getState()).toEqual({ status: 'stopped' })
  expect(log.warn).toHaveBeenCalledWith('Emulator stopped unexpectedly', { code: 9 })
})

test('it is revived every 10 s at most, and never after the user stopped it', async () => {
  const { service, fork, latest } = setUp()
  const reviveAfter = async (ms: number) => {
    await vi.advanceTimersByTimeAsync(ms)
    service.revive()
    return fork.mock.calls.length
  }
  expect(await reviveAfter(0)).toBe(1)
  latest().report(PORTS_TAKEN)
  // 'external' doesn't hold a revival back, the interval does: 5000 ms is below 10,000. At the
  // next call exactly 10,000 have passed, which is enough, since the refused call did not restart
  // the count.
  expect(await reviveAfter(5000)).toBe(1)
  expect(await reviveAfter(5000)).toBe(2)
  latest().report({ type: 'ready' })
  expect(await reviveAfter(20_000)).toBe(2)

  const stopped = service.stop()
  await vi.advanceTimersByTimeAsync(0)
  latest().exit()
  await stopped
  // The state is 'stopped' and the interval is long over, so only the user's stop prevents a third
  // launch.
  expect(await reviveAfter(20_000)).toBe(2)
})
