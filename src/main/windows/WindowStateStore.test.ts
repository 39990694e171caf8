/*
 * Drives the store through the events of a fake window, with fake timers and a save that keeps its
 * state in memory. Each test starts with a fresh store that already tracks the window as `main`,
 * so a close is recorded at once, and a move or resize after 400 ms of rest.
 */
import { EventEmitter } from 'node:events'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type TrackedWindow, type WindowStateFile, WindowStateStore } from './WindowStateStore'

class FakeWindow extends EventEmitter {
  bounds = { x: 10, y: 20, width: 1200, height: 800 }
  full = false
  getNormalBounds = () => this.bounds
  isMaximized = () => false
  isFullScreen = () => this.full
  isDestroyed = () => false

  leaveFullScreen() {
    this.full = false
    this.emit('leave-full-screen')
  }
}

let stored: WindowStateFile | undefined
let writes: number
let store: WindowStateStore
let window: FakeWindow

const io = {
  load: async () => stored,
  save: async (state: WindowStateFile) => {
    stored = structuredClone(state)
    writes += 1
  },
}

beforeEach(async () => {
  vi.useFakeTimers()
  stored = undefined
  writes = 0
  store = new WindowStateStore(io)
  await store.init()
  window = new FakeWindow()
  store.track('main', window as unknown as TrackedWindow)
})
afterEach(() => vi.useRealTimers())

test('a window that is dragged is recorded once, when it has come to rest', () => {
  for (const x of [100, 200, 300]) {
    window.bounds = { ...window.bounds, x }
    window.emit('move')
    window.emit('resize')
    // 300 ms is short of the 400 ms delay and the next event starts it again, so the only write
    // comes 100 ms after the loop.
    vi.advanceTimersByTime(300)
  }
  expect(writes).toBe(0)
  vi.advanceTimersByTime(100)
  expect(writes).toBe(1)
  expect(store.saved('main')).toEqual({ bounds: window.bounds, maximized: false, fullScreen: false })
})

test('a window that closes in full screen opens in full screen, although a Mac leaves it on the way', () => {
  window.full = true
  window.emit('close')
  window.leaveFullScreen()
  // Longer than the 400 ms a recording waits, shorter than the 5 s for which a close holds
  // recordings back.
  vi.advanceTimersByTime(1000)
  expect(store.saved('main')?.fullScreen).toBe(true)
})

// The rows hold functions because `window` is only set once a test begins.
test.each([
  ['the window is used again', () => window.emit('focus')],
  ['it has stayed open for 5 s', () => vi.advanceTimersByTime(5000)],
])('after a close that was called off, places count again once %s', (_, staysOpen) => {
  window.full = true
  window.emit('close')
  staysOpen()
  window.leaveFullScreen()
  vi.advanceTimersByTime(400)
  expect(store.saved('main')?.fullScreen).toBe(false)
})

test('turned off, every place is forgotten and none is kept', async () => {
  // Gives the store a place to forget; the second close finds remembering off and records nothing.
  window.emit('close')
  await store.setRemember(false)
  window.emit('close')
  expect(store.saved('main')).toBeUndefined()
  expect(stored).toEqual({ schemaVersion: 1, remember: false, windows: {} })
})

test('a quit waits for the last place to be written, and is not stopped by a full disk', async () => {
  const errors: string[] = []
  const save = () => new Promise<void>((_, fail) => setTimeout(fail, 100, 'disk full'))
  store = new WindowStateStore({ ...io, save }, (error) => errors.push(`${error}`))
  store.track('main', window as unknown as TrackedWindow)
  window.emit('close')
  // The failed write has its error handed to the callback before `flush` passes it on, so this
  // resolves instead of rejecting.
  const flushed = store.flush()
  vi.advanceTimersByTime(100)
  await flushed
  expect(errors).toEqual(['disk full'])
})
