import MenuItem from '@mui/material/MenuItem'
import TextField from '@mui/material/TextField'
import type { ReactNode } from 'react'

export interface ChoiceFieldProps<Value extends string | number> {
  label: string
  value: Value
  options: readonly Value[]
  onChoose: (value: Value) => void
  /** How the open list shows an option. */
  optionLabel?: ((option: Value) => ReactNode) | undefined
  /** How the closed field shows its value, where that is shorter. */
  shownLabel?: ((value: Value) => string) | undefined
  width?: number | string | undefined
  disabled?: boolean | undefined
}

/** The one list to choose from. It shows the value that it is given and keeps none itself. */
export function ChoiceField<Value extends string | number>(props: ChoiceFieldProps<Value>) {
  const { label, value, options, onChoose, width = 140, disabled = false, shownLabel } = props
  const optionLabel = props.optionLabel ?? String
  return (
    <TextField
      select
      size="small"
      label={label}
      value={value}
      disabled={disabled}
      onChange={(event) => onChoose(event.target.value as Value)}
      sx={{ width, '& .MuiInputBase-root': { minHeight: 44 } }}
      slotProps={shownLabel && { select: { renderValue: (shown) => shownLabel(shown as Value) } }}
    >
      {options.map((option) => (
        <MenuItem key={option} value={option} sx={{ minHeight: 44 }}>
          {optionLabel(option)}
        </MenuItem>
      ))}
    </TextField>
  )
}
