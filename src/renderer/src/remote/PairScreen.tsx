/*
 * Asks for the tablet's name and starts the pairing. It keeps no state: the name and the refusal
 * come from the owner, each change goes back through onName, and a submit, by the button or by
 * Enter, reaches onPair by way of GateForm.
 */
import Alert from '@mui/material/Alert'
import Button from '@mui/material/Button'
import TextField from '@mui/material/TextField'
import Typography from '@mui/material/Typography'
import { DEVICE_NAME_MAX } from '../../../shared/ipc/tabletProtocol'
import { hostNoun } from '../state/tabletMode'
import { GateForm } from './GateForm'

interface PairScreenProps {
  name: string
  onName(name: string): void
  /** Why the computer has not let this tablet in. */
  refusal: string | undefined
  /**
   * Carries no name: the owner has it already from onName.
   */
  onPair(): void
}

export function PairScreen({ name, onName, refusal, onPair }: PairScreenProps) {
  const host = hostNoun()
  return (
    <GateForm onSubmit={onPair}>
      <Typography>Pair this tablet with Corvane on the {host}. You only need to do this once.</Typography>
      {refusal && <Alert severity="info">{refusal}</Alert>}
      <TextField
        size="medium"
        label="Name for this tablet"
        value={name}
        onChange={({ target }) => onName(target.value)}
        slotProps={{ htmlInput: { maxLength: DEVICE_NAME_MAX, autoComplete: 'off' } }}
      />
      <Button size="medium" type="submit" variant="contained">
        Pair with the {host}
      </Button>
    </GateForm>
  )
}
