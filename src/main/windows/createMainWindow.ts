import { app, BrowserWindow, screen } from 'electron'
import { IPC_CHANNELS } from '../../shared/ipc/operations'
import { sendToWindows } from '../ipc/sendToWindows'
import type { CategoryLogger } from '../logging/Logger'
import { hardenWindow, type PageLimits } from './hardening'
import type { KeptWork } from './keptWork'
import { runsInBackground } from './outOfSight'
import { type Rect, restoreBounds, type Size } from './restoreBounds'
import { reviveCrashedPage } from './reviveCrashedPage'
import { askAboutUnsavedWork } from './unsavedWork'
import type { SavedWindow } from './WindowStateStore'

export interface WindowOptions {
  /** Loaded into each page before the page's own scripts. */
  bridgeScript: string
  /** The development server, in place of the built page. */
  rendererUrl?: string | undefined
  rendererFile: string
  icon: string
  limits: PageLimits
  keptWork: KeptWork
  log: CategoryLogger
  /** The page's start route when absent. */
  route?: string
  size?: Size
  min?: Size
  /** Where the window was last time. */
  saved?: SavedWindow | undefined
}

/** Creates a window that shows itself once its page can be seen. */
export function createMainWindow(options: WindowOptions): BrowserWindow {
  const { size = { width: 1600, height: 1000 }, min = { width: 1024, height: 640 }, saved } = options
  const workAreas = screen.getAllDisplays().map(({ workArea }) => workArea)
  const restored = restoreBounds(saved?.bounds, workAreas, min)

  const window = new BrowserWindow({
    ...(restored ?? fitted(size, screen.getPrimaryDisplay().workArea)),
    minWidth: min.width,
    minHeight: min.height,
    show: false,
    backgroundColor: '#0d1014',
    title: 'Corvane',
    autoHideMenuBar: true,
    icon: options.icon,
    webPreferences: {
      preload: options.bridgeScript,
      contextIsolation: true,
      sandbox: true,
      nodeIntegration: false,
      webSecurity: true,
      spellcheck: false,
      backgroundThrottling: false, // meters and faders go on behind another window
      devTools: !app.isPackaged,
    },
  })

  // On a Mac a window also leaves full screen while it closes.
  const tellFullScreen = (on: boolean) => sendToWindows([window], IPC_CHANNELS.fullScreenChanged, on)
  window.on('enter-full-screen', () => tellFullScreen(true))
  window.on('leave-full-screen', () => tellFullScreen(false))
  askAboutUnsavedWork(window, (kind) => void options.keptWork.forget(kind).catch(() => {}))
  hardenWindow(window, options.limits)
  reviveCrashedPage(window, options.log)
  window.once('ready-to-show', () => {
    if (runsInBackground()) return
    if (restored && saved?.maximized) window.maximize()
    window.show()
    // Only a window that is shown gets a space of its own on a Mac.
    if (restored && saved?.fullScreen) window.setFullScreen(true)
  })
  loadPage(window, options).catch((err) => {
    if (!window.isDestroyed()) options.log.error('A page could not be loaded', { err })
  })
  return window
}

const fitted = (size: Size, { width, height }: Rect): Size => ({
  width: Math.min(size.width, width),
  height: Math.min(size.height, height),
})

const loadPage = (window: BrowserWindow, { rendererUrl, rendererFile, route }: WindowOptions): Promise<void> =>
  rendererUrl
    ? window.loadURL(route ? `${rendererUrl}#${route}` : rendererUrl)
    : window.loadFile(rendererFile, route ? { hash: route } : {})
