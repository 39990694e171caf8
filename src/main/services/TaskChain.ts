/**
 * Runs jobs one after another, in the order asked for. Each job keeps the async context of its caller, and with it
 * the caller's rights: a loop that drained a list of jobs would run them all with the rights of the first.
 */
export class TaskChain {
  #tail: Promise<unknown> = Promise.resolve()
  #unfinished = 0

  get isIdle(): boolean {
    return this.#unfinished === 0
  }

  /** A job that fails fails for its caller only. */
  run<T>(job: () => Promise<T>): Promise<T> {
    this.#unfinished++
    const result = this.#tail.then(job).finally(() => {
      this.#unfinished--
    })
    this.#tail = result.catch(() => {})
    return result
  }
}
