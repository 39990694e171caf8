/*
 * Gives the wording and colour in which each connection status is shown.
 */
import type { ConnectionStatus } from '../../../shared/domain/connection'

/**
 * A status added to the union won't compile until it has an entry here. `idle` and `disconnected`
 * share one grey, so only the label tells them apart.
 */
export const STATUS: Readonly<Record<ConnectionStatus, { label: string; color: string }>> = {
  idle: { label: 'Not connected', color: '#6b7380' },
  connecting: { label: 'Connecting…', color: '#ffb020' },
  syncing: { label: 'Syncing…', color: '#3d9cff' },
  connected: { label: 'Connected', color: '#35c46a' },
  reconnecting: { label: 'Reconnecting…', color: '#ff8a00' },
  disconnected: { label: 'Disconnected', color: '#6b7380' },
  error: { label: 'Error', color: '#ff4d5e' },
}
