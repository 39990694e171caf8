import type { CategoryLogger } from '../logging/Logger'
import type { OfflineCacheRepository } from '../persistence/OfflineCacheRepository'
import type { ConsoleStateCache } from './ConsoleStateCache'

interface OfflineCopyDeps {
  cache: ConsoleStateCache
  repository: Pick<OfflineCacheRepository, 'load' | 'save'>
  log: CategoryLogger
  /** Whether the console that the values came from is still the one that answers. */
  isStillThere(): Promise<boolean>
  /** From a change to the next save. */
  saveMs: number
}

/** Fills the cache with what its console held last time, and keeps that up to date on the disk. */
export class OfflineCopy {
  readonly #deps: OfflineCopyDeps
  /** Whose values the cache holds, and so whose copy they go into. */
  #serial: string | undefined
  #saveTimer: NodeJS.Timeout | undefined

  constructor(deps: OfflineCopyDeps) {
    this.#deps = deps
  }

  /** Values of one console never mix with those of another: whether the cache has been emptied for this one. */
  turnTo(serial: string): boolean {
    const { cache, log } = this.#deps
    const before = this.#serial
    this.#serial = serial
    if (before === undefined || before === serial) return false
    log.info('Different console; clearing the previous console state', { from: before, to: serial })
    cache.reset()
    return true
  }

  /** Does nothing when the cache holds values already. */
  async load(signal: AbortSignal): Promise<void> {
    const { cache, log, repository } = this.#deps
    const serial = this.#serial
    if (serial === undefined || cache.size > 0) return
    const copy = await repository.load(serial)
    signal.throwIfAborted()
    if (!copy) return
    cache.hydrate(copy.values, copy.topology)
    log.info('Hydrated from offline cache', { serial, savedAt: copy.savedAt })
  }

  saveSoon(): void {
    const { isStillThere, saveMs } = this.#deps
    this.#saveTimer ??= setTimeout(async () => {
      this.#saveTimer = undefined
      if (await isStillThere()) await this.save()
    }, saveMs)
  }

  cancelSave(): void {
    clearTimeout(this.#saveTimer)
    this.#saveTimer = undefined
  }

  async save(): Promise<void> {
    const { cache, log, repository } = this.#deps
    const serial = this.#serial
    const topology = cache.getTopology()
    if (serial === undefined || !topology || !cache.isDirty()) return
    cache.markClean()
    try {
      await repository.save({ serial, savedAt: Date.now(), topology, values: cache.snapshot() })
    } catch (err) {
      log.warn('Failed to save offline cache', { err })
    }
  }
}
