import { type EntityId, ioId } from '../../shared/domain/entities'
import { isLevelPath, isPatchPath, P, type ParamKey, paramKey, splitParamKey } from '../../shared/domain/params'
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

/** The 48V of this strip's input follows another console, and takes nothing from this one. */
function isHeldElsewhere(cache: Pick<ConsoleStateCache, 'get'>, strip: EntityId): boolean {
  const group = cache.get(paramKey(strip, P.inputSourceGroup))
  const index = cache.get(paramKey(strip, P.inputSourceIndex))
  return cache.get(paramKey(ioId('in', `${group}`, Number(index)), P.remoteActive)) === 1
}
