import { type ConnectionState, deskReading } from '../../../shared/domain/connection'
import { fail, type IpcFailure } from '../../../shared/ipc/results'

/** A scene saved too early would miss settings, or keep old ones. */
export function refuseWhileReading(state: ConnectionState): IpcFailure | undefined {
  switch (deskReading(state)) {
    case 'none':
    case 'running':
      return fail('CONFLICT', 'Still reading the console; try again in a few seconds')
    case 'outdated':
      return BEING_READ_AGAIN
    case 'partial':
      return fail(
        'CONFLICT',
        'Part of the console could not be read, so this would miss settings. Disconnect and connect again, then try again.',
      )
    case 'complete':
      return undefined
  }
}

/** It soon has been: a save waits for that. */
export const BEING_READ_AGAIN = fail(
  'CONFLICT',
  'Much has changed at the console, and it is being read again; try again in a few seconds',
)
