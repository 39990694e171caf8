import Snackbar from '@mui/material/Snackbar'
import { styled } from '@mui/material/styles'
import { type MouseEvent, type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react'
import { useShownLost } from '../../state/shownLost'
import { NOTICE_SHOWN_MS, type Notification, useUiStore } from '../../state/uiStore'
import { NoticeAlert } from './NoticeAlert'
import { StandingNotice } from './StandingNotice'

/**
 * The newest notice. When it has gone, the one before it shows for its own time, unless it is old news by then. What tells of
 * a lost change has a place of its own.
 */
export function Notifications({ besideLost }: { besideLost?: ReactNode }) {
  const notice = useUiStore(({ notifications }) => notifications.findLast(({ lost }) => !lost))
  const lost = useShownLost()
  return (
    <OverTopBar>
      {lost.length > 0 && <LostNotice key={lost.at(-1)?.id} notices={lost} button={besideLost} />}
      {notice && <Notice key={notice.id} notice={notice} />}
    </OverTopBar>
  )
}

/** Anywhere else they would lie over a fader or a MUTE, and a microphone that whistles would stay open. */
const OverTopBar = styled('div')(({ theme }) => ({
  position: 'fixed',
  zIndex: theme.zIndex.snackbar,
  top: 'env(safe-area-inset-top)',
  left: 0,
  right: 0,
  display: 'flex',
  flexWrap: 'wrap',
  pointerEvents: 'none',
  [theme.breakpoints.up('sm')]: { left: 76 },
  // FINISH SCENE waits there, in a notice that stays.
  'body:has(header [role=alert]) &': { marginTop: 48 },
  '&& > *': { position: 'static' },
  '& [role=alert]': { pointerEvents: 'auto' },
}))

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

function Notice({ notice }: { notice: Notification }) {
  const { severity } = notice
  const isWrong = severity === 'warning' || severity === 'error'
  const dismiss = () => useUiStore.getState().dismiss(notice.id)
  const reading = useReading(dismiss)
  return (
    <Snackbar
      open
      // On a second screen the window is often not the active one.
      disableWindowBlurListener
      // Whoever works with both hands presses the next button within a second, and wouldn't read that a strip stays muted.
      onClose={isWrong ? undefined : dismiss}
      // A new press elsewhere: letting go of a fader must not take away what came up while it was held.
      slotProps={{ clickAwayListener: { mouseEvent: 'onPointerDown', touchEvent: false } }}
    >
      <NoticeAlert
        severity={severity}
        onClose={dismiss}
        onMouseEnter={reading.reach}
        onMouseMove={reading.move}
        onMouseLeave={reading.end}
        onFocus={reading.begin}
        onBlur={reading.end}
      >
        {notice.message}
      </NoticeAlert>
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
