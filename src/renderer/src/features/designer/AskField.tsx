/*
 * Shows a switch for the question before a scene is recalled, and below it, only while the switch
 * is off, what one press then does. The state belongs to the caller.
 */
import FormHelperText from '@mui/material/FormHelperText'
import { SwitchField } from './SwitchField'

interface AskFieldProps {
  state: boolean
  onChange: (state: boolean) => void
}

/** Whoever switches the question off does without its warnings, too. */
export const AskField = ({ state, onChange }: AskFieldProps) => (
  <div>
    <SwitchField label="Ask for confirmation" state={state} onChange={onChange} />
    {!state && (
      <FormHelperText>One press loads the scene, without a warning of the microphones that it opens.</FormHelperText>
    )}
  </div>
)
