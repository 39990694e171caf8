/** Whether somebody is there. He may come back, but not to what he has left. */
export class Lifetime {
  #current = new AbortController()

  /** Ends when he goes. */
  get now(): AbortSignal {
    return this.#current.signal
  }

  end(): void {
    const ended = this.#current
    this.#current = new AbortController()
    ended.abort()
  }
}
