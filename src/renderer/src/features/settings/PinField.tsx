import type { TextFieldProps } from '@mui/material/TextField'
import TextField from '@mui/material/TextField'
import { PIN_MAX } from '../../../../shared/permissions/permissions'

type PinFieldProps = Pick<TextFieldProps, 'label' | 'autoFocus' | 'error' | 'helperText' | 'margin'> & {
  value: string
  onType: (digits: string) => void
}

/** For a PIN that is being set: it takes digits alone, and the browser fills in none that it knows. */
export const PinField = ({ onType, ...field }: PinFieldProps) => (
  <TextField
    {...field}
    type="password"
    fullWidth
    onChange={({ target }) => onType(target.value.replace(/\D/g, '').slice(0, PIN_MAX))}
    slotProps={{ htmlInput: { inputMode: 'numeric', autoComplete: 'new-password' } }}
  />
)
