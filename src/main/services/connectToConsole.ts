import type { ConnectionState } from '../../shared/domain/connection'
import { type ConnectionTarget, isEmulatorTarget } from '../../shared/domain/console'

export interface Connecting {
  connection: { connect(target: ConnectionTarget): Promise<ConnectionState> }
  emulator: { start(): Promise<unknown> }
}

/** The simulated console is started first when that is the target. */
export async function connectToConsole(
  target: ConnectionTarget,
  { connection, emulator }: Connecting,
): Promise<ConnectionState> {
  // The connection says best why it fails, also when that is the emulator's fault.
  if (isEmulatorTarget(target)) await emulator.start().catch(() => {})
  return connection.connect(target)
}
