import type { ConnectionState } from '../shared/domain/connection'
import type { PermissionPolicy } from '../shared/permissions/permissions'
import type { Profile } from '../shared/schemas/profile'

export interface Situation {
  connection: ConnectionState
  version: string
  profile: Profile
  /** The rights of whoever asks: at the computer or on a tablet. */
  policy: PermissionPolicy
}

/** What the assistant is told of the moment, a line each. */
export function statusLines({ connection, version, profile, policy }: Situation): string[] {
  // A user's policy is theirs alone, so it also tells who is signed in on the tablet that asks.
  const user = profile.users.find((candidate) => candidate.policy === policy)
  return [
    `Console: ${describeConsole(connection)}`,
    `Corvane ${version}`,
    `Signed in: ${user?.name ?? 'unknown'} (${policy.role})`,
  ]
}

function describeConsole({ identity, status, sync, readIncomplete }: ConnectionState): string {
  if (!identity) return status
  const { name, model, firmware } = identity
  return `${name} (${model}, firmware ${firmware}), ${status}${readState(sync !== undefined, readIncomplete)}`
}

function readState(isReading: boolean, isIncomplete = false): string {
  if (isReading) return ', still being read'
  if (!isIncomplete) return ''
  return ', NOT read in full (part of it could not be read: scenes cannot be saved until it is reconnected)'
}
