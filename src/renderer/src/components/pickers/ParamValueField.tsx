import { useState } from 'react'
import type { ParamKey, ParamValue } from '../../../../shared/domain/params'
import { useConsoleStore } from '../../state/consoleStore'
import { DraftTextField } from './DraftTextField'
import { type Taken, takenBy, typedValue } from './typedValue'

interface ParamValueFieldProps {
  label: string
  param: ParamKey
  value: ParamValue
  onChange: (value: ParamValue) => void
  /** It has no place for a text. */
  withoutText?: boolean
  disabled?: boolean
}

/** A longer value would cost the user the whole button when it is stored. */
const VALUE_MAX = 64

/** What a button sets a parameter to. A text that the parameter doesn't take leaves the value as it was. */
export const ParamValueField = (props: ParamValueFieldProps) => <ValueField key={props.param} {...props} />

function ValueField({ label, param, value, onChange, withoutText = false, disabled }: ParamValueFieldProps) {
  const taken = takenBy(
    param,
    useConsoleStore(({ descriptors }) => descriptors[param]),
  )
  const [isRefused, setRefused] = useState(false)

  function take(text: string) {
    const next = typedValue(text, taken)
    const isTaken = next !== undefined && !(withoutText && typeof next === 'string')
    setRefused(!isTaken)
    if (isTaken) onChange(next)
  }

  const wanted = wantedText(taken)
  return (
    <DraftTextField
      label={label}
      value={typeof value === 'boolean' ? (value ? 'on' : 'off') : String(value)}
      onCommit={take}
      // One line in any case: were it to grow, a click on Save that ended the typing would fall beside it.
      hint={isRefused ? `Not taken: ${wanted}` : wanted}
      error={isRefused}
      maxLength={VALUE_MAX}
      disabled={disabled}
    />
  )
}

function wantedText(taken: Taken | undefined): string {
  if (!taken) return 'on / off or a number'
  const { type, range, unit = '', enumValues } = taken
  if (type === 'bool') return 'on / off'
  if (enumValues) return `a choice such as ${enumValues.slice(0, 3).join(', ')}`
  if (type === 'string' || type === 'enum') return `${type} value`
  return range ? `a number from ${range.min} to ${range.max} ${unit}`.trimEnd() : 'a number'
}
