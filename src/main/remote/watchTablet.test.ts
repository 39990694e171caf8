/*
 * Plays a tablet with a fixed network delay to `watchTablet` and checks when it reports lateness.
 * Each ping is answered after that delay, or held back while the tablet is gone and then released
 * in one burst.
 */
import { EventEmitter } from 'node:events'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { WebSocket } from 'ws'
import { watchTablet } from './watchTablet'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

/** A tablet whose answers take that long, and come all at once behind a gap. */
function openTablet(delayMs: number) {
  const heard: string[] = []
  const held: string[] = []
  let isGone = false
  const socket = Object.assign(new EventEmitter(), {
    ping: (question: string) => setTimeout(() => (isGone ? held.push(question) : answer(question)), delayMs),
  })
  const answer = (question: string) => {
    // Forgets the reports before each answer, so `heard` holds only what came with or after the
    // latest one.
    heard.length = 0
    socket.emit('pong', question)
  }
  watchTablet(socket as unknown as WebSocket, {
    onLate: () => heard.push('late'),
    onCaughtUp: () => heard.push('caught up'),
    onSilent: () => {},
  })
  return {
    heard,
    stop: () => {
      isGone = true
    },
    /** For each answer, whether the tablet counts as caught up by it. */
    comeBack() {
      isGone = false
      return held.splice(0).map((question) => {
        answer(question)
        return heard.includes('caught up')
      })
    },
  }
}

// At 600 ms one question is still open when the next is due, and round(600 / 500) = 1 is allowed.
// The first 5 seconds let it learn that delay.
test.each([50, 300, 600, 900])('a network that is %s ms slow all the time lets a finger pull', async (delayMs) => {
  const tablet = openTablet(delayMs)
  await vi.advanceTimersByTimeAsync(5000)
  for (let step = 0; step < 40; step++) {
    await vi.advanceTimersByTimeAsync(130)
    expect(tablet.heard).not.toContain('late')
  }
})

test.each([
  [50, 1],
  [600, 2],
])('behind a gap on a network that is %s ms slow only the last answers count', async (delayMs, last) => {
  const tablet = openTablet(delayMs)
  await vi.advanceTimersByTimeAsync(5000)
  tablet.stop()
  await vi.advanceTimersByTimeAsync(15_100)
  expect(tablet.heard).toContain('late')
  const caughtUp = tablet.comeBack()
  expect(caughtUp.length).toBeGreaterThan(25)
  // If no answer counted, `indexOf` gives -1 and this fails too.
  expect(caughtUp.indexOf(true)).toBeGreaterThanOrEqual(caughtUp.length - last)
})
