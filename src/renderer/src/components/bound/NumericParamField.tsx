import { styled } from '@mui/material/styles'
import type { ParamKey, ParamRange } from '../../../../shared/domain/params'
import { consoleService } from '../../services/consoleService'
import { useCanWrite, useHasParam, useNumber } from '../../state/selectors'
import { keypadFor } from '../../utils/keypadFor'
import { FieldFrame } from '../controls/FieldFrame'
import { onSteps } from '../controls/paramRange'
import { fmt } from './fmt'
import { parseNumberInput } from './parseNumberInput'
import { useRange } from './useRange'
import { useTyping } from './useTyping'

interface NumericParamFieldProps {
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
  const shown = format(value)

  const { isOvertaken, input } = useTyping(shown, (text, isTyped) => {
    // The text of a field that was only visited is rounded.
    if (!isTyped) return
    const typed = parseNumberInput(text, unit, range)
    if (!Number.isFinite(typed)) return
    const next = onSteps(typed, range)
    // The console rounds to 32 bits.
    if (Math.fround(next) !== Math.fround(value)) void consoleService.set(param, next)
  })

  const isOff = disabled || !exists || !canWrite
  return (
    <FieldFrame
      label={isOvertaken ? `now ${shown}` : hideLabel ? undefined : label}
      width={width}
      disabled={isOff}
      error={isOvertaken}
    >
      <Input
        aria-label={label}
        disabled={isOff}
        inputMode={keypadFor(range.min)}
        spellCheck={false}
        autoComplete="off"
        {...input}
      />
      {unit && <Unit>{unit}</Unit>}
    </FieldFrame>
  )
}

const Input = styled('input')(({ theme: { palette, typography } }) => ({
  flex: 1,
  alignSelf: 'stretch',
  minWidth: 0,
  padding: '0 14px',
  border: 0,
  outline: 'none',
  background: 'none',
  color: palette.text.primary,
  font: `${typography.body1.fontSize} var(--cv-mono)`,
  textAlign: 'right',
  // Beside a unit, which has the same room on its other side.
  '&:not(:nth-last-child(2))': { paddingRight: 6 },
}))

const Unit = styled('span')(({ theme }) => ({ paddingRight: 14, fontSize: 12, color: theme.palette.text.secondary }))
