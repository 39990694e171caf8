/*
 * Shows a labelled on/off switch whose state the parent keeps; the row is a label element, so a
 * click on the text toggles the switch too.
 */
import Switch from '@mui/material/Switch'
import { styled } from '@mui/material/styles'

interface SwitchFieldProps {
  label: string
  state: boolean
  onChange: (on: boolean) => void
}

export const SwitchField = ({ label, state, onChange }: SwitchFieldProps) => (
  <Line>
    {label}
    <Switch size="small" checked={state} onChange={(_, on) => onChange(on)} />
  </Line>
)

const Line = styled('label')({
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'space-between',
  minHeight: 36,
  fontSize: 14,
  cursor: 'pointer',
})
