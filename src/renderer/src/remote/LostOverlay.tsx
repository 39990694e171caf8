import Dialog from '@mui/material/Dialog'
import DialogContent from '@mui/material/DialogContent'
import DialogTitle from '@mui/material/DialogTitle'
import { styled } from '@mui/material/styles'
import { hostNoun } from '../state/tabletMode'
import { DarkScreen } from './DarkScreen'
import { Waiting } from './Waiting'

/** Covers everything: what the page below shows is no longer true, and nothing that is touched there arrives. */
export function LostOverlay({ reason }: { reason?: string | undefined }) {
  const host = hostNoun()
  return (
    <DarkScreen>
      <Cover open maxWidth="xs" fullWidth transitionDuration={0} slotProps={{ paper: { role: 'alert' } }}>
        <DialogTitle>{reason ?? `Lost contact with the ${host}`}</DialogTitle>
        <DialogContent>
          <Waiting>
            {reason === undefined
              ? `Reconnecting… Check that Corvane is still open on the ${host} and that this tablet is on its network.`
              : `Waiting for the ${host}…`}
          </Waiting>
        </DialogContent>
      </Cover>
    </DarkScreen>
  )
}

const Cover = styled(Dialog)(({ theme }) => ({
  // Above hints too, which are above all else.
  zIndex: theme.zIndex.tooltip + 1,
  '& .MuiBackdrop-root': { backgroundColor: 'rgb(0 0 0 / 0.75)' },
}))
