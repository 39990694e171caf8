// @ts-check
// What the application gets when it imports `electron`.
import { app } from './runtime/app.mjs'
import { BrowserWindow } from './runtime/BrowserWindow.mjs'
import { dialog } from './runtime/dialog.mjs'
import { ipcMain } from './runtime/ipcMain.mjs'
import { MessageChannelMain } from './runtime/MessageChannelMain.mjs'
import { Menu } from './runtime/menu.mjs'
import { net } from './runtime/net.mjs'
import { safeStorage } from './runtime/safeStorage.mjs'
import { screen } from './runtime/screen.mjs'
import { session } from './runtime/session.mjs'
import { shell } from './runtime/shell.mjs'
import { powerMonitor, powerSaveBlocker, systemPreferences } from './runtime/system.mjs'
import { utilityProcess } from './runtime/utilityProcess.mjs'

/**
 * Serves `import { app } from 'electron'`. Named exports have to be spelled out in the source, so
 * they can't be derived from the default object below.
 */
export {
  app,
  BrowserWindow,
  dialog,
  ipcMain,
  Menu,
  MessageChannelMain,
  net,
  powerMonitor,
  powerSaveBlocker,
  safeStorage,
  screen,
  session,
  shell,
  systemPreferences,
  utilityProcess,
}

/**
 * Serves `import electron from 'electron'`. It holds the same objects as the named exports, so
 * both ways of importing share their state. A new member belongs in both lists, or it is missing
 * for one of them.
 */
export default {
  app,
  BrowserWindow,
  dialog,
  ipcMain,
  Menu,
  MessageChannelMain,
  net,
  powerMonitor,
  powerSaveBlocker,
  safeStorage,
  screen,
  session,
  shell,
  systemPreferences,
  utilityProcess,
}
