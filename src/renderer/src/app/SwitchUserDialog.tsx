/*
 * Lists the users of the profile and switches to the one chosen. Without a PIN a click on the name
 * is enough; with one, the click opens a field below the name, and Enter, the Unlock button or
 * another click on the name sends the digits. All these ways end in switchTo(), which closes the
 * dialog only after a successful switch.
 */
import Button from '@mui/material/Button'
import Dialog from '@mui/material/Dialog'
import DialogActions from '@mui/material/DialogActions'
import DialogContent from '@mui/material/DialogContent'
import DialogTitle from '@mui/material/DialogTitle'
import List from '@mui/material/List'
import ListItemButton from '@mui/material/ListItemButton'
import ListItemText from '@mui/material/ListItemText'
import TextField from '@mui/material/TextField'
import { type FormEvent, Fragment, useState } from 'react'
import { PIN_MAX } from '../../../shared/permissions/permissions'
import type { UserAccount } from '../../../shared/schemas/profile'
import { agreedToLeave } from '../components/controls/useHeldNavigation'
import { profileService } from '../services/profileService'
import { useSessionStore } from '../state/sessionStore'

export function SwitchUserDialog({ onClose }: { onClose: () => void }) {
  const users = useSessionStore(({ profile }) => profile?.users ?? NO_USERS)
  const activeId = useSessionStore(({ user }) => user?.id)
  // Undefined while no PIN is asked for. The digits are kept together with their user, so they
  // cannot be sent for another one.
  const [asked, setAsked] = useState<{ userId: string; pin: string }>()

  async function switchTo(userId: string, pin?: string) {
    // Asked before the switch is tried: a refusal leaves the dialog and the typed PIN as they
    // were.
    if (!(await agreedToLeave())) return
    // The updater looks at the current state because another user may have been picked during the
    // wait, whose digits must not be wiped.
    if (await profileService.switchUser(userId, pin)) onClose()
    // Nobody sees which digit was wrong, and the right ones behind it would be wrong too.
    else if (pin) setAsked((now) => (now?.userId === userId ? { userId, pin: '' } : now))
  }
  function choose({ id, pinHash }: UserAccount) {
    // A further click on the name must not fall through to the next line, which would empty the
    // field.
    if (pinHash && asked?.userId === id) return unlock()
    // Choosing somebody without a PIN also closes a field that is open for another user.
    setAsked(pinHash ? { userId: id, pin: '' } : undefined)
    if (!pinHash) void switchTo(id)
  }
  /** Without a PIN, as after a double click on the name, it would only count as a wrong one. */
  function unlock() {
    if (asked?.pin) void switchTo(asked.userId, asked.pin)
  }
  function submit(event: FormEvent) {
    // Otherwise the browser would submit the form itself and load the page anew.
    event.preventDefault()
    unlock()
  }

  // Unlock stands outside the form and reaches it through the id "unlock", which stays unique
  // since one user at most is asked. The field drops whatever is not a digit: "12a4" becomes
  // "124".
  return (
    <Dialog open onClose={onClose} maxWidth="xs" fullWidth transitionDuration={0} aria-labelledby="switch-user">
      <DialogTitle id="switch-user">Switch user</DialogTitle>
      <DialogContent>
        <List component="div" disablePadding>
          {users.map((user) => (
            <Fragment key={user.id}>
              <ListItemButton selected={user.id === activeId} onClick={() => choose(user)}>
                <ListItemText primary={user.name} secondary={`${user.policy.role}${user.pinHash ? ' · PIN' : ''}`} />
              </ListItemButton>
              {asked?.userId === user.id && (
                <form id="unlock" onSubmit={submit}>
                  <TextField
                    label="PIN"
                    type="password"
                    autoFocus
                    fullWidth
                    margin="dense"
                    value={asked.pin}
                    onChange={(event) => setAsked({ ...asked, pin: event.target.value.replace(/\D/g, '') })}
                    slotProps={{ htmlInput: { inputMode: 'numeric', maxLength: PIN_MAX, autoComplete: 'off' } }}
                  />
                </form>
              )}
            </Fragment>
          ))}
        </List>
      </DialogContent>
      <DialogActions>
        <Button color="inherit" onClick={onClose}>
          Close
        </Button>
        {asked && (
          <Button variant="contained" type="submit" form="unlock" disabled={!asked.pin}>
            Unlock
          </Button>
        )}
      </DialogActions>
    </Dialog>
  )
}

/**
 * One shared array, because a new one from each run of the selector would look like a change to
 * the store's hook every time.
 */
const NO_USERS: readonly UserAccount[] = []
