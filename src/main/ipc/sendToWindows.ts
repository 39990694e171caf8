import type { PageWindow } from './shell'

/** A window whose page has crashed is left out: the others still want the event, and the log no line for each. */
export function sendToWindows(windows: Iterable<PageWindow>, channel: string, payload: unknown): void {
  for (const window of windows) {
    try {
      if (!window.isDestroyed()) window.webContents.send(channel, payload)
    } catch {}
  }
}
