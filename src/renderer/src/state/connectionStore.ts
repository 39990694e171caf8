import { create } from 'zustand'
import { CONNECT_AGAIN, type ConnectionState } from '../../../shared/domain/connection'
import type { DiscoveredConsole, EmulatorState } from '../../../shared/domain/console'
import { keepUnchanged } from './keepUnchanged'
import { hostNoun, isTablet } from './tabletMode'

interface ConnectionStore {
  /** The session with the desk in control. */
  readonly connection: ConnectionState
  /** What the last search found. */
  readonly discovered: readonly DiscoveredConsole[]
  readonly discovering: boolean
  readonly emulator: EmulatorState

  setConnection(next: ConnectionState): void
  setDiscovered(consoles: readonly DiscoveredConsole[]): void
  setDiscovering(on: boolean): void
  setEmulator(emulator: EmulatorState): void
}

export const useConnectionStore = create<ConnectionStore>()((set, get) => ({
  connection: { status: 'idle' },
  discovered: [],
  discovering: false,
  emulator: { status: 'stopped' },

  setConnection: (next) => set({ connection: keepUnchanged(get().connection, next) }),
  setDiscovered: (discovered) => set({ discovered }),
  setDiscovering: (discovering) => set({ discovering }),
  setEmulator: (emulator) => set({ emulator }),
}))

export const isLive = ({ status }: ConnectionState): boolean => status === 'connected' || status === 'syncing'

/** One that has just gone is still connected for some seconds. */
export const isAnswering = ({ status, missedHeartbeats = 0 }: ConnectionState): boolean =>
  status === 'connected' && missedHeartbeats === 0

/** The desk is there, but its first read failed part-way. */
export const isUnread = (state: ConnectionState): boolean => state.readIncomplete === true && isLive(state)

/** Why a desk is gone, and what to do about it, for whoever is looking. */
export function lostDeskText(reason: string, canManage: boolean): string {
  const who = isTablet() ? `somebody at the ${hostNoun()}` : 'someone who manages the connection'
  return canManage ? reason : reason.replace(CONNECT_AGAIN, `Ask ${who} to connect again when it is back on.`)
}

/** What to do about a desk that was not read in full, for whoever is looking. */
export function deskUnreadAdvice(canManage: boolean): string {
  if (isTablet()) return `Reconnect to the desk from the ${hostNoun()} to read it in full.`
  return canManage
    ? 'Disconnect and connect again to read it in full.'
    : 'Ask someone who manages the connection to disconnect and connect again.'
}
