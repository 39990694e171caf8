import {
  type ChangeOrigin,
  FADER_MAX_DB,
  FADER_MIN_DB,
  isLevelPath,
  type ParamChange,
  type ParamKey,
  splitParamKey,
} from '../../shared/domain/params'
import { clamp } from '../../shared/utils/faderLaw'
import type { ConsoleDriver, WriteMode } from '../protocol/consoleDriver'
import type { ConsoleStateCache } from './ConsoleStateCache'

/**
 * Sends changes to the console. Only what it has a place for enters the cache: anything else would get into scenes
 * from there, and the console's own value would be gone. Whoever asked for something else shows that by now, and is
 * told what holds.
 */
export function writeThrough(
  driver: Pick<ConsoleDriver, 'write'>,
  cache: ConsoleStateCache,
  asked: readonly ParamChange[],
  { mode, origin }: { mode: WriteMode; origin: ChangeOrigin },
): { sent: readonly ParamChange[]; skipped: readonly ParamKey[] } {
  if (asked.length === 0) return { sent: asked, skipped: [] }
  const changes = asked.map(withinFader)
  const { skipped } = driver.write(changes, mode)
  const sent = skipped.length === 0 ? changes : without(changes, new Set(skipped))
  cache.apply(sent, origin)
  const limited = changes.filter((change, at) => change !== asked[at]).map(({ key }) => key)
  cache.repeat([...skipped, ...limited])
  return { sent, skipped }
}

/** A level from a file or a tablet could be 200 dB. Other ranges are the console's business: some of ours are guesses. */
function withinFader(change: ParamChange): ParamChange {
  const { key, value } = change
  // "On" for a level would be +1 dB. The console has no place for what is no number.
  if (typeof value === 'boolean' && isLevelPath(splitParamKey(key).path)) return { key, value: Number.NaN }
  const db = Number(value)
  const isWithin = !Number.isFinite(db) || (db >= FADER_MIN_DB && db <= FADER_MAX_DB)
  if (isWithin || !isLevelPath(splitParamKey(key).path)) return change
  return { key, value: clamp(db, FADER_MIN_DB, FADER_MAX_DB) }
}

const without = (changes: readonly ParamChange[], keys: ReadonlySet<ParamKey>) =>
  changes.filter(({ key }) => !keys.has(key))
