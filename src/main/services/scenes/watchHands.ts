import {
  isLivePath,
  isModelPath,
  isPatchPath,
  type ParamKey,
  type ParamValue,
  splitParamKey,
} from '../../../shared/domain/params'
import type { Unsubscribe } from '../../../shared/ipc/results'
import type { ConsoleDriver } from '../../protocol/consoleDriver'
import type { ConsoleStateCache } from '../ConsoleStateCache'

interface WatchHandsDeps {
  cache: Pick<ConsoleStateCache, 'onReplaced'>
  driver: Pick<ConsoleDriver, 'toldOfHandSince'> | undefined
  /** What somebody holds down at the moment, as it is once he lets go. */
  comingBack: ReadonlyMap<ParamKey, ParamValue>
  /** On the monotonic clock: until then the console tells of the scene that it has loaded. */
  toldUntil: number
}

export interface HandsWatch {
  /** What hands have changed, as it was before: as the console had told, where the reading hadn't got yet. */
  before: ReadonlyMap<ParamKey, ParamValue>
  stop: Unsubscribe
}

/**
 * For a scene that is saved once the console has been read: the singer whom somebody mutes meanwhile, since she whistles,
 * would be missing in the next show.
 */
export function watchHands({ cache, driver, comingBack, toldUntil }: WatchHandsDeps): HandsWatch {
  const before = new Map(comingBack)
  const since = Math.max(performance.now(), toldUntil)
  const stop = cache.onReplaced(({ key, value, origin }) => {
    if (before.has(key) || (origin !== 'user' && origin !== 'console')) return
    const { path } = splitParamKey(key)
    // What came with the new input or model stays, and would be set at the one before.
    if (isPatchPath(path) || isModelPath(path)) return
    // What the console changes of its own accord, and what only a reading finds, is no hand's.
    if (origin === 'user' || (isLivePath(path) && driver?.toldOfHandSince(key, since))) before.set(key, value)
  })
  return { before, stop }
}
