import { type EntityId, parseIoId, type StripId, stripKindOf } from '../../../shared/domain/entities'
import { P, paramKey } from '../../../shared/domain/params'
import type { KnownConsole } from './KnownConsole'
import { PATIENT_TRIES, type WingRequests } from './requests'
import { preampBindings } from './stripBindings'
import { stripsOf, WING_HAS_SOURCE } from './topology'
import type { WingBinding } from './WingBinding'

export interface PreampsDeps {
  known: KnownConsole
  requests: WingRequests
  /** The set of parameters has changed, and more changes may follow. */
  announceSoon: () => void
}

/** Keeps each strip's preamp at the input that feeds the strip. */
export class WingPreamps {
  readonly #deps: PreampsDeps
  /** The input at which each strip's preamp was last pointed by what the console reported. */
  readonly #pointedAt = new Map<StripId, string>()
  /** Where the console had none when it was asked: each save of a scene would wait for it again. */
  readonly #missing = new Set<string>()

  constructor(deps: PreampsDeps) {
    this.#deps = deps
  }

  /** The topology was installed anew: no preamp is bound. */
  reset(): void {
    this.#pointedAt.clear()
    this.#missing.clear()
  }

  /** Those of all strips, as they are patched now. One that the console has not answered at this input stays away. */
  all(): WingBinding[] {
    const { params, topology } = this.#deps.known
    const strips = topology ? stripsOf(topology, 'ch', 'aux') : []
    for (const strip of strips) this.followPatch(strip)
    return strips.flatMap((strip) => params.ofEntity(strip)).filter(({ dynamic }) => dynamic === 'preamp')
  }

  /**
   * Follows the patch that the console reports. Every sweep reports it again: only another input counts, or a preamp
   * that the console does not have would come back each time.
   */
  followPatch(strip: StripId): WingBinding[] {
    const { group, index } = this.#sourceOf(strip)
    return this.#pointedAt.get(strip) === `${group}/${index}` ? [] : this.#point(strip)
  }

  /** Follows a patch that we wrote. The console's echo points the preamp once more, and then its values are read. */
  followWrittenPatch(strip: StripId): void {
    this.#point(strip)
    this.#pointedAt.delete(strip)
  }

  /** Binds and reads the preamps of inputs themselves, whether or not a strip plays them. */
  async reachInputs(inputs: readonly EntityId[]): Promise<void> {
    const sizes = this.#deps.known.topology?.sourceGroups ?? {}
    const listed = inputs.flatMap((input) => {
      const { group = '', index = 0 } = parseIoId(input) ?? {}
      // A scene may come from a console with more of them.
      return index <= (sizes[group] ?? 0) ? (preampBindings(input, group, index) ?? []) : []
    })
    const bindings = listed.filter(({ address }) => !this.#missing.has(address))
    for (const binding of bindings) this.#deps.known.params.add({ ...binding, dynamic: 'input' })
    await this.read(bindings)
  }

  /** Reads a preamp at its new input. A source may have none: the strip would go on showing that of its last input. */
  async read(preamp: readonly WingBinding[]): Promise<void> {
    const { announceSoon, known, requests } = this.#deps
    const read = async ({ key, address }: WingBinding) => {
      if (await requests.ask(address, PATIENT_TRIES)) return
      if (!(await requests.isAwake()) || known.params.getByKey(key)?.address !== address) return
      known.params.remove(key)
      this.#missing.add(address)
      announceSoon()
    }
    await Promise.all(preamp.map(read))
  }

  /** Binds the preamp to the input that feeds the strip now. */
  #point(strip: StripId): WingBinding[] {
    if (!WING_HAS_SOURCE.has(stripKindOf(strip))) return []
    const { announceSoon, known } = this.#deps
    const keys = [P.preampGain, P.preampPhantom].map((path) => paramKey(strip, path))
    const removed = keys.flatMap((key) => known.params.remove(key) ?? [])
    const { group, index } = this.#sourceOf(strip)
    this.#pointedAt.set(strip, `${group}/${index}`)
    const bindings =
      typeof group === 'string' && typeof index === 'number' ? (preampBindings(strip, group, index) ?? []) : []
    for (const binding of bindings) known.params.add(binding)
    for (const { key, address } of removed) if (known.params.getByKey(key)?.address !== address) known.moved(key)
    if (removed.length !== bindings.length) announceSoon()
    return bindings
  }

  #sourceOf(strip: StripId) {
    const { values } = this.#deps.known
    return {
      group: values.get(paramKey(strip, P.inputSourceGroup)),
      index: values.get(paramKey(strip, P.inputSourceIndex)),
    }
  }
}
