/*
 * Draws a drop-down list from an array of choices and hands the picked value back in the type of
 * those choices. It keeps no state: the value comes from the caller, who has to pass the new one
 * in after a change.
 */
import MenuItem from '@mui/material/MenuItem'
import { styled } from '@mui/material/styles'
import TextField from '@mui/material/TextField'
import type { CSSProperties } from 'react'

export interface Choice<Value extends string> {
  value: Value
  label: string
  /** Small and grey after the label. */
  note?: string | undefined
  /**
   * Styles the choice's row in the open list.
   */
  style?: CSSProperties | undefined
}

export interface ChoiceFieldProps<Value extends string> {
  label: string
  /** One that is no choice shows as nothing chosen. */
  value: Value
  /**
   * Values have to be unique, as they are the keys of the rows.
   */
  choices: readonly Choice<Value>[]
  onChange: (value: Value) => void
  helperText?: string | undefined
}

/**
 * The value is looked up among the choices first, because the select warns about one that matches
 * none of its rows.
 */
export function ChoiceField<Value extends string>(props: ChoiceFieldProps<Value>) {
  const { label, value, choices, onChange, helperText } = props
  return (
    <TextField
      select
      size="small"
      fullWidth
      label={label}
      value={choices.some((choice) => choice.value === value) ? value : ''}
      onChange={({ target }) => onChange(target.value as Value)}
      helperText={helperText}
      // The first choice may stand for nothing, and has a text all the same.
      slotProps={{
        select: { displayEmpty: choices.some((choice) => choice.value === '') },
        inputLabel: { shrink: true },
      }}
    >
      {choices.map(({ value: choice, label: text, note, style }) => (
        <MenuItem key={choice} value={choice} style={style}>
          {text}
          {note && <Note>{note}</Note>}
        </MenuItem>
      ))}
    </TextField>
  )
}

const Note = styled('small')(({ theme }) => ({
  marginLeft: theme.spacing(1),
  color: theme.palette.text.secondary,
}))
