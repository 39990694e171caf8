/*
 * Lists the reasons why a layout file could not be imported, one alert for each message. It has no
 * open state of its own: it is open as long as it is rendered, so the parent must stop rendering
 * it in onClose.
 */
import Alert from '@mui/material/Alert'
import Button from '@mui/material/Button'
import Dialog from '@mui/material/Dialog'
import DialogActions from '@mui/material/DialogActions'
import DialogContent from '@mui/material/DialogContent'
import DialogContentText from '@mui/material/DialogContentText'
import DialogTitle from '@mui/material/DialogTitle'

interface ImportErrorDialogProps {
  errors: readonly string[]
  /**
   * Called by the OK button as well as by Escape and a click on the backdrop.
   */
  onClose: () => void
}

/**
 * Without transitions, since the parent removes it on closing and no closing animation could play.
 */
export const ImportErrorDialog = ({ errors, onClose }: ImportErrorDialogProps) => (
  <Dialog open onClose={onClose} maxWidth="sm" fullWidth transitionDuration={0}>
    <DialogTitle>Couldn’t import layout</DialogTitle>
    <DialogContent sx={{ display: 'flex', flexDirection: 'column', gap: 1 }}>
      <DialogContentText>The file isn’t a valid Corvane layout:</DialogContentText>
      {errors.map((error, at) => (
        <Alert
          // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes, and two lines may say the same.
          key={at}
          severity="error"
          variant="outlined"
          sx={{ fontFamily: 'var(--cv-mono)', fontSize: 12.5, overflowWrap: 'anywhere' }}
        >
          {error}
        </Alert>
      ))}
    </DialogContent>
    <DialogActions>
      <Button variant="contained" autoFocus onClick={onClose}>
        OK
      </Button>
    </DialogActions>
  </Dialog>
)
