import type { BrowserWindow } from 'electron'
import { runsInBackground } from './outOfSight'

export function bringForward(window: BrowserWindow | undefined): void {
  if (!window || runsInBackground()) return
  if (window.isMinimized()) window.restore()
  window.focus()
}
