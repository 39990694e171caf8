/** Whether somebody is there. He may come back, but not to what he has left. */
export class Lifetime {
  #current = new AbortController()

  /** Ends when he goes. */
  get now(): AbortSignal {
    return this.#current.signal
  }

  get isAway(): boolean {
    return this.now.aborted
  }

  /** He is gone until he comes back. */
  leave(): void {
    this.#current.abort()
  }

  comeBack(): void {
    if (this.isAway) this.#current = new AbortController()
  }

  /** He is gone, and whoever calls next is there anew. */
  end(): void {
    const ended = this.#current
    this.#current = new AbortController()
    ended.abort()
  }
}
