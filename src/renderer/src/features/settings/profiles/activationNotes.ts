import type { RemoteStatus } from '../../../../../shared/ipc/records'
import { hasCapability } from '../../../../../shared/permissions/permissions'
import type { Profile } from '../../../../../shared/schemas/profile'
import { openAdministrator } from '../OpenAdministratorNotice'

/** What the question before a switch of profiles must not leave out. */
export function activationNotes(current: Profile, next: Profile, tablets: RemoteStatus | undefined) {
  const start = next.users.find(({ id, pinHash }) => id === next.activeUserId && !pinHash) ?? next.users.find(isOpen)
  const administrator = openAdministrator(next.users)
  // Where he is the only user there is nobody whose rights this would undo.
  const hasOthers = current.users.length > 1 || next.users.length > 1
  const limited = start && !hasCapability(start.policy, 'profiles.manage') ? start : undefined
  const pins = [limited && 'the PIN of another user', !current.users.some(isOpen) && `a PIN of “${current.name}”`]
  const needed = pins.filter(Boolean).join(' and ')
  return [
    limited && `You start as “${limited.name}”, who can’t switch profiles.`,
    needed && `To come back you need ${needed}.`,
    current.preferences.confirmSceneRecall &&
      !next.preferences.confirmSceneRecall &&
      'Scenes will load without a question.',
    tablets?.devices.some(({ connected }) => connected) &&
      `Connected tablets become users of “${next.name}”; some have to sign in again, and what is being typed on them is lost.`,
    tablets?.enabled &&
      administrator &&
      hasOthers &&
      `“${administrator.name}” has no PIN there: every paired tablet can switch to it.`,
  ].filter((note) => typeof note === 'string')
}

const isOpen = ({ pinHash }: Profile['users'][number]) => !pinHash
