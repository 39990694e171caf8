import Button from '@mui/material/Button'
import Dialog from '@mui/material/Dialog'
import DialogActions from '@mui/material/DialogActions'
import DialogContent from '@mui/material/DialogContent'
import DialogContentText from '@mui/material/DialogContentText'
import DialogTitle from '@mui/material/DialogTitle'
import { useDeskLeft } from '../../state/useDeskLeft'
import { ignoreHeldEnter } from '../gestures/ignoreHeldEnter'
import { useConfirmStore } from './confirm'

/** Shows what `confirm` asks. Each window has one. */
export function ConfirmDialogHost() {
  const question = useConfirmStore((store) => store.question)
  useDeskLeft(() => question?.answer(false))
  if (!question) return null
  const { title, message, confirmLabel = 'Confirm', destructive, answer } = question
  return (
    <Dialog open onClose={() => answer(false)} maxWidth="xs" fullWidth transitionDuration={0}>
      <DialogTitle>{title}</DialogTitle>
      <DialogContent>
        <DialogContentText>{message}</DialogContentText>
      </DialogContent>
      <DialogActions>
        <Button color="inherit" onClick={() => answer(false)}>
          Cancel
        </Button>
        <Button
          variant="contained"
          color={destructive ? 'error' : 'primary'}
          autoFocus
          onKeyDown={ignoreHeldEnter}
          onClick={() => answer(true)}
        >
          {confirmLabel}
        </Button>
      </DialogActions>
    </Dialog>
  )
}
