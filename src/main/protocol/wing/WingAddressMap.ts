import type { EntityId } from '../../../shared/domain/entities'
import { type ParamDescriptor, type ParamKey, splitParamKey } from '../../../shared/domain/params'
import type { WingBinding } from './WingBinding'

const NONE: readonly WingBinding[] = []

/** The parameters that the driver has, by key, by console address and by entity. */
export class WingAddressMap {
  readonly #byKey = new Map<ParamKey, WingBinding>()
  // Lists are replaced, never changed: whoever walks one may change the map meanwhile.
  readonly #byAddress = new Map<string, readonly WingBinding[]>()
  readonly #byEntity = new Map<EntityId, Set<WingBinding>>()
  #revision = 0

  constructor(bindings: Iterable<WingBinding> = []) {
    for (const binding of bindings) this.add(binding)
  }

  get size(): number {
    return this.#byKey.size
  }

  /** Rises with every change of the map, so that lists made of it can be kept until then. */
  get revision(): number {
    return this.#revision
  }

  /** A key that is bound already moves to its new address, and to the end of `all`. */
  add(binding: WingBinding): void {
    const { key, address } = binding
    this.remove(key)
    this.#byKey.set(key, binding)
    this.#revision++

    const sharing = this.#byAddress.get(address)
    this.#byAddress.set(address, sharing ? [...sharing, binding] : [binding])

    const { entity } = splitParamKey(key)
    const siblings = this.#byEntity.get(entity)
    if (siblings) siblings.add(binding)
    else this.#byEntity.set(entity, new Set([binding]))
  }

  remove(key: ParamKey): WingBinding | undefined {
    const binding = this.#byKey.get(key)
    if (!binding) return undefined
    this.#byKey.delete(key)
    this.#revision++

    const { address } = binding
    const others = this.getByAddress(address).filter((other) => other !== binding)
    if (others.length > 0) this.#byAddress.set(address, others)
    else this.#byAddress.delete(address)

    const { entity } = splitParamKey(key)
    const siblings = this.#byEntity.get(entity)
    siblings?.delete(binding)
    if (siblings?.size === 0) this.#byEntity.delete(entity)
    return binding
  }

  clear(): void {
    this.#byKey.clear()
    this.#revision++
    this.#byAddress.clear()
    this.#byEntity.clear()
  }

  getByKey(key: ParamKey): WingBinding | undefined {
    return this.#byKey.get(key)
  }

  /** Where these live, as far as the console has them. */
  addressesOf(keys: readonly ParamKey[]): string[] {
    return keys.flatMap((key) => this.#byKey.get(key)?.address ?? [])
  }

  /** Several keys can share an address: two channels on one input share its preamp. */
  getByAddress(address: string): readonly WingBinding[] {
    return this.#byAddress.get(address) ?? NONE
  }

  /** The parameters of an effect or processor go with its model, also while they are being read. */
  isBound(address: string): boolean {
    return this.#byAddress.has(address)
  }

  ofEntity(entity: EntityId): WingBinding[] {
    return [...(this.#byEntity.get(entity) ?? NONE)]
  }

  all(): WingBinding[] {
    return [...this.#byKey.values()]
  }

  descriptors(): ParamDescriptor[] {
    return this.all().flatMap(({ dynamic, descriptor }) => (dynamic === 'input' ? [] : descriptor))
  }
}
