/*
 * Checks the lines that tell the assistant how the console is doing and who is asking. A table of
 * connection states goes through `statusLines`, and only the console's line is compared; a
 * separate test looks for the signed-in user. Both use one profile, to which a second user is
 * added.
 */
import { expect, test } from 'vitest'
import { createDefaultProfile } from '../shared/defaults/profile'
import type { ConnectionState } from '../shared/domain/connection'
import { ADMIN_POLICY } from '../shared/permissions/permissions'
import { statusLines } from './statusLines'

/**
 * The spread makes a policy object of its own. `statusLines` finds the user by identity, not by
 * content, so an equal copy passed as `policy` would give “unknown” for the name.
 */
const monitors = { id: 'mons', name: 'Mons', policy: { ...ADMIN_POLICY, role: 'engineer' as const } }
const profile = createDefaultProfile('id', 'Show', 0)
profile.users.push(monitors)

const identity = { family: 'wing', name: 'FOH', model: 'wing', serial: 'S1', firmware: '3.1', ip: '10.0.0.2' } as const

test.each<[ConnectionState, string]>([
  [{ status: 'idle' }, 'Console: idle'],
  [{ status: 'connected', identity }, 'Console: FOH (wing, firmware 3.1), connected'],
  [
    { status: 'connected', identity, sync: { done: 1, total: 2 } },
    'Console: FOH (wing, firmware 3.1), connected, still being read',
  ],
  [{ status: 'connected', identity, readIncomplete: true }, expect.stringContaining('connected, NOT read in full')],
])('%o', (connection, line) => {
  expect(statusLines({ connection, version: '1.0', profile, policy: ADMIN_POLICY })[0]).toEqual(line)
})

test('who asks from a tablet is told who they are there', () => {
  const asked = { connection: { status: 'idle' as const }, version: '1.0', profile }
  expect(statusLines({ ...asked, policy: monitors.policy })).toContain('Signed in: Mons (engineer)')
})
