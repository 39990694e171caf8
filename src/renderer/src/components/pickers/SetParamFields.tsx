/*
 * Two linked fields edit one ParamChange, and each reports a whole new pair through onChange;
 * nothing is held here. A new key takes its value through fittingValue, so a level of -6 carried
 * over to a switch becomes true.
 */
import type { ParamChange } from '../../../../shared/domain/params'
import { ParamKeyPicker } from './ParamKeyPicker'
import { ParamValueField } from './ParamValueField'
import { fittingValue } from './typedValue'

interface SetParamFieldsProps {
  change: ParamChange
  onChange: (change: ParamChange) => void
  disabled?: boolean
}

/** Which parameter a button sets, and to what. */
export const SetParamFields = ({ change: { key, value }, onChange, disabled = false }: SetParamFieldsProps) => (
  <>
    <ParamKeyPicker
      label="Parameter"
      value={key}
      onChange={(next) => onChange({ key: next, value: fittingValue(next, value, true) })}
      disabled={disabled}
    />
    <ParamValueField
      label="Value"
      param={key}
      value={value}
      onChange={(next) => onChange({ key, value: next })}
      disabled={disabled}
    />
  </>
)
