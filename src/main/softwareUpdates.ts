import { basename, join } from 'node:path'
import { app, BrowserWindow, dialog, net, shell } from 'electron'
import type { CategoryLogger } from './logging/Logger'
import { clearStaleStaged, macAppBundle } from './updates/appBundle'
import { launchHelper } from './updates/launchHelper'
import { machineArch } from './updates/pickInstaller'
import { prepareUpdate } from './updates/prepareUpdate'
import { type UpdateDeps, UpdateService } from './updates/UpdateService'
import { createUpdateDialogs } from './updates/updateDialogs'
import { netDownload, netFetchJson } from './updates/updateNet'

const fetch = (url: string, options: { signal: AbortSignal }) => net.fetch(url, options)

interface SoftwareUpdatesDeps {
  /** For a question while none is open. */
  showWindow(): BrowserWindow
  logDir: string
  log: CategoryLogger
}

/** Newer versions of the application: how it learns of them, asks about them, and installs one as it quits. */
export function createSoftwareUpdates({ showWindow, logDir, log }: SoftwareUpdatesDeps) {
  const isPackagedOnMac = app.isPackaged && process.platform === 'darwin'
  const updates = new UpdateService({
    version: app.getVersion(),
    platform: process.platform,
    arch: machineArch(app.runningUnderARM64Translation),
    fetchJson: (url, timeoutMs) => netFetchJson(fetch, url, timeoutMs),
    openExternal: (url) => shell.openExternal(url),
    ...(isPackagedOnMac && { installer: createInstaller(macAppBundle(process.execPath)) }),
    log,
  })
  const dialogs = createUpdateDialogs({
    updates,
    ask: async (box) => {
      // Never without a window: a Mac would let nothing else happen until somebody answers.
      const window = BrowserWindow.getFocusedWindow() ?? BrowserWindow.getAllWindows()[0] ?? showWindow()
      const options = { ...box, defaultId: 0, cancelId: box.buttons.length - 1, noLink: true }
      return (await dialog.showMessageBox(window, options)).response === 0
    },
    revealFile: (path) => shell.showItemInFolder(path),
    quit: () => app.quit(),
  })

  // A copy with data of its own runs beside the one whose update may be waiting there.
  if (isPackagedOnMac && !process.env.CORVANE_USER_DATA) void clearStaleStaged(macAppBundle(process.execPath))
  if (app.isPackaged && process.env.CORVANE_UPDATE_CHECK !== '0') {
    app.on('will-quit', updates.start(dialogs.showLaunchUpdateDialog))
  }

  const installPending = () => {
    const pending = updates.takePendingInstall()
    if (!pending) return
    const { prepared, relaunch } = pending
    const launched = launchHelper(prepared, { relaunch, logDir })
    log.info('Installing update as Corvane quits', { version: prepared.version, relaunch, launched })
  }
  return { updates, dialogs, installPending }
}

const createInstaller = (appPath: string): NonNullable<UpdateDeps['installer']> => ({
  download: async (url, filename, onProgress) => {
    const file = join(app.getPath('downloads'), basename(filename))
    await netDownload(fetch, url, file, onProgress)
    return file
  },
  prepare: (file) => prepareUpdate(file, { appPath, currentVersion: app.getVersion() }),
})
