/*
 * Gathers the warnings for a switch of profiles as plain sentences, computed from the arguments
 * alone. activationNotes works out who would start in the next profile and hands him to
 * wayBackNote, which tells what it takes to return. A condition that doesn't hold leaves a falsy
 * entry or an empty string, and both are filtered out, so an empty result means that there is
 * nothing to warn of.
 */
import type { RemoteStatus } from '../../../../../shared/ipc/records'
import { hasCapability } from '../../../../../shared/permissions/permissions'
import type { Profile, UserAccount } from '../../../../../shared/schemas/profile'
import { openAdministrator } from '../OpenAdministratorNotice'

/** What the question before a switch of profiles must not leave out. */
export function activationNotes(current: Profile, next: Profile, tablets: RemoteStatus | undefined) {
  const administrator = openAdministrator(next.users)
  // Where he is the only user there is nobody whose rights this would undo.
  const hasOthers = current.users.length > 1 || next.users.length > 1
  // The active user counts only if he has no PIN; otherwise the first open user starts. With Ann
  // active behind a PIN and Ben and Cy open, that is Ben. It stays undefined where everybody has a
  // PIN.
  const start = next.users.find((user) => user.id === next.activeUserId && isOpen(user)) ?? next.users.find(isOpen)
  return [
    wayBackNote(current, next, start),
    current.preferences.confirmSceneRecall &&
      !next.preferences.confirmSceneRecall &&
      'Scenes will load without a question.',
    tablets?.devices.some(({ connected }) => connected) &&
      `Connected tablets become users of “${next.name}”; some have to sign in again, and what is being typed on them is lost.`,
    tablets?.enabled &&
      administrator &&
      hasOthers &&
      `“${administrator.name}” has no PIN there: every paired tablet can switch to it.`,
  ].filter(Boolean)
}

/** Nobody knows who starts where everybody has a PIN, until one is entered. */
export function wayBackNote(current: Profile, next: Profile, start: UserAccount | undefined): string {
  const pins = [pinToLeave(next, start), !current.users.some(isOpen) && `a PIN of “${current.name}”`]
  // With both parts it reads “the PIN of another user, and a PIN of “Main””; with neither it is
  // empty, which drops the whole sentence below.
  const needed = pins.filter(Boolean).join(', and ')
  return [
    start && !maySwitch(start) && `You start as “${start.name}”, who can’t switch profiles.`,
    needed && `To come back you need ${needed}.`,
  ]
    .filter(Boolean)
    .join(' ')
}

function pinToLeave({ name, users }: Profile, start: UserAccount | undefined): string | undefined {
  // One open user with the right is enough: anybody can change to him without a PIN.
  if (users.some((user) => isOpen(user) && maySwitch(user))) return undefined
  if (start) return maySwitch(start) ? undefined : 'the PIN of another user'
  // Without a start somebody has to enter a PIN first. If all may switch, whoever that is can go
  // back, so nothing is asked for.
  return users.every(maySwitch) ? undefined : `the PIN of a user of “${name}” who can switch profiles`
}

export const maySwitch = ({ policy }: UserAccount) => hasCapability(policy, 'profiles.manage')

const isOpen = ({ pinHash }: UserAccount) => !pinHash
