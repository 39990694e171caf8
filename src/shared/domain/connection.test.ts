/*
 * Pins down the limits of link health, how the emulator is recognised, and in which states a
 * serial number counts as live.
 */
import { expect, test } from 'vitest'
import { type ConnectionStatus, linkHealth, liveSerial } from './connection'
import { isEmulatorTarget } from './console'

/**
 * Passed in as the clock, so that the ages of missed heartbeats are exact whenever the test runs.
 */
const NOW = 1_000_000

// 30 ms is still good and 100 ms still slow, because both comparisons are strict. A miss 5 s ago
// makes a link of 8 ms slow; after 31 s it is past the 30 s memory.
test.each([
  [undefined, 0, undefined, 'good'],
  [30, 0, undefined, 'good'],
  [45, 0, undefined, 'slow'],
  [100, 0, undefined, 'slow'],
  [150, 0, undefined, 'poor'],
  [8, 1, undefined, 'poor'],
  [8, 0, NOW - 5_000, 'slow'],
  [8, 0, NOW - 31_000, 'good'],
])('a link of %s ms, %s missed now, last missed at %s, is %s', (latency, missed, lastMissed, health) => {
  expect(linkHealth(latency, missed, lastMissed, NOW)).toBe(health)
})

test('the emulator is known by its port on this computer', () => {
  expect(isEmulatorTarget({ host: 'LOCALHOST ', port: 2223 })).toBe(true)
  expect(isEmulatorTarget({ host: '127.0.0.1', port: 2222 })).toBe(false)
  expect(isEmulatorTarget(undefined)).toBe(false)
})

test.each<[ConnectionStatus, string | undefined]>([
  ['syncing', '900'],
  ['connected', '900'],
  ['connecting', undefined],
  ['reconnecting', undefined],
  ['disconnected', undefined],
])('while %s the live console is %s', (status, serial) => {
  // The identity is the same in every row, so the status alone decides the result.
  const identity = { family: 'wing', name: 'FOH', model: 'full', serial: '900', firmware: '3', ip: '10.0.0.2' } as const
  expect(liveSerial({ status, identity })).toBe(serial)
})
