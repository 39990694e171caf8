import Alert from '@mui/material/Alert'
import Snackbar from '@mui/material/Snackbar'
import { type MouseEvent, type ReactNode, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react'
import { useShownLost } from '../../state/shownLost'
import { NOTICE_SHOWN_MS, type Notification, useUiStore } from '../../state/uiStore'
import { StandingNotice } from './StandingNotice'

/**
 * The newest notice. When it has gone, the one before it shows for its own time, unless it is old news by then. What tells of
 * a lost change has a place of its own.
 */
export function Notifications({ besideLost }: { besideLost?: ReactNode }) {
  const notice = useUiStore(({ notifications }) => notifications.findLast(({ lost }) => !lost))
  const lost = useShownLost()
  // In a low window it would cover the buttons of the dialog that has failed. It stays there when the dialog is closed.
  const isAboveDialog = useMemo(
    () => notice?.severity === 'error' && document.querySelector('[role=dialog]') !== null,
    [notice],
  )
  return (
    <>
      {lost.length > 0 && <LostNotice key={lost.at(-1)?.id} notices={lost} button={besideLost} />}
      {notice && <Notice key={notice.id} notice={notice} isAboveDialog={isAboveDialog} />}
    </>
  )
}

/** Microphones may be open: whoever has lost two mutes one after the other reads of both. */
function LostNotice({ notices, button }: { notices: readonly Notification[]; button: ReactNode }) {
  const { severity } = notices.at(-1) as Notification
  // More of them would cover the mixer: the others follow.
  const told = notices.filter((notice) => notice.severity === severity).slice(-3)
  const close = () => {
    for (const { id } of told) useUiStore.getState().dismiss(id)
  }
  return (
    <StandingNotice
      severity={severity}
      button={button}
      hideAfterMs={severity === 'success' ? NOTICE_SHOWN_MS : undefined}
      onClose={close}
    >
      {told.map(({ id, message }) => (
        <div key={id}>{message}</div>
      ))}
    </StandingNotice>
  )
}

interface NoticeProps {
  notice: Notification
  isAboveDialog: boolean
}

function Notice({ notice, isAboveDialog }: NoticeProps) {
  const dismiss = () => useUiStore.getState().dismiss(notice.id)
  const reading = useReading(dismiss)
  return (
    <Snackbar
      open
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
      <Alert
        variant="filled"
        severity={notice.severity}
        onClose={dismiss}
        onMouseEnter={reading.reach}
        onMouseMove={reading.move}
        onMouseLeave={reading.end}
        onFocus={reading.begin}
        onBlur={reading.end}
        sx={{ pointerEvents: 'auto' }}
      >
        {notice.message}
      </Alert>
    </Snackbar>
  )
}

/**
 * Ends a notice in its time, or once the pointer that has moved onto it leaves. Where it merely came up under a resting
 * pointer nobody reads it, and it would lie over the next button for ever.
 */
function useReading(onEnd: () => void) {
  const [leftMs, setLeftMs] = useState<number | undefined>(NOTICE_SHOWN_MS)
  const reached = useRef({ x: 0, y: 0 })
  const end = useEffectEvent(onEnd)
  useEffect(() => {
    if (leftMs === undefined) return undefined
    const timer = setTimeout(end, leftMs)
    return () => clearTimeout(timer)
  }, [leftMs])
  const begin = () => setLeftMs(undefined)
  return {
    begin,
    reach: ({ clientX: x, clientY: y }: MouseEvent) => {
      reached.current = { x, y }
    },
    move: ({ clientX, clientY }: MouseEvent) => {
      const { x, y } = reached.current
      if (Math.hypot(clientX - x, clientY - y) > TREMBLE_PX) begin()
    },
    end: () => setLeftMs((before) => before ?? NOTICE_SHOWN_MS / 2),
  }
}

/** So far a pointer moves by itself while a hand rests on the mouse. */
const TREMBLE_PX = 8
