import type { UserAccount } from '../schemas/profile'

/**
 * Whoever used a tablet last, in a profile that it doesn't know yet: a copy has the same users, unless one has been
 * renamed for somebody else. Never an administrator: every new profile has the same one. Older records tell no name.
 */
export const sameUser = (users: readonly UserAccount[], lastId?: string, lastName?: string): UserAccount | undefined =>
  users.find(
    ({ id, name, policy }) =>
      id === lastId && (lastName === undefined || name === lastName) && policy.role !== 'administrator',
  )
