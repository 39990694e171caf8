/*
 * Runs the clean-up at quit against a made-up application and made-up parts, on a faked clock that
 * starts at 0, so that the moment of the exit can be checked to the millisecond. Parts put their
 * name into `ended` when they are let go, and the application notes when a quit got through. A
 * test registers the clean-up first, then quits, then moves the clock.
 */
import { EventEmitter } from 'node:events'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Logger } from './logging/Logger'
import { type CleanUpDeps, cleanUpOnQuit } from './quit'

/** Quits as the application shell does: nobody may hold it back. */
class FakeApp extends EventEmitter {
  exitedAt: number | undefined
  readonly relaunch = vi.fn()

  /**
   * Listeners run before emit returns, so isHeld is settled by the time it is read. The clean-up
   * holds the first quit and calls quit again once it is done.
   */
  quit() {
    let isHeld = false
    this.emit('will-quit', {
      preventDefault: () => {
        isHeld = true
      },
    })
    if (!isHeld) this.exitedAt ??= performance.now()
  }
}

let app: FakeApp
let ended: string[]
const saving = () => new Promise<void>((resolve) => setTimeout(resolve, 500))
const hangs = () => new Promise<void>(() => {})

const end = (name: string) => async () => {
  ended.push(name)
}

/**
 * Builds a new set on each call, so a test can replace a part without any effect on the next test.
 */
const everything = (): CleanUpDeps => ({
  desk: {
    buttons: { letGoOfAll: end('buttons') },
    library: { dispose: end('library') },
    meters: { dispose: end('meters') },
    emulator: { dispose: end('emulator') },
    connection: { disconnect: end('connection') },
    linked: { dispose: end('linked') },
    setter: { settled: async () => {} },
  } as unknown as CleanUpDeps['desk'],
  remote: { dispose: end('remote') },
  installPending: end('installPending'),
  audioRouter: { dispose: end('audioRouter') },
  streamDeck: { dispose: end('streamDeck') },
  places: { flush: end('places') },
  store: { flush: end('documents') },
  logger: new Logger({ sinks: [{ write: () => {}, flush: end('log') }] }),
})

beforeEach(() => {
  vi.useFakeTimers()
  app = new FakeApp()
  ended = []
})
afterEach(() => vi.useRealTimers())

test('with nothing in the way the application ends at once, the log last', async () => {
  cleanUpOnQuit(app, everything())
  app.quit()
  await vi.advanceTimersByTimeAsync(0)
  expect(app.exitedAt).toBe(0)
  expect(ended).toHaveLength(13)
  expect(ended.at(-1)).toBe('log')
})

test('a device that never lets go and a part that fails cost 2 s and nothing else', async () => {
  const broken = () => {
    throw new Error('broken')
  }
  cleanUpOnQuit(app, { ...everything(), streamDeck: { dispose: hangs }, audioRouter: { dispose: broken } })
  app.quit()
  // streamDeck never ends, so the limit of 2000 ms has to win the race. `broken` throws before
  // there is a promise, and is still caught because the call itself is inside the try.
  await vi.advanceTimersByTimeAsync(1999)
  expect(app.exitedAt).toBeUndefined()
  await vi.advanceTimersByTimeAsync(1)
  expect(app.exitedAt).toBe(2000)
  expect(ended).toEqual(expect.arrayContaining(['connection', 'places', 'documents']))
})

// The link waits for the scene or for 1500 ms, whichever comes first. The other parts end at once,
// so the exit falls on the same moment as the end of the link.
test.each([
  { scene: 'that is being recalled reaches the console', settled: saving, atMs: 500 },
  { scene: 'that the console never takes gives way to a proper end', settled: hangs, atMs: 1500 },
])('a scene $scene before the link ends', async ({ settled, atMs }) => {
  const deps = everything()
  deps.desk.setter = { settled }
  cleanUpOnQuit(app, deps)
  app.quit()
  await vi.advanceTimersByTimeAsync(atMs - 1)
  expect(ended).not.toContain('connection')
  await vi.advanceTimersByTimeAsync(1)
  expect(ended).toContain('connection')
  expect(app.exitedAt).toBe(atMs)
})

test('who quits twice still gets everything saved', async () => {
  cleanUpOnQuit(app, { ...everything(), store: { flush: saving } })
  app.quit()
  // Held like the first one, but it starts no second clean-up.
  app.quit()
  await vi.advanceTimersByTimeAsync(499)
  expect(app.exitedAt).toBeUndefined()
  await vi.advanceTimersByTimeAsync(1)
  expect(app.exitedAt).toBe(500)
  expect(ended.filter((name) => name === 'connection')).toHaveLength(1)
})

test('an application that is opened again while it still ends opens again afterwards', async () => {
  const openWindow = vi.fn()
  app.on('activate', openWindow)
  cleanUpOnQuit(app, { ...everything(), streamDeck: { dispose: hangs } })
  app.emit('activate')
  expect(app.relaunch).not.toHaveBeenCalled()
  app.quit()
  // The quit has removed openWindow from this event, so its count stays at the one call from
  // before.
  app.emit('activate')
  app.emit('second-instance')
  expect(app.relaunch).toHaveBeenCalledOnce()
  expect(openWindow).toHaveBeenCalledOnce()
})

test('a PC that logs its user off lets go of the console as a quit does', () => {
  cleanUpOnQuit(app, everything())
  const window = new EventEmitter()
  app.emit('browser-window-created', {}, window)
  window.emit('session-end')
  // Checked without any wait: what the clean-up calls before its first wait must have run when
  // session-end returns. The connection, which waits for the scene, wouldn't be in the list yet.
  expect(ended).toContain('streamDeck')
})
