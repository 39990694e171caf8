/*
 * Asks what to do with unsaved changes before the user goes on, and reports one of three answers.
 * It saves and discards nothing itself; the caller acts on the answer.
 */
import Button from '@mui/material/Button'
import Dialog from '@mui/material/Dialog'
import DialogActions from '@mui/material/DialogActions'
import DialogContent from '@mui/material/DialogContent'
import DialogContentText from '@mui/material/DialogContentText'
import DialogTitle from '@mui/material/DialogTitle'
import { ignoreStrayKeys } from '../../components/gestures/ignoreStrayKeys'

export type UnsavedChoice = 'save' | 'discard' | 'cancel'

interface UnsavedChangesDialogProps {
  layoutName: string
  onChoose: (choice: UnsavedChoice) => void
}

/**
 * Open for as long as it is rendered, so the caller must remove it after an answer. Escape or a
 * click outside counts as cancel, which means that changes are discarded only through the Discard
 * button. Save has the focus from the start, and its key presses go through ignoreStrayKeys.
 */
export const UnsavedChangesDialog = ({ layoutName, onChoose }: UnsavedChangesDialogProps) => (
  <Dialog open onClose={() => onChoose('cancel')} maxWidth="xs" fullWidth transitionDuration={0}>
    <DialogTitle>Unsaved changes</DialogTitle>
    <DialogContent>
      <DialogContentText>
        “{layoutName}” has changes that haven’t been saved. Save them before continuing?
      </DialogContentText>
    </DialogContent>
    <DialogActions>
      <Button color="inherit" onClick={() => onChoose('cancel')}>
        Cancel
      </Button>
      <Button color="error" onClick={() => onChoose('discard')}>
        Discard
      </Button>
      <Button variant="contained" autoFocus onKeyDown={ignoreStrayKeys} onClick={() => onChoose('save')}>
        Save
      </Button>
    </DialogActions>
  </Dialog>
)
