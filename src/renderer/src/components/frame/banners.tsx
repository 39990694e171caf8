import Alert, { type AlertProps } from '@mui/material/Alert'
import Button from '@mui/material/Button'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { ALL_STRIPS } from '../../../../shared/domain/console'
import { isInputStrip, type StripId } from '../../../../shared/domain/entities'
import { isStripHeard } from '../../../../shared/domain/outlets'
import { P, paramKey } from '../../../../shared/domain/params'
import { connectionService } from '../../services/connectionService'
import { deskUnreadAdvice, isLive, isUnread, lostDeskText, useConnectionStore } from '../../state/connectionStore'
import { useConsoleStore } from '../../state/consoleStore'
import { numberedName } from '../../state/identitySelectors'
import { useBool, useCan } from '../../state/selectors'
import { useSessionStore } from '../../state/sessionStore'
import { someNames } from '../../utils/someNames'
import { noteWhereAllLies } from '../gestures/keepDoubleClicksTogether'

/** On the way to another desk there is none for a moment: the page would jump down and up again under a finger. */
const APPEARS_MS = 1000
/** Whoever presses "Connect again" once more must not find the next scene's GO there. */
const STAYS_MS = 5000

export function OfflineBanner() {
  const { status } = useConnectionStore(({ connection }) => connection)
  const isBack = useConnectionStore(({ connection }) => isLive(connection))
  const hasValues = useConsoleStore((console) => console.hasValues)
  const isOutage = status !== 'idle' && !isBack && hasValues
  const [hasPlace, setHasPlace] = useState(false)
  const openBefore = useRef<ReadonlySet<StripId>>(undefined)
  const [opened, setOpened] = useState<readonly StripId[]>([])
  const place = useEffectEvent((isShown: boolean) => {
    noteWhereAllLies()
    setHasPlace(isShown)
    setOpened([])
    openBefore.current = isShown ? new Set(openInputs()) : undefined
  })
  const stays = opened.length > 0 && !isOutage
  useEffect(() => {
    if (isOutage === hasPlace || stays) return
    const timer = setTimeout(() => place(isOutage), isOutage ? APPEARS_MS : STAYS_MS)
    return () => clearTimeout(timer)
  }, [isOutage, hasPlace, stays])
  useEffect(() => {
    const before = openBefore.current
    if (status !== 'connected' || !before) return
    openBefore.current = undefined
    setOpened(openInputs().filter((strip) => !before.has(strip)))
  }, [status])
  if (!hasPlace) return null
  if (isOutage) return <Outage />
  return isBack && <Back opened={opened} onClose={() => place(false)} />
}

/** A console that has lost its power comes back with an older mix: whom somebody had muted may be open, unseen. */
function Back({ opened, onClose }: { opened: readonly StripId[]; onClose: () => void }) {
  const names = useConsoleStore(({ values }) =>
    someNames(opened.filter((strip) => isStripHeard(values, strip)).map((strip) => numberedName(values, strip))),
  )
  if (!names) return <Banner severity="success">Connected again.</Banner>
  return (
    <Banner severity="warning" onClose={onClose}>
      Connected again. Opened at the console meanwhile: {names}.
    </Banner>
  )
}

const openInputs = (): StripId[] => {
  const { values } = useConsoleStore.getState()
  const { canWrite } = useSessionStore.getState()
  return ALL_STRIPS.filter(
    (strip) => isInputStrip(strip) && canWrite(paramKey(strip, P.mute)) && isStripHeard(values, strip),
  )
}

function Outage() {
  const { status, target, identity, lastError } = useConnectionStore(({ connection }) => connection)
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

const Banner = (props: AlertProps) => <Alert square {...props} sx={{ flexShrink: 0, py: 0 }} />
