/*
 * Picks one saved console or none: a flagged one goes before the last used.
 */
import { type ConnectionTarget, DEFAULT_WING_OSC_PORT } from '../shared/domain/console'
import type { Profile } from '../shared/schemas/profile'

interface AutoConnection {
  target: ConnectionTarget
  reason: 'flagged' | 'last used'
}

/** The console that the application connects to as it starts. */
export function planAutoConnection({
  connections,
  preferences,
}: Pick<Profile, 'connections' | 'preferences'>): AutoConnection | undefined {
  // Sorts a copy, so the profile's list keeps its order. Connections without a time count as 0,
  // and equal ones stay in the order they were saved in.
  const newestFirst = connections.toSorted((a, b) => (b.lastConnectedAt ?? 0) - (a.lastConnectedAt ?? 0))
  const flagged = newestFirst.find(({ autoConnect }) => autoConnect)
  const chosen = flagged ?? (preferences.autoConnectLast ? newestFirst[0] : undefined)
  // A port of 0 gives way to the default as well.
  return (
    chosen && {
      target: { host: chosen.host, port: chosen.port || DEFAULT_WING_OSC_PORT },
      reason: flagged ? 'flagged' : 'last used',
    }
  )
}
