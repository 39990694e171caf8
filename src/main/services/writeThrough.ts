import type { ChangeOrigin, ParamChange } from '../../shared/domain/params'
import type { ConsoleDriver, WriteMode } from '../protocol/consoleDriver'
import type { ConsoleStateCache } from './ConsoleStateCache'

/**
 * Sends changes to the console, and yields those that it has a place for. Only they enter the cache: anything else
 * would get into scenes from there, and the console's own value would be gone.
 */
export function writeThrough(
  driver: Pick<ConsoleDriver, 'write'>,
  cache: ConsoleStateCache,
  changes: readonly ParamChange[],
  { mode, origin }: { mode: WriteMode; origin: ChangeOrigin },
): readonly ParamChange[] {
  if (changes.length === 0) return changes
  const skipped = new Set(driver.write(changes, mode).skipped)
  const sent = skipped.size === 0 ? changes : changes.filter(({ key }) => !skipped.has(key))
  cache.apply(sent, origin)
  return sent
}
