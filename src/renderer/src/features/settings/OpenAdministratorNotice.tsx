import Alert from '@mui/material/Alert'
import { isAdministrator } from '../../../../shared/permissions/permissions'
import type { UserAccount } from '../../../../shared/schemas/profile'
import { useRemoteStatus } from './useRemoteStatus'

/** While tablets are allowed, the rights of all other users are worth nothing where an administrator has no PIN. */
export function OpenAdministratorNotice({ users }: { users: readonly UserAccount[] }) {
  const [status] = useRemoteStatus()
  const open = openAdministrator(users)
  if (!status?.enabled || !open || users.length === 1) return null
  return (
    <Alert severity="warning" sx={{ mt: 1 }}>
      “{open.name}” has no PIN: everybody with a paired tablet can switch to it and change everything.
    </Alert>
  )
}

export const openAdministrator = (users: readonly UserAccount[]): UserAccount | undefined =>
  users.find(({ pinHash, policy }) => !pinHash && isAdministrator(policy))
