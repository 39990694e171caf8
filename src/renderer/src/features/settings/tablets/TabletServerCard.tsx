/*
 * Holds the switch and the port that let tablets connect, and shows the connection steps while the
 * server runs. What is on and which port is used come from the status, and only a port being typed
 * is local. Both controls report through the same callback, and the card shows the outcome when a
 * new status arrives.
 */
import Alert from '@mui/material/Alert'
import Button from '@mui/material/Button'
import FormControlLabel from '@mui/material/FormControlLabel'
import Switch from '@mui/material/Switch'
import { styled } from '@mui/material/styles'
import TextField from '@mui/material/TextField'
import Typography from '@mui/material/Typography'
import type { RemoteConfigRequest, RemoteStatus } from '../../../../../shared/ipc/records'
import { Panel } from '../../../components/controls/Panel'
import { useDraft } from '../../../components/pickers/useDraft'
import { hostNoun } from '../../../state/tabletMode'
import { HowToConnect } from './HowToConnect'

interface TabletServerCardProps {
  status: RemoteStatus
  mayEdit: boolean
  /**
   * Takes the whole configuration, so a change of one field must carry the present value of the
   * other.
   */
  onSet: (config: RemoteConfigRequest) => void
}

/** Lets tablets in, and tells where they find this computer. */
export function TabletServerCard({ status, mayEdit, onSet }: TabletServerCardProps) {
  const { enabled, running, error, urls } = status
  // The port is edited as text, so that a half-typed or empty field can stand.
  const [typedPort, setTypedPort] = useDraft(status.port, String)
  const port = Number(typedPort)
  // The field keeps digits only, five at most, so port runs from 0 for empty text to 99999. Text
  // out of range hides the button, and the switch then sends status.port instead. A valid typed
  // port goes along with the switch even if the button was not pressed.
  const isPort = port >= 1024 && port <= 65_535
  return (
    <Panel title="Tablets">
      <Typography color="textSecondary">
        Use Corvane on an iPad or Android tablet: it runs in the tablet’s browser and controls the console through this{' '}
        {hostNoun()}. Each tablet signs in as one of this profile’s users and gets that user’s permissions.
      </Typography>
      <Controls>
        <FormControlLabel
          label="Allow tablets to connect"
          control={
            <Switch
              checked={enabled}
              disabled={!mayEdit}
              onChange={(_, on) => onSet({ enabled: on, port: isPort ? port : status.port })}
            />
          }
        />
        <TextField
          label="Port"
          value={typedPort}
          disabled={!mayEdit}
          error={!isPort}
          helperText={isPort ? ' ' : '1024–65535'}
          onChange={({ target }) => setTypedPort(target.value.replace(/\D/g, '').slice(0, 5))}
          slotProps={{
            htmlInput: { inputMode: 'numeric', autoComplete: 'off', style: { fontFamily: 'var(--cv-mono)' } },
          }}
          sx={{ width: 120 }}
        />
        {isPort && port !== status.port && (
          <Button variant="outlined" disabled={!mayEdit} onClick={() => onSet({ enabled, port })}>
            Use port {port}
          </Button>
        )}
      </Controls>
      {error && <Alert severity="error">{error}</Alert>}
      {running && <HowToConnect addresses={urls} />}
    </Panel>
  )
}

/**
 * Items align at the top because the port field is taller by its helper line. That line holds a
 * space when there is no error, so the layout doesn't jump.
 */
const Controls = styled('div')(({ theme }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'flex-start',
  gap: theme.spacing(1, 3),
  margin: theme.spacing(2, 0, 1),
  '& > .MuiFormControlLabel-root': { minHeight: 44, fontWeight: 600 },
}))
