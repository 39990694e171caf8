/*
 * Pins down when deskWait locks the window and with which words. The table goes through the
 * connection states for someone who may cancel, with no swap under way; the tests after it change
 * one of these two conditions each.
 */
import { expect, test } from 'vitest'
import type { ConnectionState } from '../../../../shared/domain/connection'
import { deskWait } from './deskWait'

const identity = { family: 'wing', name: 'Arena', model: '', serial: '', firmware: '', ip: '' } as const
const target = { host: '10.0.0.5', port: 2223 }
/**
 * 42.6 percent, so the expected 43 also proves that the share is rounded and not cut off.
 */
const sync = { done: 426, total: 1000 }

// The last three rows lack firstRead: the same statuses that lock in the rows above must then give
// undefined.
test.each<[string, ConnectionState, string | undefined]>([
  ['a first connection', { status: 'connecting', firstRead: true, target }, 'Connecting to 10.0.0.5.'],
  ['its read', { status: 'syncing', firstRead: true, identity, sync }, 'Reading Arena: 43%.'],
  [
    'a read that is just starting',
    { status: 'syncing', firstRead: true, sync: { done: 0, total: 0 } },
    'Reading the desk.',
  ],
  ['the rest of the read', { status: 'connected', firstRead: true, identity, sync }, 'Reading Arena: 43%.'],
  ['the end of the read', { status: 'connected', firstRead: true, identity }, undefined],
  ['a dropped link', { status: 'reconnecting', identity }, undefined],
  ['the same desk back again', { status: 'syncing', identity, sync }, undefined],
  ['a read in the background', { status: 'connected', identity, sync }, undefined],
])('%s: %s', (_, connection, message) => {
  // Where there is no wait, the optional chaining gives undefined, which those rows expect.
  expect(deskWait(connection, { swapping: false, swapTo: undefined }, true)?.message).toBe(message)
})

test('who can’t cancel is not locked while a desk does not answer, but is while it is read', () => {
  const still = { swapping: false, swapTo: undefined }
  expect(deskWait({ status: 'connecting', firstRead: true }, still, false)).toBeUndefined()
  expect(deskWait({ status: 'syncing', firstRead: true, sync }, still, false)).toMatchObject({ percent: 43 })
})

// Without firstRead, only the swap can explain a lock that isn't about connecting: it is checked
// before the status, so the message names MONS and no percent comes with it.
test('a swap of desks locks through all its connection states', () => {
  expect(deskWait({ status: 'connecting' }, { swapping: true, swapTo: 'MONS' }, true)).toEqual({
    message: 'Switching control to MONS.',
  })
})
