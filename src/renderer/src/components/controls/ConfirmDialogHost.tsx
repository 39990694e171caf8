/*
 * Shows the question in the confirm store as a dialog and hands the engineer's yes or no to that
 * question's own answer function. The same function tells one question from the next: a timer
 * marks it as read, and until then the confirm button and a press on the backdrop do nothing.
 * Cancel refuses at once, and so does leaving the desk.
 */
import Button from '@mui/material/Button'
import Dialog from '@mui/material/Dialog'
import DialogActions from '@mui/material/DialogActions'
import DialogContent from '@mui/material/DialogContent'
import DialogContentText from '@mui/material/DialogContentText'
import DialogTitle from '@mui/material/DialogTitle'
import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { Fragment, useEffect, useState } from 'react'
import { useDeskLabel } from '../../state/linkedStore'
import { useDeskLeft } from '../../state/useDeskLeft'
import { DeskLabel } from '../frame/DeskLabel'
import { ignoreStrayKeys } from '../gestures/ignoreStrayKeys'
import { useConfirmStore } from './confirm'

/** The second of two quick presses would agree to what nobody has read, or do away with the question unseen. */
const UNREAD_MS = 400

/** Shows what `confirm` asks. Each window has one. */
export function ConfirmDialogHost() {
  const question = useConfirmStore((store) => store.question)
  const asked = question?.answer
  const [read, setRead] = useState<typeof asked>()
  useEffect(() => {
    // The answer is a function itself: passed bare, React would call it as an updater and store
    // its result.
    const timer = setTimeout(() => setRead(() => asked), UNREAD_MS)
    // A question that is replaced early must not count as read, so the next one gets its full 400
    // ms.
    return () => clearTimeout(timer)
  }, [asked])
  const desk = useDeskLabel()
  useDeskLeft(() => question?.answer(false))
  // Stays below the hooks, which have to run in the same order with or without a question.
  if (!question) return null
  const { title, message, effects = [], confirmLabel = 'Confirm', destructive, onDesk, hasChanged, answer } = question
  // Compared with the answer and not kept as a flag: a new question is unread from its first
  // render, with nothing to reset.
  const isUnread = read !== answer
  // Escape closes with another reason than the backdrop, so it refuses even while unread. The
  // confirm button is only aria-disabled, as a disabled one couldn't take the focus.
  return (
    <Dialog
      open
      onClose={(_, reason) => (reason === 'backdropClick' && isUnread) || answer(false)}
      maxWidth="xs"
      fullWidth
      transitionDuration={0}
    >
      <DialogTitle>
        {title} {onDesk && desk && <DeskLabel>{desk}</DeskLabel>}
      </DialogTitle>
      <DialogContent>
        {hasChanged && (
          <Typography role="alert" sx={{ mb: 1, fontWeight: 700 }}>
            The console has changed since you were asked, so it stays as it is. Check and confirm again.
          </Typography>
        )}
        <DialogContentText>{message}</DialogContentText>
        {effects.length > 0 && (
          <Effects>
            {effects.map(({ what, where }) => (
              <Fragment key={what}>
                <dt>{what}</dt>
                <dd>{where}</dd>
              </Fragment>
            ))}
          </Effects>
        )}
      </DialogContent>
      <DialogActions>
        <Button color="inherit" onClick={() => answer(false)}>
          Cancel
        </Button>
        <Button
          variant="contained"
          color={destructive ? 'error' : 'primary'}
          autoFocus
          onKeyDown={ignoreStrayKeys}
          aria-disabled={isUnread}
          onClick={() => isUnread || answer(true)}
        >
          {confirmLabel}
        </Button>
      </DialogActions>
    </Dialog>
  )
}

const Effects = styled('dl')({
  display: 'grid',
  gridTemplateColumns: 'auto 1fr',
  gap: '6px 16px',
  margin: '16px 0 0',
  '& dt': { fontWeight: 700 },
  '& dd': { margin: 0, overflowWrap: 'anywhere' },
})
