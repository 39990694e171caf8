/*
 * Checks the cache from outside, by what its calls return, what it holds afterwards and which
 * batches reach a listener. Timers are fake, so queued changes leave only when a test advances the
 * clock or flushes, while a replacement of everything goes out within the call that causes it.
 * Each test works on a cache of its own.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ParamChangeBatch } from '../../shared/domain/params'
import { ConsoleStateCache } from './ConsoleStateCache'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

/**
 * The clock stands still at 42, so whole batches can be compared, `at` included.
 */
function followedCache() {
  const cache = new ConsoleStateCache({ now: () => 42 })
  const batches: ParamChangeBatch[] = []
  cache.onBatch((batch) => batches.push(batch))
  return { cache, batches }
}

test('a burst leaves as one batch an origin, each key once with its newest value', () => {
  const { cache, batches } = followedCache()
  cache.apply([{ key: 'ch.1/fader', value: -3 }], 'console')
  vi.advanceTimersByTime(15)
  cache.apply([{ key: 'ch.2/mute', value: true }], 'user')
  cache.apply([{ key: 'ch.2/fader', value: -5 }], 'console')
  cache.apply([{ key: 'ch.1/fader', value: -4 }], 'console')
  expect(batches).toEqual([])

  // The first change set the 16 ms timer and later ones don't extend it, so 15 + 1 ms is enough.
  // Overwriting -3 with -4 keeps the key's place in the map: ch.1/fader still comes first.
  vi.advanceTimersByTime(1)
  const fromConsole = [
    { key: 'ch.1/fader', value: -4 },
    { key: 'ch.2/fader', value: -5 },
  ]
  expect(batches).toEqual([
    { origin: 'console', changes: fromConsole, at: 42 },
    { origin: 'user', changes: [{ key: 'ch.2/mute', value: true }], at: 42 },
  ])
  expect(cache.snapshot()).toEqual({ 'ch.1/fader': -4, 'ch.2/mute': true, 'ch.2/fader': -5 })
})

test('windows end on the latest value when the console’s echo falls between two steps of the user', () => {
  const { cache, batches } = followedCache()
  cache.apply([{ key: 'ch.1/fader', value: -5 }], 'user')
  // Takes the key out of the user's queue, as the -4 below takes it out of the console's. That one
  // is then empty and sends no batch.
  cache.apply([{ key: 'ch.1/fader', value: -5.01 }], 'console')
  cache.apply([{ key: 'ch.1/fader', value: -4 }], 'user')
  vi.runAllTimers()
  expect(batches).toEqual([{ origin: 'user', changes: [{ key: 'ch.1/fader', value: -4 }], at: 42 }])
})

test('a value that is there already is no change, but true and 1 differ', () => {
  const { cache, batches } = followedCache()
  const muted = [{ key: 'ch.1/mute', value: true }] as const
  expect(cache.apply(muted, 'console')).toEqual(muted)
  cache.flush()
  cache.markClean()
  // Nothing is queued and the dirty mark stays off. The 1 below gets through because values are
  // compared with `===`.
  expect(cache.apply(muted, 'console')).toEqual([])
  vi.runAllTimers()
  expect(cache.isDirty()).toBe(false)
  expect(batches).toHaveLength(1)
  expect(cache.apply([{ key: 'ch.1/mute', value: 1 }], 'console')).toHaveLength(1)
})

test('an offline copy and another console replace everything at once, what was waiting included', () => {
  const { cache, batches } = followedCache()
  cache.apply([{ key: 'ch.9/fader', value: 0 }], 'console')
  cache.hydrate({ 'ch.1/fader': -3, 'ch.1/mute': true }, undefined)
  const copy = [
    { key: 'ch.1/fader', value: -3 },
    { key: 'ch.1/mute', value: true },
  ]
  expect(batches).toEqual([{ origin: 'cache', changes: copy, replace: true, at: 42 }])

  cache.apply([{ key: 'ch.1/fader', value: -2 }], 'console')
  // Drops the -2 that was still waiting, so running the timers adds no third batch.
  cache.reset()
  vi.runAllTimers()
  expect(batches.slice(1)).toEqual([{ origin: 'console', changes: [], replace: true, at: 42 }])
  expect(cache.size).toBe(0)
})

test('values count as last known until the console says something new', () => {
  const { cache } = followedCache()
  cache.hydrate({ 'ch.1/fader': -3 }, undefined)
  cache.apply([{ key: 'ch.1/pan', value: 0 }], 'cache')
  // -3 is held already, so this is no change and the offline mark stays. The -2 below clears it,
  // and a later change from 'cache' doesn't set it again.
  cache.apply([{ key: 'ch.1/fader', value: -3 }], 'console')
  expect(cache.isFromOfflineCache()).toBe(true)
  cache.apply([{ key: 'ch.1/fader', value: -2 }], 'console')
  cache.apply([{ key: 'ch.1/pan', value: 5 }], 'cache')
  expect(cache.isFromOfflineCache()).toBe(false)
})
