import TextField from '@mui/material/TextField'
import { useState } from 'react'
import { isParamKeyText } from '../../../../shared/domain/paramKeyText'
import type { ParamKey } from '../../../../shared/domain/params'

interface FreeKeyFieldProps {
  label: string
  value: ParamKey
  onChange: (key: ParamKey) => void
}

/** Takes a parameter's key as a text, while there is no console to browse. */
export function FreeKeyField({ label, value, onChange }: FreeKeyFieldProps) {
  const [text, setText] = useState<string>(value)
  const isValid = isParamKeyText(value)

  function commit() {
    const key = text.trim()
    if (isParamKeyText(key) && key !== value) onChange(key)
  }

  return (
    <TextField
      fullWidth
      label={label}
      value={text}
      error={!isValid}
      helperText={
        isValid ? 'Connect to a console to browse parameters, or type a key' : 'Format: entity/path, e.g. ch.1/fader'
      }
      onChange={({ target }) => setText(target.value)}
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
