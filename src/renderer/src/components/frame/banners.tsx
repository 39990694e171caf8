import Alert, { type AlertProps } from '@mui/material/Alert'
import Button from '@mui/material/Button'
import { useEffect, useState } from 'react'
import { P, paramKey } from '../../../../shared/domain/params'
import { connectionService } from '../../services/connectionService'
import { deskUnreadAdvice, isLive, isUnread, lostDeskText, useConnectionStore } from '../../state/connectionStore'
import { useConsoleStore } from '../../state/consoleStore'
import { useBool, useCan } from '../../state/selectors'
import { noteWhereAllLies } from '../gestures/keepDoubleClicksTogether'

/** On the way to another desk there is none for a moment: the page would jump down and up again under a finger. */
const APPEARS_MS = 1000
/** Whoever presses "Connect again" once more must not find the next scene's GO there. */
const STAYS_MS = 5000

export function OfflineBanner() {
  const offline = useConnectionStore(({ connection }) => connection.status !== 'idle' && !isLive(connection))
  const hasValues = useConsoleStore((console) => console.hasValues)
  const isOutage = offline && hasValues
  const [hasPlace, setHasPlace] = useState(false)
  useEffect(() => {
    if (isOutage === hasPlace) return
    const move = () => {
      noteWhereAllLies()
      setHasPlace(isOutage)
    }
    const timer = setTimeout(move, isOutage ? APPEARS_MS : STAYS_MS)
    return () => clearTimeout(timer)
  }, [isOutage, hasPlace])
  if (!hasPlace) return null
  return isOutage ? <Outage /> : <Back />
}

function Back() {
  const isConnected = useConnectionStore(({ connection }) => isLive(connection))
  return isConnected && <Banner severity="success">Connected again.</Banner>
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
