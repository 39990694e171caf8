import TextField, { type TextFieldProps } from '@mui/material/TextField'

const NAME_MAX = 64

/** What is stored, or nothing while it can't be a name. */
export function sceneNameFrom(typed: string): string | undefined {
  const name = typed.trim()
  return name.length >= 1 && name.length <= NAME_MAX ? name : undefined
}

interface SceneNameFieldProps extends Omit<TextFieldProps, 'value' | 'onChange'> {
  value: string
  onType: (text: string) => void
  hint?: string | undefined
}

/** Takes a little more than fits, so that a name that is too long can be seen and shortened. */
export function SceneNameField({ value, onType, hint, ...look }: SceneNameFieldProps) {
  const tooLong = value.trim().length > NAME_MAX
  return (
    <TextField
      {...look}
      autoFocus
      fullWidth
      margin="dense"
      value={value}
      onChange={({ target }) => onType(target.value)}
      error={tooLong}
      helperText={tooLong ? `Maximum ${NAME_MAX} characters` : hint || ' '}
      slotProps={{ htmlInput: { maxLength: NAME_MAX + 10, autoComplete: 'off' } }}
    />
  )
}
