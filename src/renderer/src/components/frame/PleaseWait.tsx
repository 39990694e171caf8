/*
 * Shows a modal dialog with a progress bar for as long as deskWait, fed from the connection store,
 * the linked-desk store and the right to manage the connection, names something to wait for. It
 * holds no state of its own, so it opens and closes purely as those inputs change. The Dialog gets
 * no onClose, so neither Escape nor a click beside it closes it.
 */
import Button from '@mui/material/Button'
import Dialog from '@mui/material/Dialog'
import DialogActions from '@mui/material/DialogActions'
import DialogContent from '@mui/material/DialogContent'
import DialogTitle from '@mui/material/DialogTitle'
import LinearProgress from '@mui/material/LinearProgress'
import Typography from '@mui/material/Typography'
import { connectionService } from '../../services/connectionService'
import { useConnectionStore } from '../../state/connectionStore'
import { useLinkedStore } from '../../state/linkedStore'
import { useManagesConnection } from '../../state/useManagesConnection'
import { deskWait } from './deskWait'

/** Locks the controls while they don't show the desk. `cancel` off: this window never offers to give up. */
export function PleaseWait({ cancel = true }: { cancel?: boolean }) {
  const connection = useConnectionStore((store) => store.connection)
  const linked = useLinkedStore()
  const managesConnection = useManagesConnection()
  // The bar below tests percent against undefined, so a percent of 0 would still draw a measured
  // bar, not a moving one.
  const wait = deskWait(connection, linked, managesConnection)
  // This comes after all the hooks, because React needs the same hooks in the same order at each
  // render, whether or not there is a wait.
  if (!wait) return null
  return (
    <Dialog open maxWidth="xs" fullWidth transitionDuration={0} aria-labelledby="please-wait">
      <DialogTitle id="please-wait">Please wait</DialogTitle>
      <DialogContent>
        <Typography role="status">{wait.message}</Typography>
        <LinearProgress
          // Made anew when the percentage comes, or it would start full and sink to it.
          key={wait.percent === undefined ? 'moving' : 'measured'}
          aria-label="Progress"
          sx={{ my: 2 }}
          {...(wait.percent === undefined ? {} : { variant: 'determinate', value: wait.percent })}
        />
        <Typography variant="body2" color="textSecondary">
          The controls are locked until the desk has been read, so nothing is changed from an out-of-date screen.
        </Typography>
      </DialogContent>
      {cancel && managesConnection && !linked.swapping && (
        <DialogActions>
          <Button onClick={() => void connectionService.disconnect()}>Cancel</Button>
        </DialogActions>
      )}
    </Dialog>
  )
}
