import Alert from '@mui/material/Alert'
import { useStore } from 'zustand'
import { useConsoleStore } from '../../state/consoleStore'
import { meterStore } from '../../state/meterStore'

/** For a console that delivers no meters at all. */
export function MeteringUnavailableNotice({ compact = false }: { compact?: boolean }) {
  const hasConsole = useConsoleStore(({ topology }) => topology !== undefined)
  const isSupported = useStore(meterStore, ({ supported }) => supported)
  if (!hasConsole || isSupported) return null
  return (
    <Alert severity="info" variant="outlined" sx={compact ? { py: 0 } : null}>
      Metering unavailable for this console/firmware.
    </Alert>
  )
}
