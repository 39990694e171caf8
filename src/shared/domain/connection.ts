import type { ConnectionTarget, ConsoleIdentity, ConsoleTopology } from './console'

export const RECONNECT_INTERVAL_MS = 2000

/** Ends the reason of a console that was given up. Who may not connect reads something else there. */
export const CONNECT_AGAIN = 'Connect again when it is back on.'

export type ConnectionStatus =
  'idle' | 'connecting' | 'syncing' | 'connected' | 'reconnecting' | 'disconnected' | 'error'

/** Parameters read so far; 0 of 0 while a read is starting. */
export interface SyncProgress {
  done: number
  total: number
}

/** How much has been read; undefined while nobody knows how much there is. */
export const readPercent = (sync: SyncProgress | undefined): number | undefined =>
  sync?.total ? Math.min(100, Math.round((sync.done / sync.total) * 100)) : undefined

/** The transport's counters since it opened. */
export interface TransportStats {
  txMessages: number
  rxMessages: number
  txBytes: number
  rxBytes: number
  droppedMessages: number
}

export type LinkHealth = 'good' | 'slow' | 'poor'

export interface ConnectionState {
  status: ConnectionStatus
  /** The console asked for; kept while reconnecting and after a disconnection. */
  target?: ConnectionTarget
  /** The console that answered last. It outlives the session. */
  identity?: ConsoleIdentity
  topology?: ConsoleTopology
  /** Smoothed round trip of the heartbeat. */
  latencyMs?: number
  linkHealth?: LinkHealth
  /** Heartbeats in a row without an answer; the link counts as lost at 3. */
  missedHeartbeats?: number
  /** The read under way. */
  sync?: SyncProgress
  /** From asking for a connection until that console has been read in full once. Screens lock only meanwhile. */
  firstRead?: boolean
  /** The first read failed part-way: some pages may show values that were never read from this console. */
  readIncomplete?: boolean
  /** Much has changed at the console of which it doesn't tell, and it has not been read in full since. */
  outdated?: boolean
  /** 0 once connected. */
  reconnectAttempt?: number
  /** Why the link isn't up, in words for the engineer. */
  lastError?: string
  /** While reconnecting: the console is on none of this computer's networks. */
  networkHint?: string
  /** Wall clock, in ms since 1970. */
  connectedAt?: number
  stats?: TransportStats
  /** Another client holds the console's only OSC subscription. */
  subscriptionContended?: boolean
}

/** `partial`: the first read failed part-way, and none has succeeded since. */
export type DeskReading = 'none' | 'running' | 'outdated' | 'partial' | 'complete'

/** Whether the console at the other end has been read: what is kept of it, or rests on its values, has to wait for that. */
export function deskReading({ status, sync, outdated, readIncomplete }: ConnectionState): DeskReading {
  if (status === 'syncing' || (status === 'connected' && sync)) return 'running'
  if (status !== 'connected') return 'none'
  if (outdated) return 'outdated'
  return readIncomplete ? 'partial' : 'complete'
}

/** Much of what is shown may still be of another console, or of another evening: nobody changes anything from that. */
export const isFirstReading = (state: ConnectionState): boolean =>
  state.firstRead === true && deskReading(state) === 'running'

/** A console on a wired network answers in 5 to 15 ms. */
export const LATENCY_SLOW_MS = 30
export const LATENCY_POOR_MS = 100
export const MISSED_HEARTBEAT_MEMORY_MS = 30_000

/** All times in ms; the last miss and `now` by the wall clock. */
export function linkHealth(
  latencyMs: number | undefined,
  missedNow: number,
  lastMissedAt: number | undefined,
  now: number,
): LinkHealth {
  const latency = latencyMs ?? 0
  if (missedNow > 0 || latency > LATENCY_POOR_MS) return 'poor'
  const missedLately = lastMissedAt !== undefined && now - lastMissedAt < MISSED_HEARTBEAT_MEMORY_MS
  return latency > LATENCY_SLOW_MS || missedLately ? 'slow' : 'good'
}

/**
 * The serial number of the console at the other end right now. A state keeps its `identity` after the
 * session, so taking the number from there would file a desk's settings under the one before it.
 */
export const liveSerial = ({ status, identity }: ConnectionState): string | undefined =>
  status === 'syncing' || status === 'connected' ? identity?.serial : undefined

/** The console that is worked on or being connected to. The state keeps its last target for display. */
export const activeTarget = ({ status, target }: ConnectionState): ConnectionTarget | undefined =>
  status === 'idle' || status === 'disconnected' ? undefined : target
