/*
 * Collects a new PIN by having it typed twice and passes it to the caller. Both entries live in
 * local state; the form counts as valid once the first matches PIN_PATTERN and the second equals
 * it. Storing the PIN and closing the dialog are left to onSubmit, so the component itself changes
 * nothing outside its own state.
 */
import DialogContentText from '@mui/material/DialogContentText'
import { useState } from 'react'
import { PIN_PATTERN } from '../../../../../shared/permissions/permissions'
import type { UserAccount } from '../../../../../shared/schemas/profile'
import { FormDialog } from '../../../components/controls/FormDialog'
import { PinField } from '../PinField'

interface PinDialogProps {
  user: UserAccount
  onCancel: () => void
  onSubmit: (pin: string) => Promise<unknown>
}

export function PinDialog({ user, onCancel, onSubmit }: PinDialogProps) {
  const [pin, setPin] = useState('')
  const [repeated, setRepeated] = useState('')
  const isPin = PIN_PATTERN.test(pin)
  // An empty repeat field is not marked, so no mismatch shows before the second entry begins.
  // After that each letter counts: “12” against “1234” already differs.
  const differs = repeated !== '' && repeated !== pin
  return (
    <FormDialog
      title={`${user.pinHash ? 'Change' : 'Set'} PIN for ${user.name}`}
      submitLabel="Set PIN"
      valid={isPin && repeated === pin}
      onCancel={onCancel}
      onSubmit={() => onSubmit(pin)}
    >
      <DialogContentText sx={{ mb: 1 }}>
        The PIN is required to switch to this user. Tablets ask for it now and after a reload, a restart or a longer
        interruption. It is stored only as a secure hash.
      </DialogContentText>
      <PinField
        label="New PIN"
        autoFocus
        margin="dense"
        value={pin}
        onType={setPin}
        error={pin !== '' && !isPin}
        helperText="4–12 digits"
      />
      <PinField
        label="Repeat PIN"
        margin="dense"
        value={repeated}
        onType={setRepeated}
        error={differs}
        helperText={differs ? 'PINs do not match' : ' '}
      />
    </FormDialog>
  )
}
