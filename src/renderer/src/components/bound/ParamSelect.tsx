import MenuItem from '@mui/material/MenuItem'
import TextField from '@mui/material/TextField'
import type { ParamKey } from '../../../../shared/domain/params'
import { consoleService } from '../../services/consoleService'
import { useCanWrite, useHasParam, useString } from '../../state/selectors'

export interface ParamSelectProps {
  param: ParamKey
  label: string
  /** As the console takes them. */
  options: readonly string[]
  width?: number | string | undefined
  disabled?: boolean | undefined
  optionLabel?: ((option: string) => string) | undefined
  /** Shown while the console holds no text for the parameter. */
  fallbackValue?: string | undefined
  /** Asked before a choice is written. */
  confirmChange?: ((choice: string) => Promise<boolean>) | undefined
}

const asItIs = (option: string) => option

/** One of several texts that a parameter can hold. */
export function ParamSelect(props: ParamSelectProps) {
  const { param, label, options, width = 140, disabled = false, optionLabel = asItIs, confirmChange } = props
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
    <TextField
      select
      size="small"
      label={label}
      value={shown}
      disabled={disabled || !exists || !canWrite}
      onChange={(event) => void choose(event.target.value)}
      sx={{ width, '& .MuiInputBase-root': { minHeight: 44 } }}
    >
      {(known === undefined && reported ? [reported, ...options] : options).map((option) => (
        <MenuItem key={option} value={option} sx={{ minHeight: 44 }}>
          {optionLabel(option)}
        </MenuItem>
      ))}
    </TextField>
  )
}
