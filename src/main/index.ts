import { app, dialog } from 'electron'
import { errorText } from '../shared/utils/errorText'
import { bootstrap } from './bootstrap'
import { claimFolders } from './claimFolders'
import { type Logging, startLogging } from './startLogging'
import { type Note, quietNativeDialogs, runsInBackground, watchForShownWindows } from './windows/outOfSight'

let logging: Logging | undefined

const note: Note = (message, context) =>
  logging ? logging.logger.child('app').warn(message, context) : console.error(message, context)

start().catch(async (err) => {
  console.error('Start-up failed', err)
  logging?.logger.child('app').error('Start-up failed', { err })
  dialog.showErrorBox('Corvane could not start', errorText(err))
  await logging?.logger.flush() // the exit waits for nothing
  app.exit(1)
})

/** Everything before the first `await` has to happen before the application is ready, and in this order. */
async function start() {
  if (runsInBackground()) stayOutOfSight()
  // The copy that runs already is told. This one must not touch its documents.
  const folders = claimFolders(app)
  if (!folders) {
    console.error('Corvane is already open')
    return app.quit()
  }

  logging = startLogging(folders.logs, { isDevelopment: !app.isPackaged })
  app.on('window-all-closed', () => {
    if (process.platform !== 'darwin') app.quit()
  })
  await app.whenReady()
  await bootstrap(logging, folders)
}

function stayOutOfSight() {
  if (process.platform === 'darwin') {
    const hide = () => app.setActivationPolicy('accessory')
    hide()
    app.dock?.hide()
    app.on('will-finish-launching', hide) // launching gives the Dock icon back
  }
  quietNativeDialogs(dialog, note)
  watchForShownWindows(app, note)
}
