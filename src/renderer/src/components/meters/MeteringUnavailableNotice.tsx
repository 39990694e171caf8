/*
 * Tells the user why meters stay empty: a warning when the meter store reports silence, an
 * information when it reports no support. It renders nothing until the console's topology is
 * known.
 */
import Alert from '@mui/material/Alert'
import { useStore } from 'zustand'
import { isAnswering, useConnectionStore } from '../../state/connectionStore'
import { useConsoleStore } from '../../state/consoleStore'
import { meterStore, silentMetersText } from '../../state/meterStore'
import { useUiStore } from '../../state/uiStore'

/** Where no meters come: silence would look like no signal. */
export function MeteringUnavailableNotice({ compact = false }: { compact?: boolean }) {
  const hasConsole = useConsoleStore(({ topology }) => topology !== undefined)
  const isSupported = useStore(meterStore, ({ supported }) => supported)
  const isSilent = useStore(meterStore, ({ silent }) => silent)
  // While it is away, the banner says why there are none.
  const isAway = useConnectionStore(({ connection }) => !isAnswering(connection))
  const isSaid = useUiStore(({ notifications }) => notifications.some(({ message }) => message === silentMetersText()))
  // Silence is judged first, so support counts only when the meters are not silent. The warning
  // gives way to a notification with the same text, or to a connection that is not answering.
  if (!hasConsole || (isSilent ? isSaid || isAway : isSupported)) return null
  return (
    <Alert severity={isSilent ? 'warning' : 'info'} variant="outlined" sx={compact ? { py: 0 } : null}>
      {isSilent ? silentMetersText() : 'Metering unavailable for this console/firmware.'}
    </Alert>
  )
}
