import TextField from '@mui/material/TextField'
import { useState } from 'react'
import { FormDialog } from '../../components/controls/FormDialog'

const MAX_NAME = 64

interface NameDialogProps {
  title: string
  label: string
  initial: string
  confirmLabel: string
  /** Gets the name, or nothing when it was dismissed. */
  onClose: (name?: string) => void
}

/** Create it when it opens, so that it never shows what was typed before. */
export function NameDialog({ title, label, initial, confirmLabel, onClose }: NameDialogProps) {
  const [text, setText] = useState(initial)
  const name = text.trim()
  return (
    <FormDialog
      title={title}
      submitLabel={confirmLabel}
      valid={name !== ''}
      onCancel={() => onClose()}
      onSubmit={async () => onClose(name)}
    >
      <TextField
        autoFocus
        fullWidth
        margin="dense"
        label={label}
        value={text}
        onChange={({ target }) => setText(target.value)}
        onFocus={({ target }) => target.select()}
        slotProps={{ htmlInput: { maxLength: MAX_NAME, autoComplete: 'off' } }}
      />
    </FormDialog>
  )
}
