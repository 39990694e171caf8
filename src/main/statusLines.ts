import { type ConnectionState, type DeskReading, deskReading } from '../shared/domain/connection'
import type { PermissionPolicy } from '../shared/permissions/permissions'
import type { Profile } from '../shared/schemas/profile'

interface Situation {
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

function describeConsole(connection: ConnectionState): string {
  const { identity, status } = connection
  if (!identity) return status
  const { name, model, firmware } = identity
  return `${name} (${model}, firmware ${firmware}), ${status}${READING_TEXT[deskReading(connection)]}`
}

const READING_TEXT: Readonly<Record<DeskReading, string>> = {
  none: '',
  running: ', still being read',
  outdated: ', being read again after a change',
  partial: ', NOT read in full (part of it could not be read: scenes cannot be saved until it is reconnected)',
  complete: '',
}
