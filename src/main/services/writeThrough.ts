import type { ChangeOrigin, ParamChange, ParamKey } from '../../shared/domain/params'
import type { ConsoleDriver, WriteMode } from '../protocol/consoleDriver'
import type { ConsoleStateCache } from './ConsoleStateCache'

/**
 * Sends changes to the console. Only what it has a place for enters the cache: anything else would get into scenes
 * from there, and the console's own value would be gone.
 */
export function writeThrough(
  driver: Pick<ConsoleDriver, 'write'>,
  cache: ConsoleStateCache,
  changes: readonly ParamChange[],
  { mode, origin }: { mode: WriteMode; origin: ChangeOrigin },
): { sent: readonly ParamChange[]; skipped: readonly ParamKey[] } {
  if (changes.length === 0) return { sent: changes, skipped: [] }
  const { skipped } = driver.write(changes, mode)
  const sent = skipped.length === 0 ? changes : without(changes, new Set(skipped))
  cache.apply(sent, origin)
  return { sent, skipped }
}

const without = (changes: readonly ParamChange[], keys: ReadonlySet<ParamKey>) =>
  changes.filter(({ key }) => !keys.has(key))
