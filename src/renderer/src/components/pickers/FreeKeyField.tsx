/*
 * Edits a parameter key as a draft that is checked when the field is left. A valid key that
 * differs goes to the caller, and the draft returns to the value in either case.
 */
import TextField from '@mui/material/TextField'
import { useState } from 'react'
import { isParamKeyText } from '../../../../shared/domain/paramKeyText'
import type { ParamKey } from '../../../../shared/domain/params'
import { useDraft } from './useDraft'

interface FreeKeyFieldProps {
  label: string
  value: ParamKey
  onChange: (key: ParamKey) => void
  disabled?: boolean
}

/** Takes a parameter's key as a text, while there is no console to browse. */
export function FreeKeyField({ label, value, onChange, disabled = false }: FreeKeyFieldProps) {
  const [text, type] = useDraft<string>(value, String)
  // Typing doesn't clear a refusal: the message stays until the field is left with a valid key.
  const [isRefused, setRefused] = useState(false)
  // A stored value that is no key is marked before anything is typed.
  const isWrong = isRefused || !isParamKeyText(value)

  function commit() {
    const key = text.trim()
    const isTaken = isParamKeyText(key)
    // The check also narrows the text to a ParamKey for the call below.
    setRefused(!isTaken)
    // What wasn't taken must not stand there as if it had been.
    type(value)
    if (isTaken && key !== value) onChange(key)
  }

  return (
    <TextField
      fullWidth
      label={label}
      value={text}
      error={isWrong}
      disabled={disabled}
      helperText={
        isWrong ? 'Format: entity/path, e.g. ch.1/fader' : 'Connect to a console to browse parameters, or type a key'
      }
      onChange={({ target }) => type(target.value)}
      onBlur={commit}
      slotProps={{
        htmlInput: {
          autoComplete: 'off',
          autoCapitalize: 'off',
          spellCheck: false,
          style: { fontFamily: 'var(--cv-mono)' },
        },
      }}
    />
  )
}
