import { join } from 'node:path'
import { app, BrowserWindow } from 'electron'

app.on('window-all-closed', () => app.quit())

await app.whenReady()
const window = new BrowserWindow({
  width: 1600,
  height: 1000,
  show: false,
  backgroundColor: '#0d1014',
  webPreferences: { preload: join(import.meta.dirname, '../bridge/index.cjs') },
})
window.once('ready-to-show', () => window.show())
await window.loadFile(join(import.meta.dirname, '../renderer/index.html'))
