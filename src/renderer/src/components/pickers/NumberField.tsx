import TextField from '@mui/material/TextField'
import type { KeyboardEvent } from 'react'
import { useDraft } from './useDraft'

interface NumberFieldProps {
  label: string
  value: number | undefined
  /** Gets the number once the field is left or Enter is pressed; nothing when an optional field was emptied. */
  onCommit: (value: number | undefined) => void
  min?: number | undefined
  max?: number | undefined
  step?: number | undefined
  integer?: boolean | undefined
  optional?: boolean | undefined
  placeholder?: string | undefined
}

const DECIMAL = /^[+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?$/i

export function NumberField(props: NumberFieldProps) {
  const { label, value, onCommit, step = 1, integer = true, optional = false, placeholder } = props
  const { min = Number.NEGATIVE_INFINITY, max = Number.POSITIVE_INFINITY } = props
  const [text, type] = useDraft(value, shownNumber)

  function commit() {
    type(shownNumber(value))
    const next = entered()
    if (next !== value) onCommit(next)
  }

  /** What the text stands for; the value as it is when it stands for nothing. */
  function entered(): number | undefined {
    const trimmed = text.trim()
    if (trimmed === '') return optional ? undefined : value
    const number = DECIMAL.test(trimmed) ? Number(trimmed) : Number.NaN
    if (!Number.isFinite(number)) return value
    return Math.min(max, Math.max(min, integer ? Math.round(number) : number))
  }

  function onKeyDown({ key }: KeyboardEvent) {
    if (key === 'Escape') type(shownNumber(value))
    if (key === 'Enter') commit()
  }

  return (
    <TextField
      size="small"
      fullWidth
      label={label}
      value={text}
      placeholder={placeholder}
      onChange={({ target }) => type(target.value)}
      onBlur={commit}
      onKeyDown={onKeyDown}
      slotProps={{
        // No number input: it would hand over a text that is no number as an empty one, which clears an optional field.
        htmlInput: {
          inputMode: integer ? 'numeric' : 'decimal',
          step,
          ...(Number.isFinite(min) && { min }),
          ...(Number.isFinite(max) && { max }),
          autoComplete: 'off',
          style: { fontFamily: 'var(--cv-mono)' },
        },
        ...(placeholder && { inputLabel: { shrink: true } }),
      }}
    />
  )
}

const shownNumber = (value: number | undefined): string => (value === undefined ? '' : String(value))
