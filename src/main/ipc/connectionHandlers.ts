import type { ConnectionState } from '../../shared/domain/connection'
import {
  type ConnectionTarget,
  type DiscoveredConsole,
  type EmulatorState,
  isEmulatorTarget,
} from '../../shared/domain/console'
import { ok } from '../../shared/ipc/results'
import { connectToConsole } from '../services/connectToConsole'
import type { HandlersOf } from './handlers'

export interface ConnectionDeps {
  connection: {
    getState(): ConnectionState
    onState(listener: (state: ConnectionState) => void): void
    connect(target: ConnectionTarget): Promise<ConnectionState>
    disconnect(): Promise<void>
  }
  emulator: {
    getState(): EmulatorState
    onState(listener: (state: EmulatorState) => void): void
    start(): Promise<EmulatorState>
    stop(): Promise<EmulatorState>
  }
  /** Looks for consoles on the network. */
  discover(timeoutMs?: number): Promise<DiscoveredConsole[]>
}

export function connectionHandlers({ connection, emulator, discover }: ConnectionDeps): HandlersOf<'connection'> {
  let search: Promise<DiscoveredConsole[]> | undefined
  return {
    connect: async (target) => ok(await connectToConsole(target, { connection, emulator })),
    disconnect: async () => ok(await connection.disconnect()),
    discover: async (timeoutMs) => {
      // Everybody may look for consoles. With a search for each who asks, the computer runs out of sockets and files.
      search ??= discover(timeoutMs).finally(() => {
        search = undefined
      })
      return ok(await search)
    },
    getState: () => ok(connection.getState()),
    onState: (emit) => connection.onState(emit),
  }
}

export const emulatorHandlers = ({ connection, emulator }: ConnectionDeps): HandlersOf<'emulator'> => ({
  start: async () => ok(await emulator.start()),
  stop: async () => {
    const isOurs = emulator.getState().status === 'running'
    // Otherwise the connection would go on retrying a console that is gone.
    if (isOurs && isEmulatorTarget(connection.getState().target)) await connection.disconnect()
    return ok(await emulator.stop())
  },
  getState: () => ok(emulator.getState()),
  onState: (emit) => emulator.onState(emit),
})
