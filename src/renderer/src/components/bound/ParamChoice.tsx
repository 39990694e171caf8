/*
 * Shows a text parameter as a row of buttons of which at most one is lit. The lit button follows
 * the value from `useString`, and a press only sends the chosen text to the console service, so no
 * choice is kept here. In exclusive mode the group reports null when the lit button is pressed
 * again, and the handler drops that instead of writing it.
 */
import { type SxProps, styled, type Theme } from '@mui/material/styles'
import ToggleButton from '@mui/material/ToggleButton'
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup'
import type { ParamKey } from '../../../../shared/domain/params'
import { consoleService } from '../../services/consoleService'
import { useCanWrite, useString } from '../../state/selectors'

interface ParamChoiceProps {
  param: ParamKey
  /**
   * `value` is written to the console unchanged.
   */
  options: readonly { value: string; label: string }[]
  'aria-label': string
  disabled?: boolean | undefined
  sx?: SxProps<Theme> | undefined
}

/** The few texts that a parameter can hold, side by side. The lit one can be pressed without harm. */
export function ParamChoice({ param, options, disabled = false, ...look }: ParamChoiceProps) {
  // Compared exactly with the options: "comp" would not light a button for "COMP".
  const value = useString(param)
  const canWrite = useCanWrite(param)
  return (
    <Choices
      {...look}
      exclusive
      value={value}
      disabled={disabled || !canWrite}
      onChange={(_, chosen: string | null) => chosen !== null && void consoleService.set(param, chosen)}
    >
      {options.map((option) => (
        <ToggleButton key={option.value} value={option.value}>
          {option.label}
        </ToggleButton>
      ))}
    </Choices>
  )
}

const Choices = styled(ToggleButtonGroup)({
  '& .MuiToggleButton-root': { minWidth: 56 },
})
