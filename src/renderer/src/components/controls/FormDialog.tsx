import Button from '@mui/material/Button'
import Dialog from '@mui/material/Dialog'
import DialogActions from '@mui/material/DialogActions'
import DialogContent from '@mui/material/DialogContent'
import DialogTitle from '@mui/material/DialogTitle'
import { type FormEvent, type ReactNode, useId } from 'react'
import { useConfirmStore } from './confirm'
import { confirmDiscarding } from './confirmDiscarding'
import { useLeaveQuestion } from './useHeldNavigation'
import { useWorking } from './useWorking'

interface FormDialogProps {
  title: string
  submitLabel: string
  /** While the submission runs; as before unless given. */
  busyLabel?: string
  color?: 'primary' | 'warning' | 'error'
  /** What was entered can be submitted. */
  valid?: boolean
  /** "keep": it can't be left while the submission runs. Otherwise it can, and the submission goes on. */
  whileBusy?: 'close' | 'keep'
  /** It holds what somebody has typed: a click beside it, Escape or the way back asks first. */
  unsaved?: boolean
  width?: 'xs' | 'sm' | 'md'
  /** Beside the buttons, where it stays in view: what is still wrong, or what to know before submitting. */
  status?: ReactNode
  onCancel: () => void
  /** Whoever opened the dialog closes it: after a failure it stays, with everything that was entered. */
  onSubmit: () => Promise<unknown>
  children: ReactNode
}

/** A question with fields. Enter submits it, Escape leaves it. Create it when it opens, so that it starts afresh. */
export function FormDialog({
  title,
  submitLabel,
  busyLabel = submitLabel,
  color = 'primary',
  valid = true,
  whileBusy = 'close',
  unsaved = false,
  width = 'xs',
  status,
  onCancel,
  onSubmit,
  children,
}: FormDialogProps) {
  const id = useId()
  const [busy, work] = useWorking()
  const stays = busy && whileBusy === 'keep'
  // "Cancel" or "Discard" would promise that nothing comes of it.
  const goesOn = busy && !stays
  // Nothing has begun while a question about it is open.
  const isAsked = useConfirmStore(({ question }) => question !== undefined)

  function submit(event: FormEvent) {
    event.preventDefault()
    if (valid && !busy) void work(onSubmit)
  }

  async function leave() {
    if (!stays && (goesOn || !unsaved || (await confirmDiscarding()))) onCancel()
  }

  return (
    <Dialog
      open
      onClose={() => void leave()}
      maxWidth={width}
      fullWidth
      transitionDuration={0}
      aria-labelledby={`${id}title`}
    >
      {unsaved && <LeaveQuestion />}
      <DialogTitle id={`${id}title`}>{title}</DialogTitle>
      <DialogContent>
        <form id={`${id}form`} onSubmit={submit}>
          {children}
        </form>
      </DialogContent>
      <DialogActions>
        {status && <div style={{ flex: 1 }}>{status}</div>}
        <Button color="inherit" disabled={stays} onClick={onCancel}>
          {goesOn && !isAsked ? 'Close' : 'Cancel'}
        </Button>
        <Button type="submit" form={`${id}form`} variant="contained" color={color} disabled={!valid || busy}>
          {busy && !isAsked ? busyLabel : submitLabel}
        </Button>
      </DialogActions>
    </Dialog>
  )
}

/** Only while there is something to lose: of two questions on a page, its own would no longer be asked. */
function LeaveQuestion() {
  useLeaveQuestion(true)
  return null
}
