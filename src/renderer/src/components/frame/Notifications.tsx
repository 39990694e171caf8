import Alert from '@mui/material/Alert'
import Snackbar from '@mui/material/Snackbar'
import { useMemo } from 'react'
import { NOTICE_SHOWN_MS, useUiStore } from '../../state/uiStore'

/** The newest notice. When it has gone, the one before it shows for its own time, unless it is old news by then. */
export function Notifications() {
  const notice = useUiStore(({ notifications }) => notifications.at(-1))
  // In a low window it would cover the buttons of the dialog that has failed. It stays there when the dialog is closed.
  const isAboveDialog = useMemo(
    () => notice?.severity === 'error' && document.querySelector('[role=dialog]') !== null,
    [notice],
  )
  if (!notice) return null
  const dismiss = () => useUiStore.getState().dismiss(notice.id)
  return (
    <Snackbar
      key={notice.id}
      open
      autoHideDuration={NOTICE_SHOWN_MS}
      // On a second screen the window is often not the active one.
      disableWindowBlurListener
      anchorOrigin={{ vertical: isAboveDialog ? 'top' : 'bottom', horizontal: 'center' }}
      onClose={dismiss}
      // A new press elsewhere: letting go of a fader must not take away what came up while it was held.
      slotProps={{ clickAwayListener: { mouseEvent: 'onPointerDown', touchEvent: false } }}
      // On the mixer it must not cover the mutes: a phone has room at its top only, elsewhere it is as low as it goes, and
      // in one line where that fits.
      sx={{
        ...(!isAboveDialog && { top: { xs: 8, sm: 'auto' }, bottom: { xs: 'auto', sm: 4 } }),
        left: { sm: 8 },
        right: { sm: 8 },
        transform: { sm: 'none' },
        pointerEvents: 'none',
      }}
    >
      <Alert variant="filled" severity={notice.severity} onClose={dismiss} sx={{ pointerEvents: 'auto' }}>
        {notice.message}
      </Alert>
    </Snackbar>
  )
}
