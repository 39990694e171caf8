import MenuItem from '@mui/material/MenuItem'
import { styled } from '@mui/material/styles'
import TextField from '@mui/material/TextField'
import type { CSSProperties, ReactNode } from 'react'

export interface Choice<Value extends string | number> {
  value: Value
  label: string
  /** Small and grey after the label, in the open list. */
  note?: ReactNode
  style?: CSSProperties | undefined
}

export interface ChoiceFieldProps<Value extends string | number> {
  label: string
  /** One that is no choice shows as nothing chosen. */
  value: Value
  choices: readonly Choice<Value>[]
  onChange: (value: Value) => void
  helperText?: string | undefined
  error?: boolean | undefined
  /** All there is unless given. */
  width?: number | string | undefined
  /** Leaves the label to screen readers. */
  hideLabel?: boolean | undefined
  disabled?: boolean | undefined
  /** Where the label alone says too little. */
  'aria-label'?: string | undefined
}

/** The one list to choose from. It shows the value that it is given and keeps none itself. */
export function ChoiceField<Value extends string | number>(props: ChoiceFieldProps<Value>) {
  const { label, value, choices, onChange, helperText, width = '100%', hideLabel = false, disabled = false } = props
  const name = props['aria-label'] ?? (hideLabel ? label : undefined)
  return (
    <TextField
      select
      size="small"
      label={hideLabel ? undefined : label}
      value={choices.some((choice) => choice.value === value) ? value : ''}
      disabled={disabled}
      onChange={({ target }) => onChange(target.value as Value)}
      helperText={helperText}
      error={props.error ?? false}
      sx={{ width, '& .MuiInputBase-root': { minHeight: 44 }, '& .MuiSelect-select small': { display: 'none' } }}
      slotProps={{
        select: {
          // The first choice may stand for nothing, and has a text all the same.
          displayEmpty: choices.some((choice) => choice.value === ''),
          ...(name && namedSelect(name)),
        },
        inputLabel: { shrink: true },
      }}
    >
      {choices.map(({ value: choice, label: text, note, style }) => (
        <MenuItem key={choice} value={choice} style={style} sx={{ minHeight: 44 }}>
          {text}
          {note && <Note>{note}</Note>}
        </MenuItem>
      ))}
    </TextField>
  )
}

/** Gives a select a name of its own: the label beside it would come before a plain `aria-label`. */
export const namedSelect = (name: string) => ({
  SelectDisplayProps: { 'aria-label': name, 'aria-labelledby': undefined },
})

const Note = styled('small')(({ theme }) => ({
  marginLeft: theme.spacing(1),
  color: theme.palette.text.secondary,
}))
