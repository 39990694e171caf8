import InputAdornment from '@mui/material/InputAdornment'
import TextField from '@mui/material/TextField'
import { type KeyboardEvent, useState } from 'react'
import { flushSync } from 'react-dom'
import type { ParamKey, ParamRange } from '../../../../shared/domain/params'
import { consoleService } from '../../services/consoleService'
import { useCanWrite, useHasParam, useNumber } from '../../state/selectors'
import { onSteps } from '../controls/paramRange'
import { fmt } from './fmt'
import { parseNumberInput } from './parseNumberInput'
import { useRange } from './useRange'

export interface NumericParamFieldProps {
  param: ParamKey
  label: string
  /** Until the console tells the range. */
  fallback: ParamRange
  unit?: string | undefined
  format?: ((value: number) => string) | undefined
  width?: number | string | undefined
  hideLabel?: boolean | undefined
  disabled?: boolean | undefined
  /** Comes before the console's range: for limits that depend on another setting. */
  range?: ParamRange | undefined
}

/** Takes a value typed exactly. Another parameter makes it another field: what was typed is never written there. */
export const NumericParamField = (props: NumericParamFieldProps) => <BoundField key={props.param} {...props} />

function BoundField(props: NumericParamFieldProps) {
  const { param, label, unit, format = fmt.num, width = 104, hideLabel = false, disabled = false } = props
  const told = useRange(param, props.fallback)
  const range = props.range ?? told
  const value = useNumber(param, range.min)
  const exists = useHasParam(param)
  const canWrite = useCanWrite(param)
  const [draft, setDraft] = useState<{ text: string; edited: boolean }>()

  const commit = () => {
    setDraft(undefined)
    // The text of a field that was only visited is rounded, and the console may have moved on meanwhile.
    if (!draft?.edited) return
    const typed = parseNumberInput(draft.text)
    if (!Number.isFinite(typed)) return
    const next = onSteps(typed, range)
    // The console rounds to 32 bits.
    if (Math.fround(next) !== Math.fround(value)) void consoleService.set(param, next)
  }

  const onKeyDown = ({ key, currentTarget: field }: KeyboardEvent<HTMLInputElement>) => {
    if (key === 'Escape') flushSync(() => setDraft(undefined))
    if (key === 'Escape' || key === 'Enter') field.blur()
  }

  return (
    <TextField
      size="small"
      label={hideLabel ? undefined : label}
      value={draft?.text ?? format(value)}
      disabled={disabled || !exists || !canWrite}
      onFocus={({ target }) => {
        setDraft({ text: format(value), edited: false })
        target.select()
      }}
      onChange={({ target }) => setDraft({ text: target.value, edited: true })}
      onBlur={commit}
      sx={{ width, '& .MuiInputBase-root': { minHeight: 44 } }}
      slotProps={{
        htmlInput: {
          'aria-label': label,
          inputMode: 'decimal',
          spellCheck: false,
          autoComplete: 'off',
          style: { textAlign: 'right', fontFamily: 'var(--cv-mono)' },
          onKeyDown,
        },
        input: unit
          ? {
              endAdornment: (
                <InputAdornment position="end" disableTypography sx={{ color: 'text.secondary', fontSize: 12 }}>
                  {unit}
                </InputAdornment>
              ),
            }
          : {},
      }}
    />
  )
}
