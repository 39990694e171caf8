/*
 * Two text fields for the theme editor, one for colours and one for numbers, that pass on changes
 * while the user types. The colour field keeps no state: its text is the theme's value, valid or
 * not. The number field has to keep its own text, since a half-typed number can't be stored as a
 * number, and it falls back to the theme's value when that changes from outside. Both mark bad
 * input in red but leave it to others to refuse it.
 */
import InputAdornment from '@mui/material/InputAdornment'
import { styled } from '@mui/material/styles'
import TextField from '@mui/material/TextField'
import { useState } from 'react'
import { toHex6 } from '../../../components/pickers/toHex6'
import { keypadFor } from '../../../utils/keypadFor'
import { isCssColor } from './themeFile'

interface ThemeColorFieldProps {
  label: string
  value: string
  onChange: (color: string) => void
}

/** Any colour that a style takes, typed or picked. It shows in the preview at every letter. */
export function ThemeColorField({ label, value, onChange }: ThemeColorFieldProps) {
  // Only colours the field and picks the hint. Invalid text is still passed on, since it is the
  // value itself and typing would otherwise get stuck. The blank hint keeps the line's height, and
  // the picker gets a converted value because a colour input takes only the #rrggbb form.
  const valid = isCssColor(value)
  return (
    <TextField
      label={label}
      value={value}
      error={!valid}
      helperText={valid ? ' ' : 'Not a valid CSS colour'}
      onChange={({ target }) => onChange(target.value)}
      slotProps={{
        htmlInput: { spellCheck: false, autoComplete: 'off', style: { fontFamily: 'var(--cv-mono)' } },
        input: {
          startAdornment: (
            <InputAdornment position="start">
              <Swatch
                type="color"
                aria-label={`${label} picker`}
                value={toHex6(value)}
                onChange={({ target }) => onChange(target.value)}
              />
            </InputAdornment>
          ),
        },
      }}
    />
  )
}

interface ThemeNumberFieldProps {
  label: string
  value: number
  /**
   * Left out, there is no lower limit, and the hint shows just the upper one.
   */
  min?: number
  max: number
  step: number
  unit: string
  onChange: (value: number) => void
}

/** Keeps what is typed; every number in it goes into the theme at once. */
export function ThemeNumberField({ label, value, min, max, step, unit, onChange }: ThemeNumberFieldProps) {
  // The text together with the number it stands for. Typing "12." over 12 keeps the value 12, so
  // the point stays; writing String(12) back would swallow it. If the theme then brings 14, the
  // two values differ and the text becomes "14".
  const [typed, setTyped] = useState({ text: String(value), value })
  // The theme changed elsewhere.
  if (typed.value !== value) setTyped({ text: String(value), value })
  // Read from the text and not from the value, so an emptied field shows as an error even though
  // the theme still holds the last number.
  const number = numberIn(typed.text)
  const valid = number !== undefined && number >= (min ?? Number.NEGATIVE_INFINITY) && number <= max

  // The caller has to hand the new number back as value; if it doesn't, the next render puts the
  // old text back. The range isn't tested here: a number outside it is passed on and marked red.
  function change(text: string) {
    const next = numberIn(text)
    // Text that is no number is stored with the present value, so the comparison during render
    // finds no difference and leaves the text alone.
    setTyped({ text, value: next ?? value })
    if (next !== undefined) onChange(next)
  }

  return (
    <TextField
      label={label}
      value={typed.text}
      error={!valid}
      helperText={min === undefined ? `≤ ${max}` : `${min} … ${max}`}
      onChange={({ target }) => change(target.value)}
      slotProps={{
        htmlInput: {
          inputMode: keypadFor(min ?? Number.NEGATIVE_INFINITY),
          step,
          autoComplete: 'off',
          style: { fontFamily: 'var(--cv-mono)' },
        },
        input: { endAdornment: <InputAdornment position="end">{unit}</InputAdornment> },
      }}
    />
  )
}

/**
 * The blank test is needed because Number('') is 0, which would turn an emptied field into a zero.
 * NaN and the infinities are refused as well.
 */
function numberIn(text: string): number | undefined {
  const number = Number(text)
  return text.trim() !== '' && Number.isFinite(number) ? number : undefined
}

const Swatch = styled('input')({
  width: 28,
  height: 28,
  padding: 0,
  border: 0,
  background: 'none',
  cursor: 'pointer',
})
