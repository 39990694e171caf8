import Alert from '@mui/material/Alert'
import { useStore } from 'zustand'
import { useConsoleStore } from '../../state/consoleStore'
import { meterStore, silentMetersText } from '../../state/meterStore'
import { useUiStore } from '../../state/uiStore'

/** Where no meters come: silence would look like no signal. */
export function MeteringUnavailableNotice({ compact = false }: { compact?: boolean }) {
  const hasConsole = useConsoleStore(({ topology }) => topology !== undefined)
  const isSupported = useStore(meterStore, ({ supported }) => supported)
  const isSilent = useStore(meterStore, ({ silent }) => silent)
  const isSaid = useUiStore(({ notifications }) => notifications.some(({ message }) => message === silentMetersText()))
  if (!hasConsole || (isSilent ? isSaid : isSupported)) return null
  return (
    <Alert severity={isSilent ? 'warning' : 'info'} variant="outlined" sx={compact ? { py: 0 } : null}>
      {isSilent ? silentMetersText() : 'Metering unavailable for this console/firmware.'}
    </Alert>
  )
}
