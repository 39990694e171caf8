/*
 * Puts together what the application's windows need: their remembered places, the page they load,
 * its limits and the test of message senders. The places are loaded before the manager is created,
 * and its IPC is registered last. One rule for own pages serves both the windows' limits and the
 * sender test, which the caller gets back as well.
 */
import { join } from 'node:path'
import { app } from 'electron'
import { AI_KEY_PAGE } from '../shared/buildConstants'
import { ownPages } from './ipc/ownPages'
import type { PageMessage } from './ipc/shell'
import type { CategoryLogger } from './logging/Logger'
import type { JsonFileStore } from './persistence/JsonFileStore'
import { isSiteUrl } from './updates/updateSite'
import { keptWorkIn } from './windows/keptWork'
import { WindowManager } from './windows/WindowManager'
import { WindowStateStore, windowStateSchema } from './windows/WindowStateStore'

interface WindowsDeps {
  store: JsonFileStore
  /** Where the windows' places are kept. */
  file: string
  /** Where unsaved work is kept. */
  folder: string
  /** The folder of the built application. */
  built: string
  log: CategoryLogger
}

/** The windows, the memory of their places, and the test of who may speak for them. */
export async function createWindows({ store, file, folder, built, log }: WindowsDeps) {
  // A failed save of the places is logged here and goes no further.
  const places = new WindowStateStore(
    { load: () => store.readOptional(file, windowStateSchema), save: (state) => store.write(file, state) },
    (err) => log.warn('Could not save window positions', { err }),
  )
  await places.init()

  const rendererDir = join(built, 'renderer')
  // A packaged application ignores the variable and uses the built page.
  const rendererUrl = app.isPackaged ? undefined : process.env.ELECTRON_RENDERER_URL
  const isOwnPage = ownPages(rendererDir, rendererUrl)
  // A message may come without a frame; it is then tested as an empty address.
  const isTrustedSender = ({ senderFrame }: PageMessage) => isOwnPage(senderFrame?.url ?? '')
  const windows = new WindowManager({
    base: {
      bridgeScript: join(built, 'bridge/index.cjs'),
      rendererUrl,
      rendererFile: join(rendererDir, 'index.html'),
      icon: join(rendererDir, 'icon.png'),
      limits: { isOwnPage, opensInBrowser: (address) => isSiteUrl(address) || address === AI_KEY_PAGE },
      keptWork: keptWorkIn(folder, store),
      log,
    },
    places,
    isTrustedSender,
  })
  windows.registerIpc()
  return { windows, places, isTrustedSender, rendererDir }
}
