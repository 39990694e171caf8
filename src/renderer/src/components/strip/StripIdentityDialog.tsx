/*
 * Puts a strip's name field and its colour swatches into one dialog. Both write to the console
 * themselves, so there is nothing to save or to cancel here: Done, Enter in the name field and the
 * dialog's own closing all lead to onClose. Picking a colour leaves it open, so several can be
 * tried. Whether it shows is up to the parent.
 */
import Button from '@mui/material/Button'
import Dialog from '@mui/material/Dialog'
import DialogActions from '@mui/material/DialogActions'
import DialogContent from '@mui/material/DialogContent'
import DialogTitle from '@mui/material/DialogTitle'
import Typography from '@mui/material/Typography'
import { useId } from 'react'
import { type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { useDeskLeft } from '../../state/useDeskLeft'
import { ColorSwatches } from './ColorSwatches'
import { StripNameField } from './StripNameField'

interface StripIdentityDialogProps {
  strip: StripId
  open: boolean
  onClose: () => void
  /**
   * Without it the heading is made from the strip's default label, such as “Edit CH 3”.
   */
  title?: string | undefined
}

/** A strip's name and colour, for pages without room to edit them in place. */
export function StripIdentityDialog({ strip, open, onClose, title }: StripIdentityDialogProps) {
  // Unique for each mounted dialog, so that aria-labelledby finds its own title.
  const titleId = useId()
  useDeskLeft(onClose)
  return (
    <Dialog open={open} onClose={onClose} aria-labelledby={titleId}>
      <DialogTitle id={titleId}>{title ?? `Edit ${stripDefaultLabel(strip)}`}</DialogTitle>
      <DialogContent>
        {/* Its label stands above the outline, which the content would cut off. */}
        <div style={{ paddingTop: 8 }}>
          <StripNameField strip={strip} fullWidth autoFocus onEnter={onClose} />
        </div>
        <Typography variant="caption" component="div" color="textSecondary" sx={{ mt: 2, mb: 1 }}>
          Colour
        </Typography>
        <ColorSwatches strip={strip} />
      </DialogContent>
      <DialogActions>
        <Button onClick={onClose}>Done</Button>
      </DialogActions>
    </Dialog>
  )
}
