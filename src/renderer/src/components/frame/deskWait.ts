import { type ConnectionState, isFirstReading, readPercent } from '../../../../shared/domain/connection'
import type { LinkedStore } from '../../state/linkedStore'

interface DeskWait {
  message: string
  /** Absent when nobody knows how long it takes. */
  percent?: number
}

/**
 * What the window waits for before its controls may be used. A desk that has been read once never locks
 * again, neither for a dropped link nor for a read in the background: a mute stays within reach.
 */
export function deskWait(
  connection: ConnectionState,
  { swapping, swapTo }: Pick<LinkedStore, 'swapping' | 'swapTo'>,
  managesConnection: boolean,
): DeskWait | undefined {
  const { status, identity, target, sync } = connection
  const desk = identity?.name || target?.host || 'the desk'
  if (swapping) return { message: `Switching control to ${swapTo || 'the other desk'}.` }
  if (status === 'connecting') {
    // A desk that never answers must not lock the screen of someone who can't cancel.
    return managesConnection ? { message: `Connecting to ${desk}.` } : undefined
  }
  if (!isFirstReading(connection)) return undefined
  const percent = readPercent(sync)
  return percent === undefined ? { message: `Reading ${desk}.` } : { message: `Reading ${desk}: ${percent}%.`, percent }
}
