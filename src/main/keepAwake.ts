import type { PowerSaveBlocker } from 'electron'
import type { ConnectionState } from '../shared/domain/connection'

/** A lost console may come back: a computer that nobody touches would fall asleep in the meantime. */
const IN_USE: readonly ConnectionState['status'][] = ['connected', 'reconnecting']

/**
 * A show that runs from tablets leaves the computer untouched for hours: it must not fall asleep, and a Mac must not
 * slow down the timers that the console's link needs.
 */
export function keepAwake(blocker: Pick<PowerSaveBlocker, 'start' | 'stop'>) {
  let id: number | undefined
  return ({ status }: ConnectionState) => {
    if (IN_USE.includes(status)) {
      id ??= blocker.start('prevent-app-suspension')
    } else if (id !== undefined) {
      blocker.stop(id)
      id = undefined
    }
  }
}
