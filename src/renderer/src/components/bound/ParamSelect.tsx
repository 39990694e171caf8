import type { ParamKey } from '../../../../shared/domain/params'
import { consoleService } from '../../services/consoleService'
import { useCanWrite, useHasParam, useString } from '../../state/selectors'
import { ChoiceField, type ChoiceFieldProps } from '../controls/ChoiceField'

export interface ParamSelectProps extends Omit<ChoiceFieldProps<string>, 'value' | 'onChoose'> {
  param: ParamKey
  /** Shown while the console holds no text for the parameter. */
  fallbackValue?: string | undefined
  /** Asked before a choice is written. */
  confirmChange?: ((choice: string) => Promise<boolean>) | undefined
}

/** Chooses one of the texts that a parameter can hold, written as `options` spells it. */
export function ParamSelect({ param, fallbackValue, confirmChange, options, disabled, ...look }: ParamSelectProps) {
  const reported = useString(param, fallbackValue)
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
      {...look}
      value={shown}
      options={known === undefined && reported ? [reported, ...options] : options}
      disabled={disabled || !exists || !canWrite}
      onChoose={(choice) => void choose(choice)}
    />
  )
}
