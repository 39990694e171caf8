import { isDeepStrictEqual } from 'node:util'
import { type EntityId, fxId, parseFxIndex, STRIP_KINDS, type StripId } from '../../../shared/domain/entities'
import { P, type ParamPath, paramKey, splitParamKey } from '../../../shared/domain/params'
import type { ProcessorSection } from '../../../shared/fx/records'
import type { KnownConsole } from './KnownConsole'
import { fxParamBinding, processorBinding, processorPathPrefixes, WING_FX_FIXED_TOKENS } from './modelBindings'
import { pooled } from './pooled'
import { PATIENT_TRIES, type WingRequests } from './requests'
import { processorSections, stripRoot, stripsOf } from './topology'
import type { WingBinding } from './WingBinding'

/** The console rebuilds a node after its model changed, and a recall changes many at once. */
const REBIND_DELAY_MS = 150

const SECTION_MODEL = {
  gate: P.gateModel,
  eq: P.eqModel,
  dyn: P.dynModel,
} as const satisfies Record<ProcessorSection, ParamPath>

const SECTIONS = Object.keys(SECTION_MODEL) as ProcessorSection[]

const SECTION_OF_MODEL: ReadonlyMap<ParamPath, ProcessorSection> = new Map(
  SECTIONS.map((section) => [SECTION_MODEL[section], section]),
)

/** What stays under every model, but is set anew when one is loaded. The console doesn't tell. */
const RESET_BY_MODEL: Readonly<Record<ProcessorSection, readonly ParamPath[]>> = {
  gate: [],
  eq: [],
  dyn: [P.dynMix, P.dynMakeup],
}

const isFxModelParam = (path: ParamPath): boolean => path.startsWith('param.')

const isProcessorParam = (section: ProcessorSection, path: ParamPath): boolean => {
  const { prefix, dedicated } = processorPathPrefixes(section)
  return path.startsWith(prefix) || dedicated.has(path)
}

/** The parameter belongs to a loaded model: it is there as long as the console lists it. */
export const isModelParam = (path: ParamPath): boolean =>
  isFxModelParam(path) || SECTIONS.some((section) => isProcessorParam(section, path))

export interface RebinderDeps {
  known: KnownConsole
  requests: WingRequests
  concurrency: number
  /** The set of parameters has changed. */
  announce: () => void
  /** The same, but more changes may follow. */
  announceSoon: () => void
}

/** Keeps the parameters in step with the loaded models. */
export class WingRebinder {
  readonly #known: KnownConsole
  readonly #requests: WingRequests
  readonly #concurrency: number
  readonly #announce: () => void
  readonly #announceSoon: () => void
  readonly #timers = new Map<string, NodeJS.Timeout>()
  /** So many new models are being read. */
  #reading = 0
  /** The latest listing of each node: an earlier one that answers later is out of date. */
  readonly #listings = new Map<string, symbol>()

  constructor({ known, requests, concurrency, announce, announceSoon }: RebinderDeps) {
    this.#known = known
    this.#requests = requests
    this.#concurrency = concurrency
    this.#announce = announce
    this.#announceSoon = announceSoon
  }

  dispose(): void {
    for (const timer of this.#timers.values()) clearTimeout(timer)
    this.#timers.clear()
  }

  /** No model has been loaded whose parameters are still to be read. */
  get isSettled(): boolean {
    return this.#timers.size === 0 && this.#reading === 0
  }

  /** Binds what the models of all effect slots and strips offer, and yields it. */
  async discoverModels(): Promise<WingBinding[]> {
    const { params } = this.#known
    const before = params.revision
    const found = [...(await this.#discoverEffects()), ...(await this.#discoverProcessors())]
    if (params.revision !== before) this.#announce()
    return found
  }

  /** One slot after the other: their listings are long. */
  async #discoverEffects(): Promise<WingBinding[]> {
    const found: WingBinding[] = []
    for (let slot = 1; slot <= (this.#known.topology?.fxSlots ?? 0); slot++) {
      found.push(...(await this.#rebindFxSlot(slot)))
    }
    return found
  }

  async #discoverProcessors(): Promise<WingBinding[]> {
    const { topology } = this.#known
    if (!topology) return []
    const jobs = STRIP_KINDS.flatMap((kind) =>
      processorSections(kind).flatMap((section) => stripsOf(topology, kind).map((strip) => ({ strip, section }))),
    )
    const found: WingBinding[] = []
    await pooled(jobs, this.#concurrency, async ({ strip, section }) => {
      found.push(...(await this.#rebindProcessor(strip, section)))
    })
    return found
  }

  /** Binds what the console lists for the effect that a slot has loaded. */
  async #rebindFxSlot(slot: number): Promise<WingBinding[]> {
    const entity = fxId(slot)
    const model = () => this.#known.values.get(paramKey(entity, P.fxModel))
    if (!isLoaded(model())) {
      this.#listings.delete(entity)
      return this.#replace(entity, isFxModelParam, [])
    }
    const tokens = await this.#list(entity, `/fx/${slot}`)
    if (!tokens) return []
    const loaded = model()
    const bindings = isLoaded(loaded)
      ? tokens.filter((token) => !WING_FX_FIXED_TOKENS.has(token)).map((token) => fxParamBinding(slot, token, loaded))
      : []
    return this.#replace(entity, isFxModelParam, bindings)
  }

  /** Binds what the console lists for the model that a gate, EQ or dynamics has loaded. */
  async #rebindProcessor(strip: StripId, section: ProcessorSection): Promise<WingBinding[]> {
    const tokens = await this.#list(`${strip}/${section}`, `${stripRoot(strip)}/${section}`)
    if (!tokens) return []
    const model = this.#known.values.get(paramKey(strip, SECTION_MODEL[section]))
    return this.#replace(
      strip,
      (path) => isProcessorParam(section, path),
      tokens.flatMap((token) => processorBinding(strip, section, token, model) ?? []),
    )
  }

  /** Follows a model that the console reported or that we wrote. Several changes of one node are followed once. */
  followModel(entity: EntityId, path: ParamPath): void {
    const section = SECTION_OF_MODEL.get(path)
    if (section) {
      this.#soon(`${entity}/${section}`, async () => [
        ...(await this.#rebindProcessor(entity as StripId, section)),
        ...RESET_BY_MODEL[section].flatMap((each) => this.#known.params.getByKey(paramKey(entity, each)) ?? []),
      ])
      return
    }
    const slot = path === P.fxModel ? parseFxIndex(entity) : undefined
    if (slot) this.#soon(entity, () => this.#rebindFxSlot(slot))
  }

  #soon(node: string, rebind: () => Promise<WingBinding[]>): void {
    clearTimeout(this.#timers.get(node))
    const run = async () => {
      const { params } = this.#known
      const before = params.revision
      const added = await rebind()
      if (this.#requests.closed) return
      // A scene also reports the models that it leaves as they are.
      if (params.revision !== before) this.#announceSoon()
      await this.#requests.refresh(added.map(({ address }) => address))
    }
    const begin = () => {
      this.#timers.delete(node)
      this.#reading++
      void run().finally(() => this.#reading--)
    }
    this.#timers.set(node, setTimeout(begin, REBIND_DELAY_MS))
  }

  /** Undefined when a later listing of the node has taken over. */
  async #list(node: string, address: string): Promise<string[] | undefined> {
    const listing = Symbol()
    this.#listings.set(node, listing)
    const tokens = await this.#requests.list(address, PATIENT_TRIES)
    if (this.#listings.get(node) !== listing || this.#requests.closed) return undefined
    this.#listings.delete(node)
    return tokens
  }

  /** In one step, so that a control in use never loses its parameter while the console is asked again. */
  #replace(entity: EntityId, isReplaced: (path: ParamPath) => boolean, bindings: WingBinding[]): WingBinding[] {
    const { params } = this.#known
    const present = params.ofEntity(entity).filter(({ key }) => isReplaced(splitParamKey(key).path))
    if (isDeepStrictEqual(present, bindings)) return present
    for (const { key } of present) params.remove(key)
    for (const binding of bindings) params.add(binding)
    return bindings
  }
}

const isLoaded = (model: unknown): model is string => typeof model === 'string' && model !== '' && model !== 'NONE'
