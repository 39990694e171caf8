import { activeTarget, type ConnectionState } from '../../shared/domain/connection'
import { type ConnectionTarget, type EmulatorState, isEmulatorTarget, isSameDesk } from '../../shared/domain/console'

interface Connecting {
  connection: {
    getState(): ConnectionState
    connect(target: ConnectionTarget, prepare?: () => Promise<unknown>): Promise<ConnectionState>
  }
  emulator: { start(): Promise<EmulatorState> }
}

/** The simulated console is started first when that is the target. */
export async function connectToConsole(
  target: ConnectionTarget,
  { connection, emulator }: Connecting,
): Promise<ConnectionState> {
  if (!isEmulatorTarget(target)) return connection.connect(target)
  const desk = connection.getState()
  if (desk.status === 'connected' && !isEmulatorTarget(desk.target)) {
    // A show goes on over the console that is there, until there is another.
    const { status } = await emulator.start()
    const now = connection.getState()
    const isThere = status === 'running' || status === 'external'
    if (!isThere || !isSameDesk(activeTarget(now), desk.target)) return now
  }
  return connection.connect(target, () => emulator.start())
}
