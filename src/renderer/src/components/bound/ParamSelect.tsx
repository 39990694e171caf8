import type { ParamKey } from '../../../../shared/domain/params'
import { consoleService } from '../../services/consoleService'
import { useCanWrite, useHasParam, useString } from '../../state/selectors'
import { ChoiceField } from '../controls/ChoiceField'

interface ParamSelectProps {
  param: ParamKey
  label: string
  /** As the console takes them. */
  options: readonly string[]
  optionLabel?: ((option: string) => string) | undefined
  width?: number | string | undefined
  disabled?: boolean | undefined
  /** Shown while the console holds no text for the parameter. */
  fallbackValue?: string | undefined
  /** Asked before a choice is written. */
  confirmChange?: ((choice: string) => Promise<boolean>) | undefined
}

const asItIs = (option: string) => option

/** Chooses one of the texts that a parameter can hold. */
export function ParamSelect(props: ParamSelectProps) {
  const { param, label, options, optionLabel = asItIs, width = 140, disabled = false, confirmChange } = props
  const reported = useString(param, props.fallbackValue)
  const exists = useHasParam(param)
  const canWrite = useCanWrite(param)
  // The console may report "comp" where its list says "COMP".
  const known = options.find((option) => option.toLowerCase() === reported.toLowerCase())
  const shown = known ?? reported

  const choose = async (choice: string) => {
    if (choice === shown || (confirmChange && !(await confirmChange(choice)))) return
    await consoleService.set(param, choice)
  }

  return (
    <ChoiceField
      // A list that is open belongs to this parameter alone.
      key={param}
      label={label}
      value={shown}
      choices={(known === undefined && reported ? [reported, ...options] : options).map((option) => ({
        value: option,
        label: optionLabel(option),
      }))}
      width={width}
      disabled={disabled || !exists || !canWrite}
      onChange={(choice) => void choose(choice)}
    />
  )
}
