import type { BrowserWindow } from 'electron'
import { z } from 'zod'

const savedWindowSchema = z.object({
  /** Its place in the normal state, also when it was maximised or full screen. */
  bounds: z.object({ x: z.int(), y: z.int(), width: z.int().positive(), height: z.int().positive() }),
  maximized: z.boolean().default(false),
  fullScreen: z.boolean().default(false),
})

export const windowStateSchema = z.object({
  schemaVersion: z.literal(1),
  remember: z.boolean().default(true),
  windows: z.record(z.string(), savedWindowSchema).default({}),
})

export type SavedWindow = z.infer<typeof savedWindowSchema>
export type WindowStateFile = z.infer<typeof windowStateSchema>

export type TrackedWindow = Pick<
  BrowserWindow,
  'on' | 'getNormalBounds' | 'isMaximized' | 'isFullScreen' | 'isDestroyed'
>

interface WindowStateIo {
  load(): Promise<WindowStateFile | undefined>
  save(state: WindowStateFile): Promise<void>
}

/** A window that still exists this long after it was asked to close has stayed open. */
const CLOSE_GRACE_MS = 5000

/** Remembers where each window was, so that it opens there again. The places belong to this computer, not to a profile. */
export class WindowStateStore {
  readonly #io: WindowStateIo
  readonly #onError: (error: unknown) => void
  readonly #debounceMs: number
  #state: WindowStateFile = { schemaVersion: 1, remember: true, windows: {} }
  #lastWrite: Promise<void> = Promise.resolve()

  constructor(io: WindowStateIo, onError: (error: unknown) => void = () => {}, debounceMs = 400) {
    this.#io = io
    this.#onError = onError
    this.#debounceMs = debounceMs
  }

  async init(): Promise<void> {
    this.#state = (await this.#io.load().catch(() => undefined)) ?? this.#state
  }

  get remember(): boolean {
    return this.#state.remember
  }

  /** Turning it off forgets every place. */
  async setRemember(remember: boolean): Promise<void> {
    this.#state = { ...this.#state, remember, ...(!remember && { windows: {} }) }
    await this.#io.save(this.#state)
  }

  saved(key: string): SavedWindow | undefined {
    return this.remember ? this.#state.windows[key] : undefined
  }

  /** From now on the window's place is recorded under that key. */
  track(key: string, window: TrackedWindow): void {
    let recording: NodeJS.Timeout | undefined
    let closing: NodeJS.Timeout | undefined

    const recordLater = () => {
      clearTimeout(recording)
      // A Mac takes a closing window out of full screen first: that is no wish of the user's.
      if (!closing) recording = setTimeout(() => this.#record(key, window), this.#debounceMs)
    }
    const staysOpen = () => {
      clearTimeout(closing)
      closing = undefined
    }

    window.on('move', recordLater)
    window.on('resize', recordLater)
    window.on('maximize', recordLater)
    window.on('unmaximize', recordLater)
    window.on('enter-full-screen', recordLater)
    window.on('leave-full-screen', recordLater)
    window.on('focus', staysOpen)
    window.on('close', () => {
      clearTimeout(recording)
      this.#record(key, window)
      clearTimeout(closing)
      closing = setTimeout(staysOpen, CLOSE_GRACE_MS)
    })
    window.on('closed', staysOpen)
  }

  /** Done when the latest place is on the disk, or could not be written. */
  flush(): Promise<void> {
    return this.#lastWrite
  }

  #record(key: string, window: TrackedWindow): void {
    if (!this.remember || window.isDestroyed()) return
    const place = {
      bounds: window.getNormalBounds(),
      maximized: window.isMaximized(),
      fullScreen: window.isFullScreen(),
    }
    this.#state = { ...this.#state, windows: { ...this.#state.windows, [key]: place } }
    this.#lastWrite = this.#io.save(this.#state).catch(this.#onError)
  }
}
