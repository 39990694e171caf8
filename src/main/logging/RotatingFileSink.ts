import { appendFile, mkdir, rename, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'
import type { LogEntry } from '../../shared/domain/logs'
import type { LogSink } from './Logger'

interface RotatingFileOptions {
  /** The file may grow past this by one batch. */
  maxBytes?: number
  /** Older files kept: "corvane.log.1" is the newest of them. */
  maxFiles?: number
  flushMs?: number
}

/** The log file: a JSON object a line. Writes are batched, since the same event loop carries the console's traffic. */
export class RotatingFileSink implements LogSink {
  readonly #dir: string
  readonly #file: string
  readonly #maxBytes: number
  readonly #maxFiles: number
  readonly #flushMs: number
  #lines: string[] = []
  #timer: NodeJS.Timeout | undefined
  #lastWrite: Promise<void> = Promise.resolve()

  constructor(dir: string, { maxBytes = 5 * 1024 * 1024, maxFiles = 5, flushMs = 250 }: RotatingFileOptions = {}) {
    this.#dir = dir
    this.#file = join(dir, 'corvane.log')
    this.#maxBytes = maxBytes
    this.#maxFiles = maxFiles
    this.#flushMs = flushMs
  }

  write(entry: LogEntry): void {
    this.#lines.push(`${JSON.stringify(entry)}\n`)
    this.#timer ??= setTimeout(() => this.flush(), this.#flushMs)
  }

  /** Done when everything written before is on the disk, or has been given up. */
  flush(): Promise<void> {
    clearTimeout(this.#timer)
    this.#timer = undefined
    const lines = this.#lines.splice(0)
    if (lines.length > 0) this.#lastWrite = this.#lastWrite.then(() => this.#append(lines))
    return this.#lastWrite
  }

  async #append(lines: readonly string[]): Promise<void> {
    try {
      await mkdir(this.#dir, { recursive: true })
      await this.#rotateWhenFull()
      await appendFile(this.#file, lines.join(''))
    } catch (err) {
      console.error('Log write failed', err)
    }
  }

  async #rotateWhenFull(): Promise<void> {
    const size = await stat(this.#file).then(
      (file) => file.size,
      () => 0,
    )
    if (size < this.#maxBytes) return
    const older = (n: number) => `${this.#file}.${n}`
    // A step that fails costs old entries at most: new ones must still be written.
    const ignore = () => {}
    await rm(older(this.#maxFiles), { force: true }).catch(ignore)
    for (let n = this.#maxFiles - 1; n >= 1; n--) await rename(older(n), older(n + 1)).catch(ignore)
    await rename(this.#file, older(1)).catch(ignore)
  }
}
