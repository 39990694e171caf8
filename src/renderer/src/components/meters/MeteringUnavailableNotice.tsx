import Alert from '@mui/material/Alert'
import { useStore } from 'zustand'
import { meterStore } from '../../state/meterStore'

/** Whether the connected console delivers meters at all. */
const useMeteringSupported = (): boolean => useStore(meterStore, ({ supported }) => supported)

export function MeteringUnavailableNotice({ compact = false }: { compact?: boolean }) {
  if (useMeteringSupported()) return null
  return (
    <Alert severity="info" variant="outlined" sx={compact ? { py: 0 } : null}>
      Metering unavailable for this console/firmware.
    </Alert>
  )
}
