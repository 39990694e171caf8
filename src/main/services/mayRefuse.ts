import { type EntityId, isStripId } from '../../shared/domain/entities'
import { isLevelPath, isPatchPath, P, type ParamKey, paramKey, splitParamKey } from '../../shared/domain/params'
import { inputOf } from '../../shared/domain/strips'
import type { ConsoleStateCache } from './ConsoleStateCache'

/**
 * Whether a console may have got a value and rightly hold another: its ranges and models needn't be those of the one on
 * which a scene was saved. Levels, mutes and inputs every console takes.
 */
export function mayRefuse(cache: Pick<ConsoleStateCache, 'get'>, key: ParamKey): boolean {
  const { entity, path } = splitParamKey(key)
  if (path === P.preampPhantom) return isHeldElsewhere(cache, entity)
  return !isLevelPath(path) && path !== P.mute && !isPatchPath(path)
}

/** The 48V of this input, or of this strip's, follows another console, and takes nothing from this one. */
function isHeldElsewhere(cache: Pick<ConsoleStateCache, 'get'>, entity: EntityId): boolean {
  const input = isStripId(entity) ? inputOf(entity, (key) => cache.get(key)) : entity
  return cache.get(paramKey(input, P.remoteActive)) === 1
}
