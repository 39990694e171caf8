import Alert from '@mui/material/Alert'
import Button from '@mui/material/Button'
import CssBaseline from '@mui/material/CssBaseline'
import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import type { RemoteWelcome } from '../../../shared/ipc/tabletProtocol'
import type { Profile } from '../../../shared/schemas/profile'
import { hostNoun, takeNotice } from '../state/tabletMode'
import { DarkScreen } from './DarkScreen'
import { lastUserId } from './lastPlace'
import { PairingCode } from './PairingCode'
import { PairScreen } from './PairScreen'
import type { ConnectOutcome, RemoteClient } from './RemoteClient'
import { SignInScreen } from './SignInScreen'
import { suggestDeviceName } from './suggestDeviceName'
import { Waiting } from './Waiting'

type Phase =
  | { at: 'connecting' }
  | { at: 'unreachable' }
  | { at: 'pair'; refusal?: string }
  | { at: 'code'; code?: string }
  | { at: 'signIn'; welcome: RemoteWelcome; profile: Profile }

interface RemoteGateProps {
  client: RemoteClient
  /** The tablet may show the application. */
  onReady(welcome: RemoteWelcome): void
}

/** Leads a tablet to the application: connected, paired, and signed in as one of the profile's users. */
export function RemoteGate({ client, onReady }: RemoteGateProps) {
  const [notice, setNotice] = useState(takeNotice)
  const [name, setName] = useState(() => suggestDeviceName())
  const [phase, setPhase] = useState<Phase>({ at: 'connecting' })

  async function connect() {
    setPhase({ at: 'connecting' })
    await follow(await client.connect())
  }
  async function pair() {
    // It has been read, and is no longer true once the tablet is in again.
    setNotice(undefined)
    setPhase({ at: 'code' })
    await follow(await client.pair(name.trim() || 'Tablet', (code) => setPhase({ at: 'code', code })))
  }
  async function follow(outcome: ConnectOutcome) {
    switch (outcome.state) {
      case 'ready':
        return identify(outcome.welcome)
      case 'needsPairing':
        return setPhase({ at: 'pair' })
      case 'denied':
        return setPhase({ at: 'pair', refusal: outcome.reason })
      case 'unreachable':
        return setPhase({ at: 'unreachable' })
    }
  }
  async function identify(welcome: RemoteWelcome) {
    // A profile with pictures takes its time on a slow link, and the pairing code has done its work.
    setPhase({ at: 'connecting' })
    const answer = await client.api.profiles.getActive()
    if (answer.ok && asksWho(answer.value)) setPhase({ at: 'signIn', welcome, profile: answer.value })
    else enter(welcome)
  }
  function enter(welcome: RemoteWelcome) {
    // The application first reads the whole console.
    setPhase({ at: 'connecting' })
    onReady(welcome)
  }

  const hasStarted = useRef(false)
  useEffect(() => {
    if (hasStarted.current) return
    hasStarted.current = true
    void connect()
  })

  const screen = (): ReactNode => {
    switch (phase.at) {
      case 'connecting':
        return <Waiting>Connecting to Corvane on the {hostNoun()}…</Waiting>
      case 'unreachable':
        return <Unreachable onRetry={() => void connect()} />
      case 'pair':
        return <PairScreen name={name} onName={setName} refusal={phase.refusal} onPair={() => void pair()} />
      case 'code':
        return <PairingCode code={phase.code} />
      case 'signIn': {
        const { welcome, profile } = phase
        return (
          <SignInScreen {...{ client, profile }} computerName={welcome.macName} onSignedIn={() => enter(welcome)} />
        )
      }
    }
  }

  return (
    <DarkScreen>
      <CssBaseline />
      <Page>
        <Column>
          <Typography component="h1" variant="h4" sx={{ fontWeight: 800 }}>
            Corvane
          </Typography>
          {notice && <Alert severity="info">{notice}</Alert>}
          {screen()}
        </Column>
      </Page>
    </DarkScreen>
  )
}

/**
 * Also where the computer has chosen somebody without a PIN for a new tablet. That is often the administrator, and a
 * musician who takes those faders for his own mix would change what the audience hears.
 */
function asksWho(profile: Profile): boolean {
  const { activeUserId, users } = profile
  const isSignedIn = users.some(({ id }) => id === activeUserId)
  return !isSignedIn || (users.length > 1 && activeUserId !== lastUserId(profile))
}

function Unreachable({ onRetry }: { onRetry(): void }) {
  return (
    <>
      <Alert severity="warning">
        Can’t reach Corvane on the {hostNoun()}. Check that it is open, that Settings → Tablets is turned on, and that
        this tablet is on the same network.
      </Alert>
      <Button size="medium" variant="contained" onClick={onRetry}>
        Try again
      </Button>
    </>
  )
}

const Page = styled('main')({ height: '100%', display: 'flex', overflow: 'auto' })

const Column = styled('div')(({ theme }) => ({
  // In the middle, and yet all in reach when there are more users than fit on the screen.
  margin: 'auto',
  width: '100%',
  maxWidth: 440,
  padding: theme.spacing(3),
  display: 'flex',
  flexDirection: 'column',
  gap: theme.spacing(2),
  '& .MuiButton-root': { minHeight: 48 },
}))
