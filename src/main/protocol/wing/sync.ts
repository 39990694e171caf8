import { isLivePath, type ParamKey, splitParamKey } from '../../../shared/domain/params'
import type { CategoryLogger } from '../../logging/Logger'
import type { SyncOptions, SyncReport } from '../consoleDriver'
import type { KnownConsole } from './KnownConsole'
import { MissingKinds, oneOfEachKind } from './MissingKinds'
import { pooled } from './pooled'
import type { WingPreamps } from './preamps'
import { isModelParam, type WingRebinder } from './rebinding'
import type { WingRequests } from './requests'
import type { WingBinding } from './WingBinding'

const PROGRESS_STEP = 50
const IDENTITY_STEP = 25
const READ_TRIES = 3
/** Passes in which values that the console listed but did not answer are asked again. */
const LATER_PASSES = 3

export interface SyncDeps {
  known: KnownConsole
  requests: WingRequests
  rebinder: WingRebinder
  preamps: WingPreamps
  log: CategoryLogger
  concurrency: number
  timeoutMs: number
  /** The answer tells of itself when it is another console's. */
  askWhoAnswers: () => void
  /** The set of parameters has changed. */
  announce: () => void
  /** Hands everything read so far to the listeners. */
  emit: () => void
}

/** Reads the console's state, the first screen's parameters first. */
export class WingSync {
  readonly #deps: SyncDeps
  /** Addresses that have answered a read: unanswered later, their values were lost on the way. */
  readonly #answered = new Set<string>()

  constructor(deps: SyncDeps) {
    this.#deps = deps
  }

  async run({ priorities = [0, 1, 2], signal, onProgress }: SyncOptions = {}): Promise<SyncReport> {
    const { known, preamps, rebinder, log, announce, emit } = this.#deps
    const startedAt = performance.now()
    const correctionsBefore = known.corrections
    known.syncing = true
    try {
      const hasSecondPass = priorities.includes(1)
      const bindings = known.params.all().filter(({ key, descriptor, dynamic }) => {
        if (dynamic || !priorities.includes(descriptor.syncPriority)) return false
        // The second pass lists them anew. Those of a model that is gone would be waited for in vain.
        return !hasSecondPass || !isModelParam(splitParamKey(key).path)
      })
      const passes = [await this.#readAll(bindings, new Set(), signal, onProgress)]

      // Now that models and patch are known: what they bring along, whatever its tier.
      if (hasSecondPass && !signal?.aborted) {
        const listed = await rebinder.discoverModels()
        const found = [...preamps.all(), ...listed]
        const listedAddresses = new Set(listed.map(({ address }) => address))
        if (found.length > 0) passes.push(await this.#readAll(found, listedAddresses, signal, onProgress))
      }

      const report: SyncReport = {
        requested: passes.reduce((sum, pass) => sum + pass.requested, 0),
        received: passes.reduce((sum, pass) => sum + pass.received, 0),
        changed: known.corrections - correctionsBefore,
        unsupported: passes.flatMap((pass) => pass.unsupported),
        durationMs: performance.now() - startedAt,
      }
      const { unsupported } = report
      if (unsupported.length > 0) {
        log.warn('Console did not answer some parameters; they were disabled', {
          count: unsupported.length,
          sample: unsupported.slice(0, 10),
        })
        announce()
      }
      log.info('Sync complete', { ...report, unsupported: unsupported.length })
      return report
    } finally {
      known.syncing = false
      emit()
    }
  }

  /** `listed` are addresses that the console named itself: unanswered, their values were lost on the way. */
  async #readAll(
    bindings: readonly WingBinding[],
    listed: ReadonlySet<string>,
    signal: AbortSignal | undefined,
    onProgress: SyncOptions['onProgress'],
  ): Promise<Omit<SyncReport, 'changed' | 'durationMs'>> {
    const { askWhoAnswers, known, requests, log, concurrency, timeoutMs } = this.#deps
    const tierOf = ({ descriptor }: WingBinding) => descriptor.syncPriority
    const inTiers = [...bindings].sort((a, b) => tierOf(a) - tierOf(b))
    const first = inTiers.filter((binding) => tierOf(binding) === 0)
    // After a gap in the network the musicians' mixes must not wait for thousands of settings.
    const live = inTiers.filter(({ key }) => isLivePath(splitParamKey(key).path))
    const addresses = [...new Set([...first, ...live, ...inTiers].map(({ address }) => address))]
    const total = addresses.length
    const failed: string[] = []
    const missing = new MissingKinds()
    let done = 0
    let answeredAt = performance.now()
    let isSilent = false
    const read = async (address: string) => {
      if (isSilent) return
      if (missing.has(address)) failed.push(address)
      else if (await requests.ask(address, READ_TRIES)) {
        answeredAt = performance.now()
        this.#answered.add(address)
        missing.answered(address)
      } else {
        failed.push(address)
        if (!listed.has(address)) missing.unanswered(address)
        // Waiting for each of the others in vain would take a minute.
        if (performance.now() - answeredAt > 2 * timeoutMs && !(await requests.isAwake())) isSilent = true
      }
      done++
      // Two consoles on one address can change places between two heartbeats, and values of both would be kept as one's.
      if (done % IDENTITY_STEP === 0 || done === total) askWhoAnswers()
      if (done % PROGRESS_STEP === 0 || done === total) onProgress?.({ done, total })
    }
    await pooled(addresses, concurrency, read, signal)
    throwIfAborted(signal)
    if (isSilent) throw goneSilent()

    let unanswered = failed.filter((address) => known.params.isBound(address))
    while (unanswered.length > 0) {
      if (!(await requests.isAwake())) throw goneSilent()
      const before = unanswered.length
      unanswered = await this.#readAgain(unanswered, missing)
      throwIfAborted(signal)
      // While asking again brings answers, datagrams get lost, and the next round may bring the others.
      if (unanswered.length === before) break
    }

    const isThere = (address: string) => listed.has(address) || this.#answered.has(address)
    const lost = unanswered.filter(isThere)
    if (lost.length > 0) {
      log.warn('Console did not answer some parameters that it has; they are kept and asked again', {
        count: lost.length,
        sample: lost.slice(0, 10),
      })
      this.#askLater(lost, 1)
    }
    return {
      requested: total,
      received: total - unanswered.length,
      unsupported: unanswered.filter((address) => !isThere(address)).flatMap((address) => this.#remove(address)),
    }
  }

  /** Yields the addresses that stay unanswered. When one of a missing kind answers, the next round asks for all. */
  async #readAgain(addresses: readonly string[], missing: MissingKinds): Promise<string[]> {
    const { known, requests, concurrency } = this.#deps
    const unanswered: string[] = []
    const samples = oneOfEachKind(addresses)
    await pooled(addresses, concurrency, async (address) => {
      const isAsked = samples.has(address) || !missing.has(address)
      if (isAsked && (await requests.ask(address, READ_TRIES))) {
        this.#answered.add(address)
        missing.answered(address)
      } else unanswered.push(address)
    })
    return unanswered.filter((address) => known.params.isBound(address))
  }

  #remove(address: string): ParamKey[] {
    const { params } = this.#deps.known
    const keys = params.getByAddress(address).map(({ key }) => key)
    for (const key of keys) params.remove(key)
    return keys
  }

  #askLater(addresses: readonly string[], pass: number): void {
    const { known, requests, timeoutMs } = this.#deps
    const ask = async () => {
      const unanswered: string[] = []
      for (const address of addresses) {
        if (requests.closed) return
        if (!known.params.isBound(address)) continue
        if (!(await requests.ask(address))) unanswered.push(address)
      }
      if (unanswered.length > 0 && pass < LATER_PASSES) this.#askLater(unanswered, pass + 1)
    }
    setTimeout(ask, timeoutMs * 2 * pass).unref()
  }
}

/** Such a console has not lost its parameters. */
const goneSilent = () => new Error('Console stopped responding during sync')

function throwIfAborted(signal: AbortSignal | undefined): void {
  if (signal?.aborted) throw new DOMException('Sync aborted', 'AbortError')
}
