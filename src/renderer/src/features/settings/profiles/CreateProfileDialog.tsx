/*
 * Asks for a name and a starting point for a new profile. It creates nothing itself: both go to
 * onCreate, and the parent closes the dialog once that has worked.
 */
import TextField from '@mui/material/TextField'
import { useState } from 'react'
import type { ProfileSummary } from '../../../../../shared/schemas/profile'
import { ChoiceField } from '../../../components/controls/ChoiceField'
import { FormDialog } from '../../../components/controls/FormDialog'

interface CreateProfileDialogProps {
  profiles: readonly ProfileSummary[]
  onCancel: () => void
  onCreate: (name: string, copyFromId?: string) => Promise<unknown>
}

export function CreateProfileDialog({ profiles, onCancel, onCreate }: CreateProfileDialogProps) {
  const [typed, setTyped] = useState('')
  // The choice of defaults has no profile id; submitting turns it into undefined, so copyFromId is
  // given only where a profile was picked.
  const [sourceId, setSourceId] = useState('')
  // Only the trimmed name is checked and submitted. The field keeps what was typed, or the space
  // in “Main hall” would vanish before the second word.
  const name = typed.trim()
  return (
    <FormDialog
      title="New profile"
      submitLabel="Create"
      valid={name !== ''}
      onCancel={onCancel}
      onSubmit={() => onCreate(name, sourceId || undefined)}
    >
      <TextField
        label="Profile name"
        required
        autoFocus
        fullWidth
        value={typed}
        onChange={({ target }) => setTyped(target.value)}
        slotProps={{ htmlInput: { maxLength: 64, autoComplete: 'off' } }}
        sx={{ mt: 1, mb: 3 }}
      />
      <ChoiceField
        label="Start from"
        value={sourceId}
        choices={[
          { value: '', label: 'Defaults (empty profile)' },
          ...profiles.map((profile) => ({ value: profile.id, label: `Copy of ${profile.name}` })),
        ]}
        onChange={setSourceId}
        helperText="Copying includes layouts, themes, users and saved connections."
      />
    </FormDialog>
  )
}
