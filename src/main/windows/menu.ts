import { app, Menu, type MenuItemConstructorOptions, shell } from 'electron'

interface MenuActions {
  checkForUpdates(): void
  /** The maker's. */
  website: string
}

/** Every entry but ours is the shell's own, with the label and the keys that this system's users know. */
export function installAppMenu({ checkForUpdates, website }: MenuActions): void {
  const isMac = process.platform === 'darwin'
  // The shell hands a click the entry, the window and the event: none of the action's business.
  const updates: MenuItemConstructorOptions = { label: 'Check for Updates…', click: () => checkForUpdates() }
  const separator: MenuItemConstructorOptions = { type: 'separator' }

  const application: MenuItemConstructorOptions = {
    label: app.name,
    submenu: [
      { role: 'about' },
      updates,
      separator,
      { role: 'services' },
      separator,
      { role: 'hide' },
      { role: 'hideOthers' },
      { role: 'unhide' },
      separator,
      { role: 'quit' },
    ],
  }
  const view: MenuItemConstructorOptions = app.isPackaged
    ? {
        // The shell's own has a reload, which a stray shortcut would run in the middle of a show.
        label: 'View',
        submenu: [
          { role: 'resetZoom' },
          { role: 'zoomIn' },
          { role: 'zoomOut' },
          separator,
          { role: 'togglefullscreen' },
        ],
      }
    : { role: 'viewMenu' }
  // Its usual shortcut, Ctrl+W, would close the application on a PC: in the middle of a show, without a question.
  const close: MenuItemConstructorOptions = { label: 'Close', click: (_entry, window) => window?.close() }
  const window: MenuItemConstructorOptions = isMac
    ? { role: 'windowMenu' }
    : { label: 'Window', submenu: [{ role: 'minimize' }, { role: 'zoom' }, close] }
  const help: MenuItemConstructorOptions = {
    role: 'help',
    submenu: [
      { label: 'Tessmoor Website', click: () => void shell.openExternal(website).catch(() => {}) },
      ...(isMac ? [] : [updates]),
    ],
  }

  Menu.setApplicationMenu(
    Menu.buildFromTemplate([isMac ? application : { role: 'fileMenu' }, { role: 'editMenu' }, view, window, help]),
  )
}
