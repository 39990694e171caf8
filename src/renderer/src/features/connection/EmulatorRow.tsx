/*
 * Offers to start an emulated console, connect to it or stop it, with a sentence on its current
 * state. The emulator's status picks the sentence and the label of the first button, while the
 * connection decides whether that button appears at all. Starting or connecting asks agreeToLeave
 * first; stopping goes straight to connectionService.
 */
import PlayArrow from '@mui/icons-material/PlayArrow'
import Stop from '@mui/icons-material/Stop'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import Typography from '@mui/material/Typography'
import { activeTarget } from '../../../../shared/domain/connection'
import { type EmulatorState, isEmulatorTarget } from '../../../../shared/domain/console'
import { connectionService } from '../../services/connectionService'
import { useConnectionStore } from '../../state/connectionStore'
import { hostNoun } from '../../state/tabletMode'
import { ink } from '../../theme/ink'
import { agreeToLeave } from './agreeToLeave'

/** A console to work with where there is none. */
export function EmulatorRow() {
  const emulator = useConnectionStore((store) => store.emulator)
  const connecting = useConnectionStore(({ connection }) => connection.status === 'connecting')
  const isOnEmulator = useConnectionStore(({ connection }) => isEmulatorTarget(activeTarget(connection)))
  const { status } = emulator
  async function start() {
    // The question is given the label of the button just pressed, e.g. 'Connect to emulator' when
    // one is already up. The same startEmulator call serves both starting and connecting.
    if (await agreeToLeave(START_LABEL[status], true)) await connectionService.startEmulator()
  }
  return (
    <Box sx={{ mt: 2, display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1 }}>
      {!isOnEmulator && (
        <Button
          size="medium"
          variant="outlined"
          startIcon={<PlayArrow />}
          disabled={connecting || status === 'starting'}
          onClick={() => void start()}
        >
          {START_LABEL[status]}
        </Button>
      )}
      {status === 'running' && (
        <Button
          size="medium"
          variant="outlined"
          color="warning"
          startIcon={<Stop />}
          onClick={() => void connectionService.stopEmulator()}
        >
          Stop emulator
        </Button>
      )}
      <Typography
        variant="body2"
        sx={{ flex: '1 1 200px', color: ink(status === 'failed' ? 'warning.main' : 'text.secondary') }}
      >
        {describe(emulator)}
      </Typography>
    </Box>
  )
}

/**
 * Running and external share a label because in both an emulator is already there. Only running
 * also gets a stop button. The Record type makes the compiler demand a label for each status.
 */
const START_LABEL: Readonly<Record<EmulatorState['status'], string>> = {
  stopped: 'Start emulator',
  starting: 'Starting emulator…',
  running: 'Connect to emulator',
  external: 'Connect to emulator',
  failed: 'Start emulator',
}

function describe({ status, error }: EmulatorState): string {
  switch (status) {
    case 'running':
      return 'Emulator running on 127.0.0.1:2223.'
    case 'external':
      return `An emulator started outside Corvane is already running on this ${hostNoun()}.`
    case 'failed':
      return `The emulator could not start: ${error || 'unknown error'}`
    // Stopped and starting end up here: until an emulator is up, the text explains what it is for.
    default:
      return `A simulated WING on this ${hostNoun()}, for trying things out without a console.`
  }
}
