/** Whether a page is there: its signal ends when the page goes. One that comes back gets a new signal. */
export class Lifetime {
  #current = new AbortController()

  get now(): AbortSignal {
    return this.#current.signal
  }

  get isAway(): boolean {
    return this.now.aborted
  }

  /** Away until `comeBack`. */
  leave(): void {
    this.#current.abort()
  }

  comeBack(): void {
    if (this.isAway) this.#current = new AbortController()
  }

  /** For a page that another takes the place of: what it began ends, and the next one is there at once. */
  end(): void {
    const ended = this.#current
    this.#current = new AbortController()
    ended.abort()
  }
}
