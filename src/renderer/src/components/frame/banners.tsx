/*
 * Turns the state of the connection, the console and the session into alerts across the page: the
 * desk is lost or back, was read only in part, or refuses changes. Each banner decides for itself
 * whether it renders. The one about a lost desk is also timed: it takes and gives up its place
 * with a delay, and notes where the controls lie just before the page shifts.
 */
import Alert, { type AlertProps } from '@mui/material/Alert'
import Button from '@mui/material/Button'
import { useEffect, useState } from 'react'
import { P, paramKey } from '../../../../shared/domain/params'
import { connectionService } from '../../services/connectionService'
import { deskUnreadAdvice, isLive, isUnread, lostDeskText, useConnectionStore } from '../../state/connectionStore'
import { useConsoleStore } from '../../state/consoleStore'
import { numberedName } from '../../state/identitySelectors'
import { openedMeanwhile, useOpenedMeanwhile } from '../../state/openedMeanwhile'
import { useBool, useCan } from '../../state/selectors'
import { useSessionStore } from '../../state/sessionStore'
import { isTablet } from '../../state/tabletMode'
import { someNames } from '../../utils/someNames'
import { noteWhereAllLies } from '../gestures/keepDoubleClicksTogether'

/** On the way to another desk there is none for a moment: the page would jump down and up again under a finger. */
const APPEARS_MS = 1000
/** Whoever presses "Connect again" once more must not find the next scene's GO there. */
const STAYS_MS = 5000

/**
 * What is true now (stays) and what takes up room (hasPlace) are kept apart; the second follows
 * the first after a delay, and the text is chosen afresh at each render.
 */
export function OfflineBanner() {
  const { status } = useConnectionStore(({ connection }) => connection)
  const isBack = useConnectionStore(({ connection }) => isLive(connection))
  const hasValues = useConsoleStore((console) => console.hasValues)
  // Without values there is no last known state to speak of, and an idle connection is not an
  // outage.
  const isOutage = status !== 'idle' && !isBack && hasValues
  const opened = useOpenedNames()
  const [hasPlace, setHasPlace] = useState(false)
  const stays = isOutage || opened !== ''
  useEffect(() => {
    // Once both agree no timer is needed. If stays flips back in time, the cleanup cancels the
    // timer and this line ends the matter: an outage of 600 ms never shows, as 1000 ms are needed.
    if (stays === hasPlace) return
    const place = () => {
      // Must run before the state changes, since it measures the controls where they still lie.
      noteWhereAllLies()
      setHasPlace(stays)
    }
    const timer = setTimeout(place, stays ? APPEARS_MS : STAYS_MS)
    return () => clearTimeout(timer)
  }, [stays, hasPlace])
  if (!hasPlace) return null
  if (isOutage) return <Outage />
  // The place may still be held when the connection is neither live nor an outage, such as after
  // it went idle; then nothing is drawn.
  if (!isBack) return null
  // This text lasts only for the rest of STAYS_MS. The warning below has no such limit, because
  // names in opened keep stays true.
  if (!opened) return <Banner severity="success">Connected again.</Banner>
  return (
    <Banner severity="warning" onClose={openedMeanwhile.forget}>
      Connected again. Opened at the console meanwhile: {opened}.
    </Banner>
  )
}

/** On a tablet only of those that whoever is signed in may mute; at the computer he can call somebody who may. */
function useOpenedNames(): string {
  const strips = useOpenedMeanwhile((opened) => opened.strips)
  const canWrite = useSessionStore((session) => session.canWrite)
  const own = strips.filter((strip) => !isTablet() || canWrite(paramKey(strip, P.mute)))
  // The selector yields a string, so unchanged names compare as equal although own is a new array
  // at each render.
  return useConsoleStore(({ values }) => someNames(own.map((strip) => numberedName(values, strip))))
}

function Outage() {
  const { status, target, identity, lastError } = useConnectionStore(({ connection }) => connection)
  // While the status is anything but 'disconnected' the banner offers no button; after that, only
  // someone who may manage the connection gets one, and only if a target is known to connect to.
  const isGivenUp = status === 'disconnected'
  const mayConnect = useCan({ capability: 'connection.manage' })
  return (
    <Banner
      severity="warning"
      action={
        isGivenUp &&
        mayConnect &&
        target && (
          <Button
            color="inherit"
            size="small"
            onClick={() => void connectionService.connect(target.host, target.port, identity?.name)}
          >
            Connect again
          </Button>
        )
      }
    >
      {isGivenUp
        ? lostDeskText(lastError ?? 'Console offline — showing last known state from the local cache.', mayConnect)
        : 'Console offline — showing last known state from the local cache. Changes are disabled until the connection is restored.'}
    </Banner>
  )
}

/**
 * The role replaces the Alert's default of "alert", so a screen reader announces it without
 * interrupting.
 */
export function IncompleteReadBanner() {
  const unread = useConnectionStore(({ connection }) => isUnread(connection))
  const canManage = useCan({ capability: 'connection.manage' })
  if (!unread) return null
  return (
    <Banner severity="warning" role="status">
      Part of the desk could not be read, so some pages may show out-of-date values. {deskUnreadAdvice(canManage)}
    </Banner>
  )
}

export function OscReadOnlyBanner() {
  if (!useBool(paramKey('sys', P.oscReadOnly))) return null
  return (
    <Banner severity="error">
      The console is set to OSC read-only: it ignores every change from Corvane. Turn off OSC read-only in the desk’s
      remote-control settings to control it from here.
    </Banner>
  )
}

/**
 * As sx follows the spread, a caller's own sx would be replaced, while square can be overridden.
 * Without flexShrink 0 a full flex column could squeeze the text.
 */
const Banner = (props: AlertProps) => <Alert square {...props} sx={{ flexShrink: 0, py: 0 }} />
