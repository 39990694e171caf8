import type { AlertProps } from '@mui/material/Alert'
import Box from '@mui/material/Box'
import Snackbar from '@mui/material/Snackbar'
import type { ReactNode } from 'react'
import { NoticeAlert } from './NoticeAlert'

interface StandingNoticeProps extends Pick<AlertProps, 'severity' | 'children'> {
  /** In a narrow window the notice would lie over one that stayed in the bar. */
  button: ReactNode
  onClose: () => void
  hideAfterMs?: number | undefined
}

/** It stays through clicks, so it lies over the line that says how the console answers. */
export function StandingNotice({ severity, button, hideAfterMs, onClose, children }: StandingNoticeProps) {
  return (
    <Snackbar
      open
      autoHideDuration={hideAfterMs ?? null}
      disableWindowBlurListener
      onClose={(_, reason) => reason === 'timeout' && onClose()}
      anchorOrigin={{ vertical: 'top', horizontal: 'left' }}
      sx={{ top: { xs: TOP, sm: TOP }, left: { xs: 0, sm: 76 }, right: { xs: 0, sm: 'auto' }, maxWidth: MAX_WIDTH }}
    >
      <NoticeAlert severity={severity} onClose={onClose}>
        <Box sx={{ display: 'flex', alignItems: 'center', gap: 1 }}>
          <div>{children}</div>
          {button}
        </Box>
      </NoticeAlert>
    </Snackbar>
  )
}

const TOP = 'env(safe-area-inset-top)'

/** Up to the clock: with more lines it would lie over the mixer's banks until somebody closes it. */
const MAX_WIDTH = { sm: 560, lg: 'calc(100vw - 600px)' }
