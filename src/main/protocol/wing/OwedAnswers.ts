/** What hasn't come for so long was lost. */
const LATEST_ANSWER_MS = 3000

interface Owed {
  askedAt: number
  count: number
}

/**
 * Answers that may still come though nobody waits for them any more: what was asked twice may be answered twice, and
 * late. Taken for something that the console tells by itself, that would be a hand on the control, or a scene being
 * loaded.
 */
export class OwedAnswers {
  readonly #owed = new Map<string, Owed>()

  add(address: string, { askedAt, count }: Owed): void {
    if (count > 0) this.#owed.set(address, { askedAt, count: count + (this.#find(address)?.count ?? 0) })
  }

  /** An answer has come from there. Yields when it was asked for, if it was. */
  take(address: string): number | undefined {
    const owed = this.#find(address)
    if (owed && --owed.count === 0) this.#owed.delete(address)
    return owed?.askedAt
  }

  #find(address: string): Owed | undefined {
    const owed = this.#owed.get(address)
    return owed && performance.now() - owed.askedAt < LATEST_ANSWER_MS ? owed : undefined
  }
}
