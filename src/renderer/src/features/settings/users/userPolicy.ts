/*
 * Keeps the rules for editing users: the texts for roles and capabilities, the policy that a role
 * starts with, the switching of single capabilities, and checks that answer with a sentence to
 * show, or with undefined when nothing stands in the way. A switch is compared with the role's own
 * default, so that the grant and deny lists gain an entry just where the user departs from it. The
 * functions return new objects or arrays and leave their input as it was. Deleting and changing a
 * user are checked apart, but both refuse to leave the profile without an administrator.
 */
import { stripKindOf } from '../../../../../shared/domain/entities'
import {
  type Capability,
  effectiveCapabilities,
  isAdministrator,
  type PermissionPolicy,
  ROLE_CAPABILITIES,
  type Role,
} from '../../../../../shared/permissions/permissions'
import type { Profile, UserAccount } from '../../../../../shared/schemas/profile'

/**
 * Keyed by Role, so that a new role does not compile until it has its texts here.
 */
export const ROLE_INFO: Readonly<Record<Role, { label: string; description: string }>> = {
  administrator: {
    label: 'Administrator',
    description: 'Full access to everything, including users & permissions, profiles and application settings.',
  },
  engineer: {
    label: 'Engineer',
    description:
      'Mixing, processing, routing, FX, DCAs, scenes, layouts and themes. Cannot manage users, profiles or app settings.',
  },
  musician: {
    label: 'Musician',
    description:
      'Personal monitor mixing: adjusts sends only to their assigned mixes (e.g. an IEM bus), solo, layouts and meters.',
  },
}

/**
 * The hint of lackedForStrips quotes these labels, so a changed wording shows there too.
 */
export const CAPABILITY_LABELS: Readonly<Record<Capability, string>> = {
  'mix.fader': 'Move faders',
  'mix.mute': 'Mute, all mute groups',
  'mix.pan': 'Pan & width',
  'mix.solo': 'Solo, monitors & talkback',
  'mix.name': 'Rename / recolour strips',
  'preamp.edit': 'Preamp gain, trim, phantom',
  'processing.edit': 'Gate, EQ, dynamics, filters',
  'sends.edit': 'Edit sends',
  'routing.edit': 'Routing of inputs & outputs, inserts',
  'fx.edit': 'Edit FX',
  'dca.edit': 'Edit DCAs',
  'scenes.recall': 'Recall scenes',
  'scenes.manage': 'Save / edit / delete scenes',
  'layouts.use': 'Use layouts',
  'layouts.edit': 'Design layouts',
  'metering.view': 'View meters',
  'connection.manage': 'Connect / disconnect consoles',
  'settings.edit': 'Edit app settings',
  'themes.edit': 'Edit themes',
  'profiles.manage': 'Manage profiles',
  'users.manage': 'Manage users & permissions',
  'logs.view': 'View logs',
}

/** A musician can change nothing until a mix is chosen. */
export const defaultPolicyForRole = (role: Role): PermissionPolicy => ({
  role,
  grant: [],
  deny: [],
  scope:
    role === 'musician'
      ? { strips: [], sendTargets: [], visibleKinds: ['ch', 'aux', 'bus'] }
      : { strips: 'all', sendTargets: 'all', visibleKinds: 'all' },
})

/** What this user lacks to move the strips that were picked for him: on his screen their faders would be dead. */
export function lackedForStrips({ scope, ...rights }: PermissionPolicy): string | undefined {
  if (scope.strips === 'all') return undefined
  const has = effectiveCapabilities({ scope, ...rights })
  // One answer for each strip: a channel and a DCA give [false, true], and a user with neither
  // right then lacks both “Move faders” and “Edit DCAs”. With no strips picked the list is empty,
  // nothing is lacked and no hint appears.
  const isDca = scope.strips.map((strip) => stripKindOf(strip) === 'dca')
  const lacked = [
    ...(isDca.includes(false) && !has.has('mix.fader') ? (['mix.fader'] as const) : []),
    ...(isDca.includes(true) && !has.has('dca.edit') ? (['dca.edit'] as const) : []),
  ]
  const names = lacked.map((capability) => `“${CAPABILITY_LABELS[capability]}”`)
  return names.length > 0 ? `To move their faders, also grant ${names.join(' and ')} below.` : undefined
}

/**
 * The role's default alone, before the grant and deny lists of a policy count.
 */
export const roleHas = (role: Role, capability: Capability): boolean => ROLE_CAPABILITIES[role].includes(capability)

/** The policy with one capability switched, by the least that changes the role's default. */
export function withCapability(policy: PermissionPolicy, capability: Capability, allowed: boolean): PermissionPolicy {
  // Both lists lose the capability before one may get it back, so it never stands in both, nor
  // twice in one.
  const others = (list: readonly Capability[]) => list.filter((each) => each !== capability)
  // For a capability that the role has, allowing it leaves both lists without it, and forbidding
  // it puts it into deny. For one that the role lacks, allowing it puts it into grant.
  const isDefault = allowed === roleHas(policy.role, capability)
  const override = isDefault ? [] : [capability]
  return {
    ...policy,
    grant: [...others(policy.grant), ...(allowed ? override : [])],
    deny: [...others(policy.deny), ...(allowed ? [] : override)],
  }
}

/** Why this user has to stay. */
export function deleteBlockedReason(
  { users, activeUserId }: Pick<Profile, 'users' | 'activeUserId'>,
  userId: string,
): string | undefined {
  const user = users.find(({ id }) => id === userId)
  if (!user) return 'User not found'
  if (userId === activeUserId) return 'You cannot delete the user you are signed in as. Switch user first.'
  if (users.length <= 1) return 'A profile needs at least one user.'
  // The user comes out of this same array, so comparing by identity leaves out just him. Of two
  // administrators either may go; an administrator beside a musician may not.
  const isLast = isAdministrator(user.policy) && !users.some((each) => each !== user && isAdministrator(each.policy))
  return isLast ? 'This is the last administrator and cannot be removed.' : undefined
}

/** What is wrong with a new or changed user, as these users are. */
export function validateUserChange(users: readonly UserAccount[], next: UserAccount): string | undefined {
  // Without the user's own earlier entry, or keeping his name would count as a duplicate.
  const others = users.filter(({ id }) => id !== next.id)
  const name = next.name.trim()
  if (!name) return 'Name is required.'
  if (name.length > 64) return 'Name must be 64 characters or fewer.'
  if (others.some((other) => comparable(other.name) === comparable(name))) {
    return 'Another user already has this name.'
  }
  // The list as it would be after the change: an administrator who gives up the role is stopped
  // here unless another one remains.
  return [...others, next].some(({ policy }) => isAdministrator(policy))
    ? undefined
    : 'At least one administrator who can manage users must remain.'
}

/**
 * “ Anna ” and “anna” are the same name.
 */
const comparable = (name: string) => name.trim().toLowerCase()

/** The users with this one in its old place, or at the end. */
export const withUser = (users: readonly UserAccount[], next: UserAccount): UserAccount[] =>
  users.some(({ id }) => id === next.id) ? users.map((user) => (user.id === next.id ? next : user)) : [...users, next]
