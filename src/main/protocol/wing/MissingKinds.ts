/** Of a kind of which none has answered, so many are enough: lost datagrams hardly hit only that one. */
const ENOUGH = 4

/**
 * What a console lacks, by kind, such as one setting of every send: with another firmware, all of them are missing. To
 * wait for each would keep the screens locked for minutes.
 */
export class MissingKinds {
  readonly #unanswered = new Map<string, number>()

  answered(address: string): void {
    this.#unanswered.set(kindOf(address), Number.NEGATIVE_INFINITY)
  }

  unanswered(address: string): void {
    const kind = kindOf(address)
    this.#unanswered.set(kind, (this.#unanswered.get(kind) ?? 0) + 1)
  }

  has(address: string): boolean {
    return (this.#unanswered.get(kindOf(address)) ?? 0) >= ENOUGH
  }
}

/** The last address of each kind. */
export const oneOfEachKind = (addresses: readonly string[]): ReadonlySet<string> =>
  new Set(new Map(addresses.map((address) => [kindOf(address), address])).values())

const kindOf = (address: string) => address.replaceAll(/\d+/g, '#')
