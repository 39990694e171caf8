/*
 * Feeds connection states and activated profiles to the two listeners and counts how often they
 * ask for a console to be remembered. Each table row is one situation with the count expected of
 * it. The profiles are plain objects and rememberConsole does nothing, so a call changes nothing
 * for the next one.
 */
import { expect, test, vi } from 'vitest'
import { createDefaultProfile } from '../shared/defaults/profile'
import type { ConnectionState } from '../shared/domain/connection'
import { rememberConsoles, takeConsoleAlong } from './rememberConsoles'

const target = { host: '10.0.0.2', port: 2223 }
const identity = {
  family: 'wing',
  name: 'MON',
  model: 'ngc-full',
  serial: 'S2',
  firmware: '3.1',
  ip: target.host,
} as const

// The saved console has the address of `target`, and the one that answers has serial S2. With S2
// saved there is no news; with S1 another console has taken over the address.
test.each([
  ['a window', undefined, false, 0], // which saves it itself
  ['a tablet', undefined, true, 1],
  ['a window, and it is the one that was saved', 'S2', false, 0],
  ['a window, in place of the one that was saved', 'S1', false, 1],
])('a console that is connected by %s', (_, lastKnownSerial, isTablet, remembered) => {
  const saved = { id: 'a', name: 'FOH', autoConnect: false, ...target, lastKnownSerial }
  const profile = { ...createDefaultProfile('profile-1', 'Tour', 0), connections: lastKnownSerial ? [saved] : [] }
  const rememberConsole = vi.fn(async () => {})
  const hear = rememberConsoles({ getActive: () => profile, rememberConsole }, () => isTablet)
  const connected: ConnectionState = { status: 'connected', target, identity, connectedAt: 1 }
  // `connected` comes twice with the same connectedAt and may count only once. Without that check
  // the row with S1 would end at 2.
  for (const state of [{ status: 'connecting', target } as const, connected, connected]) hear(state)
  expect(rememberConsole).toHaveBeenCalledTimes(remembered)
})

test.each<[string, ConnectionState, number]>([
  ['is connected', { status: 'connected', target, identity }, 1],
  ['is just being lost', { status: 'reconnecting', target, identity, lastError: 'Silent.' }, 1],
  ['was given up', { status: 'disconnected', target, identity, lastError: 'Switched off.' }, 1],
  ['has been off since the start', { status: 'reconnecting', target, lastError: 'Silent.' }, 1],
  ['has never answered', { status: 'reconnecting', target: { ...target, host: '10.0.0.3' }, lastError: 'Silent.' }, 0],
  ['somebody has disconnected from', { status: 'disconnected', target, identity }, 0],
])('a profile that is activated while the console %s', (_, connection, remembered) => {
  const saved = { id: 'a', name: 'FOH', autoConnect: false, ...target, lastConnectedAt: 1 }
  const house = { ...createDefaultProfile('house', 'House', 0), connections: [saved] }
  const rememberConsole = vi.fn(async () => {})
  const hear = takeConsoleAlong({ getActive: () => house, rememberConsole }, () => connection)
  // `house` is active already, so the first call does nothing; the change to `guest` is what looks
  // at the connection.
  for (const profile of [house, createDefaultProfile('guest', 'Guest', 0)]) hear(profile)
  expect(rememberConsole).toHaveBeenCalledTimes(remembered)
})
