import Button from '@mui/material/Button'
import Dialog from '@mui/material/Dialog'
import DialogActions from '@mui/material/DialogActions'
import DialogContent from '@mui/material/DialogContent'
import DialogContentText from '@mui/material/DialogContentText'
import DialogTitle from '@mui/material/DialogTitle'
import { useDeskLabel } from '../../state/linkedStore'
import { useDeskLeft } from '../../state/useDeskLeft'
import { DeskLabel } from '../frame/DeskLabel'
import { ignoreHeldEnter } from '../gestures/ignoreHeldEnter'
import { useConfirmStore } from './confirm'

/** Shows what `confirm` asks. Each window has one. */
export function ConfirmDialogHost() {
  const question = useConfirmStore((store) => store.question)
  const desk = useDeskLabel()
  useDeskLeft(() => question?.answer(false))
  if (!question) return null
  const { title, message, confirmLabel = 'Confirm', destructive, onDesk, answer } = question
  return (
    <Dialog open onClose={() => answer(false)} maxWidth="xs" fullWidth transitionDuration={0}>
      <DialogTitle>
        {title} {onDesk && desk && <DeskLabel>{desk}</DeskLabel>}
      </DialogTitle>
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
