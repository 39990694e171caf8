// What the application gets when it imports `electron`.
import { app } from './runtime/app.mjs'
import { BrowserWindow } from './runtime/BrowserWindow.mjs'
import { ipcMain } from './runtime/ipcMain.mjs'
import { MessageChannelMain } from './runtime/MessageChannelMain.mjs'
import { screen } from './runtime/screen.mjs'
import { session } from './runtime/session.mjs'

export { app, BrowserWindow, ipcMain, MessageChannelMain, screen, session }
export default { app, BrowserWindow, ipcMain, MessageChannelMain, screen, session }
