/** Runs so many jobs at once. The others wait, first come, first served. */
export class JobLimit {
  readonly #atOnce: number
  readonly #waiting: (() => void)[] = []
  #running = 0

  constructor(atOnce: number) {
    this.#atOnce = atOnce
  }

  get waiting(): number {
    return this.#waiting.length
  }

  async run<T>(job: () => Promise<T>): Promise<T> {
    if (this.#running < this.#atOnce) this.#running++
    else await new Promise<void>((start) => this.#waiting.push(start))
    try {
      return await job()
    } finally {
      // Its place goes to the next one, or is free.
      const startNext = this.#waiting.shift()
      if (startNext) startNext()
      else this.#running--
    }
  }
}
