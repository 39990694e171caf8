/*
 * Lists the users of the active profile and runs the changes to them: adding, editing, deleting,
 * and setting or removing a PIN. The rows and dialogs just report what was asked for; the
 * functions here confirm it, send it through profileService and close the dialog. The list is
 * drawn from the profile in the session store, not from a copy. Accounts and PINs take separate
 * requests, so adding a user with a PIN needs two, in that order.
 */
import Alert from '@mui/material/Alert'
import Button from '@mui/material/Button'
import Typography from '@mui/material/Typography'
import { useState } from 'react'
import { ROLES } from '../../../../../shared/permissions/permissions'
import type { Profile, UserAccount } from '../../../../../shared/schemas/profile'
import { confirm } from '../../../components/controls/confirm'
import { mayReplace } from '../../../components/controls/mayReplace'
import { api } from '../../../services/api'
import { notify } from '../../../services/notices'
import { profileService } from '../../../services/profileService'
import { useSessionStore } from '../../../state/sessionStore'
import { OpenAdministratorNotice } from '../OpenAdministratorNotice'
import { RowList, SectionIntro } from '../rows'
import { PermissionsMatrix } from './PermissionsMatrix'
import { PinDialog } from './PinDialog'
import { UserEditorDialog } from './UserEditorDialog'
import { UserRow } from './UserRow'
import { deleteBlockedReason, ROLE_INFO, withUser } from './userPolicy'

/**
 * One value for both dialogs, so they cannot be open together. An editor without a user adds one;
 * a PIN needs somebody to belong to. The user is kept as it was at the click, even if the profile
 * changes afterwards.
 */
type OpenDialog = { kind: 'editor'; user?: UserAccount } | { kind: 'pin'; user: UserAccount }

/** The users of the active profile, and what each may do. */
export function UsersSection() {
  const profile = useSessionStore((session) => session.profile)
  // Without a profile there is nothing to list, and Users can rely on having one.
  return profile ? <Users profile={profile} /> : null
}

function Users({ profile }: { profile: Profile }) {
  const { name, users, activeUserId } = profile
  const [dialog, setDialog] = useState<OpenDialog>()
  const close = () => setDialog(undefined)
  const administrators = users.filter(({ policy }) => policy.role === 'administrator')

  async function save(user: UserAccount, pin: string | undefined, opened: UserAccount | undefined) {
    // The user as the profile has it now, or undefined if it was deleted meanwhile. It is compared
    // with the version the editor opened with, so a change made elsewhere in between comes to
    // light before it is overwritten. A new user has no earlier version and skips the question.
    const stored = users.find(({ id }) => id === user.id)
    if (opened && !(await mayReplace(withoutPin(opened), stored && withoutPin(stored), `“${opened.name}”`))) return
    // Builds on the profile passed to the callback and not on the users of this render, so it
    // replaces one user in the current list and leaves the others as they are.
    const saved = await profileService.update((current) => ({ ...current, users: withUser(current.users, user) }))
    // The editor stays open with its entries when the profile was not saved.
    if (!saved) return
    // Only now: the computer sets PINs on users that it knows.
    if (pin) await profileService.setUserPin(user.id, pin)
    if (!opened) notify('success', `Added user “${user.name}”`)
    close()
  }

  // The dialogs are mounted just while they are open. Their drafts start from the props on
  // mounting, so each opening begins afresh and no PIN typed earlier is left in a field.
  return (
    <>
      <SectionIntro
        text={`Users of profile “${name}”. Each user gets a role plus optional overrides and a scope limiting which strips and mixes they may change.`}
      >
        <Button variant="contained" onClick={() => setDialog({ kind: 'editor' })}>
          Add user
        </Button>
      </SectionIntro>
      {ROLES.map((role) => (
        <Typography key={role} variant="body2" color="textSecondary">
          <b>{ROLE_INFO[role].label}</b> — {ROLE_INFO[role].description}
        </Typography>
      ))}
      <RowList aria-label="Users" sx={{ my: 2 }}>
        {users.map((user) => (
          <UserRow
            key={user.id}
            user={user}
            isSignedIn={user.id === activeUserId}
            deleteBlocked={deleteBlockedReason(profile, user.id)}
            onSetPin={() => setDialog({ kind: 'pin', user })}
            onRemovePin={() => void removePin(user)}
            onEdit={() => setDialog({ kind: 'editor', user })}
            onDelete={() => void remove(user)}
          />
        ))}
      </RowList>
      {administrators.length === 1 && (
        <Alert severity="info">
          There is only one administrator. It cannot be deleted or demoted until another administrator exists.
        </Alert>
      )}
      <OpenAdministratorNotice users={users} />
      <PermissionsMatrix users={users} activeUserId={activeUserId} />

      {dialog?.kind === 'editor' && (
        <UserEditorDialog
          user={dialog.user}
          users={users}
          activeUserId={activeUserId}
          onCancel={close}
          onSubmit={(user, pin) => save(user, pin, dialog.user)}
        />
      )}
      {dialog?.kind === 'pin' && (
        <PinDialog
          user={dialog.user}
          onCancel={close}
          onSubmit={async (pin) => {
            // A failed request leaves the dialog open, without the success notice.
            if (!(await profileService.setUserPin(dialog.user.id, pin))) return
            notify('success', 'PIN updated')
            close()
          }}
        />
      )}
    </>
  )
}

/** A PIN is set by a request of its own: saving the user never changes it. */
const withoutPin = ({ pinHash: _, ...user }: UserAccount) => user

async function remove({ id, name }: UserAccount) {
  // Asked before the confirmation, because its text depends on the answer. If the request fails,
  // the question is still put, just without naming tablets.
  const remote = await api().remote.get()
  // Devices report the name of their user, so they are matched by name and not by id. Two of them
  // called “Left” and “Right” appear in the warning as “Left, Right”.
  const tablets = remote.ok ? remote.value.devices.filter(({ userName }) => userName === name) : []
  const cutOff =
    tablets.length > 0
      ? ` Whoever works as “${name}” on ${tablets.map((each) => each.name).join(', ')} loses the faders at once.`
      : ''
  const agreed = await confirm({
    title: 'Delete user',
    message: `Delete user “${name}”? They will no longer be able to sign in to this profile.${cutOff}`,
    confirmLabel: 'Delete',
    destructive: true,
  })
  if (!agreed) return
  // The reason against deleting is worked out again on the current profile, since the confirmation
  // may have stood open for a while. Returning the same profile leaves the users untouched.
  await profileService.update((profile) =>
    // Somebody may have signed in as this user meanwhile.
    deleteBlockedReason(profile, id) ? profile : { ...profile, users: profile.users.filter((user) => user.id !== id) },
  )
}

async function removePin({ id, name }: UserAccount) {
  const agreed = await confirm({
    title: 'Remove PIN',
    message: `Remove the PIN for “${name}”? Anyone will be able to switch to this user.`,
    confirmLabel: 'Remove PIN',
    destructive: true,
  })
  // Calling setUserPin without a PIN is what removes it. The notice appears just when that
  // succeeded.
  if (agreed && (await profileService.setUserPin(id))) notify('success', 'PIN cleared')
}

export default UsersSection
