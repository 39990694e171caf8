import { setTimeout as sleep } from 'node:timers/promises'
import { fxId, STRIP_KINDS, type StripId } from '../../../shared/domain/entities'
import {
  isModelPath,
  isPatchPath,
  P,
  type ParamKey,
  type ParamPath,
  paramKey,
  splitParamKey,
} from '../../../shared/domain/params'
import type { KnownConsole } from './KnownConsole'
import { pooled } from './pooled'
import type { WingPreamps } from './preamps'
import type { WingRebinder } from './rebinding'
import type { WingRequests } from './requests'
import { stripsOf } from './topology'

/**
 * What the console shows for a strip, and where it says that an effect works, follows from these, and it does not reliably
 * report that.
 */
const SHOWING_PATHS: ReadonlySet<ParamPath> = new Set([
  P.name,
  P.color,
  P.icon,
  P.customLink,
  P.inputSourceGroup,
  P.inputSourceIndex,
  P.preInsertSlot,
  P.postInsertSlot,
])
const SHOWN_PATHS = [P.shownName, P.shownColor, P.shownIcon]
const HOST_PATHS = [P.fxHostStrip, P.fxHostPosition]
const SHOWN_REFRESH_MS = 300
const SETTLED_LOOK_MS = 25

export interface FollowUpDeps {
  known: KnownConsole
  requests: WingRequests
  rebinder: WingRebinder
  preamps: WingPreamps
  /** Done when every write has left. */
  drained: () => Promise<void>
}

/** How a value came in. */
export interface Report {
  /** It answers a read; otherwise the console has pushed it. */
  isAsked: boolean
  isNew: boolean
}

/**
 * What a change brings along at the console, which tells little of it: other parameters with another model, another
 * preamp with another patch, other names on the strips that show them.
 */
export class WingFollowUps {
  readonly #deps: FollowUpDeps
  #shownTimer: NodeJS.Timeout | undefined
  /** So many preamps are being read. */
  #reading = 0

  constructor(deps: FollowUpDeps) {
    this.#deps = deps
  }

  written(keys: readonly ParamKey[]): void {
    const { preamps, rebinder } = this.#deps
    const patched = new Set<StripId>()
    for (const key of keys) {
      const { entity, path } = splitParamKey(key)
      if (isModelPath(path)) rebinder.followModel(entity, path)
      if (isPatchPath(path)) patched.add(entity as StripId)
      if (SHOWING_PATHS.has(path)) this.#refreshShown()
    }
    for (const strip of patched) preamps.followWrittenPatch(strip)
  }

  reported(key: ParamKey, { isAsked, isNew }: Report): void {
    const { known, preamps, rebinder } = this.#deps
    const { entity, path } = splitParamKey(key)
    // A read of the whole console asks for all that follows here itself, but it may have passed a key that is pushed.
    const isFollowed = !isAsked || !known.syncing
    // Chosen once more at the console, the same model starts anew too.
    if (isModelPath(path) && isFollowed && (isNew || !isAsked)) rebinder.followModel(entity, path)
    if (isPatchPath(path)) {
      const preamp = preamps.followPatch(entity as StripId)
      if (isFollowed && preamp.length > 0) {
        this.#reading++
        void preamps.read(preamp).finally(() => this.#reading--)
      }
    }
    if (SHOWING_PATHS.has(path) && !isAsked) this.#refreshShown()
  }

  /** Done when the parameters of new models and the preamps of new inputs have been read. */
  async settled(): Promise<void> {
    const { rebinder, requests } = this.#deps
    while (!requests.closed && !(rebinder.isSettled && this.#reading === 0)) await sleep(SETTLED_LOOK_MS)
  }

  dispose(): void {
    clearTimeout(this.#shownTimer)
  }

  /** Reads again what strips show and where effects work, once the changes behind it have settled. */
  #refreshShown(): void {
    clearTimeout(this.#shownTimer)
    this.#shownTimer = setTimeout(async () => {
      const { drained, known, requests } = this.#deps
      await drained()
      if (!known.topology || requests.closed) return
      const strips = stripsOf(known.topology, ...STRIP_KINDS)
      const effects = Array.from({ length: known.topology.fxSlots }, (_, at) => fxId(at + 1))
      const shown = [
        ...strips.flatMap((strip) => SHOWN_PATHS.map((path) => paramKey(strip, path))),
        ...effects.flatMap((effect) => HOST_PATHS.map((path) => paramKey(effect, path))),
      ]
      await pooled(known.params.addressesOf(shown), 16, (address) => requests.ask(address))
    }, SHOWN_REFRESH_MS)
  }
}
