import TextField from '@mui/material/TextField'
import type { KeyboardEvent } from 'react'
import { keypadFor } from '../../utils/keypadFor'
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
  /** Commits each number as it is typed, where something beside the field shows the result: it never holds another text. */
  live?: boolean | undefined
}

const DECIMAL = /^[+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?$/i

/** For numbers that people type: until the field is left, it may hold nothing, or half of one. */
export function NumberField(props: NumberFieldProps) {
  const { label, value, onCommit, step = 1, integer = true, optional = false, placeholder, live = false } = props
  const { min = Number.NEGATIVE_INFINITY, max = Number.POSITIVE_INFINITY } = props
  const [text, type] = useDraft(value, shownNumber)

  function commit() {
    type(shownNumber(value))
    const next = meant(text)
    if (next !== value) onCommit(next)
  }

  function change(typed: string) {
    if (live) onCommit(meant(typed))
    else type(typed)
  }

  /** What a text stands for; the value as it is when it stands for nothing. */
  function meant(typed: string): number | undefined {
    const trimmed = typed.trim()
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
      fullWidth
      label={label}
      value={text}
      placeholder={placeholder}
      onChange={({ target }) => change(target.value)}
      onFocus={({ target }) => target.select()}
      onBlur={commit}
      onKeyDown={onKeyDown}
      slotProps={{
        // No number input: it would hand over a text that is no number as an empty one, which clears an optional field.
        htmlInput: {
          inputMode: keypadFor(min, integer),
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
