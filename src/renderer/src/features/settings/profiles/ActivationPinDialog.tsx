/*
 * Asks for the PIN that opens a profile. The dialog checks only the pattern and leaves the verdict
 * to onSubmit, and it stays until its parent takes it away.
 */
import DialogContentText from '@mui/material/DialogContentText'
import { useState } from 'react'
import { PIN_PATTERN } from '../../../../../shared/permissions/permissions'
import { FormDialog } from '../../../components/controls/FormDialog'
import { PinField } from '../PinField'

interface ActivationPinDialogProps {
  profileName: string
  onCancel: () => void
  /** False where the PIN was refused. */
  onSubmit: (pin: string) => Promise<boolean>
}

/** For a profile all of whose users have a PIN: one of them opens it. */
export function ActivationPinDialog({ profileName, onCancel, onSubmit }: ActivationPinDialogProps) {
  const [pin, setPin] = useState('')
  return (
    <FormDialog
      title={`PIN for “${profileName}”`}
      submitLabel="Activate"
      valid={PIN_PATTERN.test(pin)}
      onCancel={onCancel}
      onSubmit={async () => {
        // A false answer empties the field for the next try. After a true one the parent removes
        // the dialog, so there is nothing to clear.
        if (!(await onSubmit(pin))) setPin('')
      }}
    >
      <DialogContentText sx={{ mb: 1 }}>
        All of its users have a PIN. You start as the one whose PIN you enter.
      </DialogContentText>
      <PinField label="PIN" autoFocus margin="dense" value={pin} onType={setPin} />
    </FormDialog>
  )
}
