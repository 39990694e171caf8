/*
 * Lets the user type the address and port of a console and connect to it, with the emulator, the
 * discovered consoles and the saved ones below the form. What is typed stays in local state, while
 * the connection is read from the store and changed through connectionService. Connecting and
 * disconnecting both ask agreeToLeave first and do nothing when it declines.
 */
import Search from '@mui/icons-material/Search'
import Button from '@mui/material/Button'
import { styled } from '@mui/material/styles'
import TextField from '@mui/material/TextField'
import { type FormEvent, useState } from 'react'
import { DEFAULT_WING_OSC_PORT } from '../../../../shared/domain/console'
import { connectionService } from '../../services/connectionService'
import { useConnectionStore } from '../../state/connectionStore'
import { isValidHost, typedHost } from '../../utils/isValidHost'
import { agreeToLeave } from './agreeToLeave'
import { Card } from './Card'
import { DiscoveredConsoles, SavedConsoles } from './consoleLists'
import { EmulatorRow } from './EmulatorRow'
import { useSavedConnections } from './useSavedConnections'

export function ConnectCard() {
  return (
    <Card title="Connect by IP">
      <ConnectForm />
      <EmulatorRow />
      <DiscoveredConsoles />
      <SavedConsoles />
    </Card>
  )
}

function ConnectForm() {
  const status = useConnectionStore(({ connection }) => connection.status)
  const discovering = useConnectionStore((store) => store.discovering)
  const { address, port, setTyped } = useTypedTarget()

  // An empty port becomes 0 and fails the lower bound; 65535 passes and 65536 doesn't. The field
  // strips everything but digits, so no sign or decimal point can be typed into it.
  const hasValidPort = Number(port) > 0 && Number(port) < 65_536
  const isValid = isValidHost(address) && hasValidPort
  const connecting = status === 'connecting'

  async function connect(event: FormEvent) {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault()
    if (await agreeToLeave('Connect')) await connectionService.connect(address, Number(port))
  }

  async function disconnect() {
    if (await agreeToLeave('Disconnect')) await connectionService.disconnect()
  }

  return (
    <form onSubmit={(event) => void connect(event)}>
      <Row>
        <TextField
          size="medium"
          label="IP address"
          fullWidth
          value={address}
          error={address !== '' && !isValid}
          onChange={({ target }) => setTyped({ address: typedHost(target.value), port })}
          slotProps={{ htmlInput: { 'aria-label': 'Console IP address', inputMode: 'decimal', ...AS_TYPED } }}
        />
        <TextField
          size="medium"
          label="Port"
          value={port}
          onChange={({ target }) => setTyped({ address, port: target.value.replace(/\D/g, '') })}
          slotProps={{ htmlInput: { inputMode: 'numeric', ...AS_TYPED } }}
          sx={{ width: 110, flexShrink: 0 }}
        />
      </Row>
      <Row>
        <Button type="submit" variant="contained" loading={connecting} disabled={!isValid || connecting}>
          Connect
        </Button>
        <Button disabled={status === 'idle' || status === 'disconnected'} onClick={() => void disconnect()}>
          Disconnect
        </Button>
        <Button startIcon={<Search />} disabled={discovering} onClick={() => void connectionService.discover()}>
          {discovering ? 'Searching…' : 'Find consoles'}
        </Button>
      </Row>
    </form>
  )
}

/** The console in use, or else the one used first, until somebody types. */
function useTypedTarget() {
  const target = useConnectionStore(({ connection }) => connection.target)
  const [saved] = useSavedConnections()
  const [typed, setTyped] = useState<{ address: string; port: string }>()
  // The target in use wins over the first saved connection. With neither, the host is empty and
  // the port is the default.
  const { host = '', port = DEFAULT_WING_OSC_PORT } = target ?? saved ?? {}
  // The first edit of either field stores both, so from then on a change of connection no longer
  // alters what the form shows. Editing only the port, for example, also pins the address shown at
  // that moment.
  return { ...(typed ?? { address: host, port: String(port) }), setTyped }
}

const AS_TYPED = { autoComplete: 'off', autoCapitalize: 'off', spellCheck: false }

const Row = styled('div')(({ theme }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  gap: theme.spacing(1),
  '& + &': { marginTop: theme.spacing(1.5) },
  // The two fields stay side by side.
  '&:first-of-type': { flexWrap: 'nowrap' },
}))
