type Listener<T> = (value: T) => void

/** Listeners of one kind of value. A failing listener never stops the others. */
export class Emitter<T> {
  // Each registration has a token of its own, so that a used unsubscribe function cannot end a later one.
  readonly #listeners = new Map<Listener<T>, symbol>()

  get size(): number {
    return this.#listeners.size
  }

  on(listener: Listener<T>): () => void {
    const token = this.#listeners.get(listener) ?? Symbol()
    this.#listeners.set(listener, token)
    return () => {
      if (this.#listeners.get(listener) === token) this.#listeners.delete(listener)
    }
  }

  /** Goes over the live list: who is removed meanwhile hears nothing, who is added hears this value too. */
  emit(value: T): void {
    for (const listener of this.#listeners.keys()) {
      try {
        listener(value)
      } catch (error) {
        console.error('Event listener failed', error)
      }
    }
  }

  clear(): void {
    this.#listeners.clear()
  }
}
