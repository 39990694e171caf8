import type { BrowserWindow } from 'electron'
import type { CategoryLogger } from '../logging/Logger'

/** A page that crashes again so soon would go on doing so. */
const LASTING_MS = 10_000

/** In the middle of a show, nobody should have to find out how to bring an empty window back. */
export function reviveCrashedPage(window: BrowserWindow, log: CategoryLogger): void {
  let revivedAt = Number.NEGATIVE_INFINITY
  window.webContents.on('render-process-gone', (_event, { reason }) => {
    if (reason === 'clean-exit' || window.isDestroyed()) return
    const now = performance.now()
    const isRevived = now - revivedAt > LASTING_MS
    log.error('A page has crashed', { reason, isRevived })
    if (!isRevived) return
    revivedAt = now
    window.loadURL(window.webContents.getURL()).catch((err) => log.error('A crashed page did not come back', { err }))
  })
}
