import type { ConnectionState } from '../../shared/domain/connection'
import { type ConnectionTarget, isEmulatorTarget } from '../../shared/domain/console'

interface Connecting {
  connection: { connect(target: ConnectionTarget, prepare?: () => Promise<unknown>): Promise<ConnectionState> }
  emulator: { start(): Promise<unknown> }
}

/** The simulated console is started first when that is the target. */
export const connectToConsole = (
  target: ConnectionTarget,
  { connection, emulator }: Connecting,
): Promise<ConnectionState> => connection.connect(target, isEmulatorTarget(target) ? () => emulator.start() : undefined)
