/** A computer that says nothing for this long is asked something. After as long again the page says so. */
const QUIET_MS = 1500
/** It is looked for only after this much more: whoever is taken for lost has to sign in again. */
const PATIENCE_MS = 7000
const SEARCH_TIMEOUT_MS = 10_000

interface LinkWatchDeps {
  /** Asks the computer anything. The question also brings out that it has forgotten this link. */
  ask(): void
  /** Opens another link to it. */
  openSocket(): WebSocket
  /** It owes an answer, or has spoken again: meanwhile nothing that a hand does may be arriving. */
  onQuiet(isQuiet: boolean): void
  onLost(): void
  /** Ends with the link. */
  signal: AbortSignal
}

/**
 * A network that is gone doesn't say so, nor does a computer that lost its power: the page would go on showing the
 * console as it was. Silence alone proves nothing, since a large answer on a slow link is heard only when it is whole.
 * But a tablet that came back under another address reaches the computer, and its old link never speaks again.
 */
export class LinkWatch {
  readonly #deps: LinkWatchDeps
  #hasHeard = false
  #isQuiet = false

  constructor(deps: LinkWatchDeps) {
    this.#deps = deps
  }

  /** The computer has said something. */
  heard(): void {
    this.#hasHeard = true
    this.#tell(false)
  }

  async start(): Promise<void> {
    const { ask, onLost, signal } = this.#deps
    let foundInSilence = 0
    while (!signal.aborted) {
      await this.#listen(QUIET_MS)
      if (this.#isSilent) {
        ask()
        await this.#listen(QUIET_MS)
      }
      if (this.#isSilent) {
        this.#tell(true)
        await this.#listen(PATIENCE_MS)
      }
      const isThere = this.#isSilent && (await this.#findComputer())
      if (!this.#isSilent) foundInSilence = 0
      else if (!isThere || ++foundInSilence === 2) onLost()
    }
  }

  get #isSilent(): boolean {
    return !this.#hasHeard && !this.#deps.signal.aborted
  }

  #tell(isQuiet: boolean): void {
    if (isQuiet === this.#isQuiet) return
    this.#isQuiet = isQuiet
    this.#deps.onQuiet(isQuiet)
  }

  #listen(ms: number): Promise<void> {
    this.#hasHeard = false
    return new Promise((resolve) => setTimeout(resolve, ms))
  }

  /** Whether it still takes new links. */
  #findComputer(): Promise<boolean> {
    return new Promise((resolve) => {
      const probe = this.#deps.openSocket()
      const timeout = setTimeout(() => probe.close(), SEARCH_TIMEOUT_MS)
      probe.onopen = () => {
        resolve(true)
        probe.close()
      }
      probe.onclose = () => {
        clearTimeout(timeout)
        resolve(false)
      }
    })
  }
}
