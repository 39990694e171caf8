/*
 * Asks whether to go on with edits that were never saved or to throw them away. It stays open as
 * long as it is rendered, so both callbacks must lead the parent to remove it.
 */
import Button from '@mui/material/Button'
import Dialog from '@mui/material/Dialog'
import DialogActions from '@mui/material/DialogActions'
import DialogContent from '@mui/material/DialogContent'
import DialogContentText from '@mui/material/DialogContentText'
import DialogTitle from '@mui/material/DialogTitle'

interface KeptEditsDialogProps {
  layoutName: string
  /**
   * Runs at once, with no second question.
   */
  onDiscard: () => void
  /**
   * Its button has the focus, so Enter keeps the edits.
   */
  onGoOn: () => void
}

/** No key and no click beside it closes it: that would throw the edits away. */
export const KeptEditsDialog = ({ layoutName, onDiscard, onGoOn }: KeptEditsDialogProps) => (
  <Dialog open maxWidth="xs" fullWidth transitionDuration={0}>
    <DialogTitle>Your changes are still here</DialogTitle>
    <DialogContent>
      <DialogContentText>Your changes to “{layoutName}” weren’t saved. Go on with them?</DialogContentText>
    </DialogContent>
    <DialogActions>
      <Button color="error" onClick={onDiscard}>
        Discard
      </Button>
      <Button variant="contained" autoFocus onClick={onGoOn}>
        Go on
      </Button>
    </DialogActions>
  </Dialog>
)
