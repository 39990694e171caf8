/*
 * Checks the rules for changing users as pure functions, without rendering anything. A small cast
 * of users is shared by the tables: each row names a situation and the exact message expected, or
 * undefined where the change is allowed. The messages are compared word for word, so rewording one
 * in userPolicy means changing it here too.
 */
import { expect, test } from 'vitest'
import type { StripId } from '../../../../../shared/domain/entities'
import type { Capability } from '../../../../../shared/permissions/permissions'
import type { UserAccount } from '../../../../../shared/schemas/profile'
import {
  defaultPolicyForRole,
  deleteBlockedReason,
  lackedForStrips,
  validateUserChange,
  withCapability,
} from './userPolicy'

/**
 * The id is the name in lower case, which lets the tables refer to users as 'ada' or 'bob'.
 * Further arguments become the denials.
 */
const user = (name: string, role: UserAccount['policy']['role'], ...deny: Capability[]): UserAccount => ({
  id: name.toLowerCase(),
  name,
  policy: { ...defaultPolicyForRole(role), deny },
})
const ada = user('Ada', 'administrator')
/**
 * Administrator by role, but denied the management of users, so Bob does not count as the one who
 * must remain.
 */
const bob = user('Bob', 'administrator', 'users.manage')
/**
 * The reverse of Bob: Eve may manage users without being an administrator, and does not count
 * either. Her grant is inferred as plain strings, which is why the tables and the call below need
 * casts.
 */
const eve = { ...user('Eve', 'engineer'), policy: { ...defaultPolicyForRole('engineer'), grant: ['users.manage'] } }
const max = user('Max', 'musician')

const SIGNED_IN = 'You cannot delete the user you are signed in as. Switch user first.'

// Each row gives the users, who is signed in, who is to be deleted and the reason. The first two
// rows also fix the order of the checks: Ada alone is the signed-in user, the only user and the
// last administrator at once, and just the first reason that applies is returned.
test.each([
  [[ada], 'ada', 'ada', SIGNED_IN],
  [[ada], '', 'ada', 'A profile needs at least one user.'],
  [[ada, bob, eve], 'eve', 'ada', 'This is the last administrator and cannot be removed.'],
  [[ada, bob], 'ada', 'bob', undefined],
  [[ada, max], 'ada', 'gone', 'User not found'],
] as [UserAccount[], string, string, string | undefined][])(
  '%j at %s: deleting %s',
  (users, activeUserId, id, reason) => {
    expect(deleteBlockedReason({ users, activeUserId }, id)).toBe(reason)
  },
)

const LAST = 'At least one administrator who can manage users must remain.'

// Each changed user keeps the id of the original, so Max may become “MAX”, while “ ADA ” collides
// with Ada once spaces and case are ignored. 65 letters is the first length above the limit.
test.each([
  ['a blank name', { ...max, name: '  ' }, 'Name is required.'],
  ['a name in other letters', { ...max, name: ' ADA ' }, 'Another user already has this name.'],
  ['the own name in other letters', { ...max, name: 'MAX' }, undefined],
  ['a long name', { ...max, name: 'x'.repeat(65) }, 'Name must be 64 characters or fewer.'],
  ['the last administrator as engineer', { ...ada, policy: defaultPolicyForRole('engineer') }, LAST],
  ['the last administrator without users', { ...ada, policy: withCapability(ada.policy, 'users.manage', false) }, LAST],
  ['a new musician', user('Mia', 'musician'), undefined],
] as [string, UserAccount, string | undefined][])('%s', (_, next, reason) => {
  expect(validateUserChange([ada, bob, eve as UserAccount, max], next)).toBe(reason)
})

// The note names just what is lacking for the strips picked: ch.1 calls for “Move faders” and
// dca.2 for “Edit DCAs”, so a DCA on its own does not ask for the first.
test.each<[StripId[], Capability[], string | undefined]>([
  [['ch.1', 'dca.2'], [], 'To move their faders, also grant “Move faders” and “Edit DCAs” below.'],
  [['ch.1', 'dca.2'], ['mix.fader'], 'To move their faders, also grant “Edit DCAs” below.'],
  [['dca.2'], ['dca.edit'], undefined],
  [[], [], undefined],
])('a musician with %j who was granted %j', (strips, grant, note) => {
  const policy = defaultPolicyForRole('musician')
  expect(lackedForStrips({ ...policy, grant, scope: { ...policy.scope, strips } })).toBe(note)
})

test('a capability is switched by the least that differs from the role, and back without a trace', () => {
  const engineer = defaultPolicyForRole('engineer')
  // The engineer role has fx.edit and lacks settings.edit, so switching the one off takes a denial
  // and switching the other on takes a grant. Reversing both must empty the lists again, not add
  // opposite entries.
  const changed = withCapability(withCapability(engineer, 'fx.edit', false), 'settings.edit', true)
  expect(changed).toMatchObject({ grant: ['settings.edit'], deny: ['fx.edit'] })
  expect(withCapability(withCapability(changed, 'fx.edit', true), 'settings.edit', false)).toEqual(engineer)
  // A capability in both lists at once: switching it on clears the two entries, because the role
  // already provides it.
  const both = { ...engineer, grant: ['fx.edit'], deny: ['fx.edit'] } as typeof engineer
  expect(withCapability(both, 'fx.edit', true)).toEqual(engineer)
})
