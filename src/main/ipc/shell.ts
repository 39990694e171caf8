// What the boundary to the pages needs of the application shell, as Electron offers it.

/** A message from a page. Without a frame, the page is already gone. */
export interface PageMessage {
  readonly senderFrame: { readonly url: string } | null
  readonly sender: PageHost
}

/** What shows one page after another in a window. */
export interface PageHost {
  postMessage(channel: string, message: unknown, ports?: unknown[]): void
  on(event: 'did-navigate', listener: () => void): unknown
  on(event: 'render-process-gone', listener: () => void): unknown
  on(event: 'destroyed', listener: () => void): unknown
}

export interface PageMessages {
  /** Answers requests. */
  handle(channel: string, listener: (message: PageMessage, ...args: unknown[]) => unknown): void
  /** Hears one-way messages. */
  on(channel: string, listener: (message: PageMessage, ...args: unknown[]) => void): unknown
}

export interface PageWindow {
  isDestroyed(): boolean
  readonly webContents: { send(channel: string, ...args: unknown[]): void }
}
