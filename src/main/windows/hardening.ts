import { app, type BrowserWindow, session, shell } from 'electron'
import { CONTENT_SECURITY_POLICY, DEVELOPMENT_SECURITY_POLICY } from './contentSecurityPolicy'

// A page shows names from consoles and files from anywhere. Whatever those make it do, it reaches the bridge at most.

/** What no page may do. Called once, before the first window opens. */
export function applySessionHardening(isDevelopment: boolean): void {
  const { defaultSession } = session
  defaultSession.setPermissionRequestHandler((_contents, _permission, answer) => answer(false))
  // Without it, a page that only checks is told that it has the permission.
  defaultSession.setPermissionCheckHandler(() => false)

  const policy = isDevelopment ? DEVELOPMENT_SECURITY_POLICY : CONTENT_SECURITY_POLICY
  defaultSession.webRequest.onHeadersReceived(({ responseHeaders }, answer) =>
    answer({ responseHeaders: { ...responseHeaders, 'Content-Security-Policy': [policy] } }),
  )

  app.on('web-contents-created', (_event, contents) => {
    contents.on('will-attach-webview', (event) => event.preventDefault())
  })
}

export interface PageLimits {
  /** Whether an address is one of the application's own pages. */
  isOwnPage(address: string): boolean
  /** Whether a link to that address may open in the system's browser. */
  opensInBrowser(address: string): boolean
}

/** Keeps a window on the application's own pages. */
export function hardenWindow({ webContents }: BrowserWindow, { isOwnPage, opensInBrowser }: PageLimits): void {
  webContents.setWindowOpenHandler(({ url }) => {
    if (opensInBrowser(url)) void shell.openExternal(url).catch(() => {})
    return { action: 'deny' }
  })
  webContents.on('will-navigate', (event) => {
    if (!isOwnPage(event.url)) event.preventDefault()
  })
}
