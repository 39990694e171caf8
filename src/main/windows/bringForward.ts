import type { BrowserWindow } from 'electron'
import { runsInBackground } from './outOfSight'

export function bringForward(window: BrowserWindow | undefined): void {
  if (!window || runsInBackground()) return
  if (window.isMinimized()) window.restore()
  window.show() // a focus alone leaves it behind the windows of a Mac's other applications
}
