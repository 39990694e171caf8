/*
 * Starts the main process in one pass. Storage and notices come first, then the profiles, whose
 * rights and preferences the desk's services look up while they work, then the devices, the
 * windows, the assistant and the tablets. registerIpc takes these in and gives back the router
 * that the tablet server is joined to afterwards. The main window opens once the calls and the
 * clean-up on quitting are in place. What may be slow or may fail, from the linked desk to the
 * first connection, is started last and isn't waited for.
 */
import { join } from 'node:path'
import {
  app,
  BrowserWindow,
  ipcMain,
  MessageChannelMain,
  powerMonitor,
  powerSaveBlocker,
  session,
  shell,
  utilityProcess,
} from 'electron'
import { UPDATE_SITE } from '../shared/buildConstants'
import { isFirstReading, liveSerial } from '../shared/domain/connection'
import { labelBesideLinked } from '../shared/domain/linkedDesk'
import { IPC_CHANNELS } from '../shared/ipc/operations'
import { hasCapability } from '../shared/permissions/permissions'
import type { Profile } from '../shared/schemas/profile'
import { shownDeckPageSchema, streamDeckConfigSchema } from '../shared/schemas/streamDeck'
import { createAssistant } from './assistant'
import { createAudioRouter } from './audioRouter'
import { planAutoConnection } from './autoConnect'
import type { Folders } from './claimFolders'
import { createConsoleServices } from './consoleServices'
import { callerHand, callerLife, logSource, OWN_WINDOW, policyForCall } from './ipc/callContext'
import { registerIpc } from './ipc/registerIpc'
import { sendToWindows } from './ipc/sendToWindows'
import { keepAwake } from './keepAwake'
import { BroadcastSink } from './logging/BroadcastSink'
import { createWindows } from './pageWindows'
import { createAppPaths } from './persistence/appPaths'
import { collectDocumentNotices } from './persistence/documentNotices'
import { JsonFileStore } from './persistence/JsonFileStore'
import { ProfileRepository } from './persistence/ProfileRepository'
import { discoverWingConsoles } from './protocol/wing/discovery'
import { cleanUpOnQuit } from './quit'
import { rememberConsoles, takeConsoleAlong } from './rememberConsoles'
import { ProfileService } from './services/ProfileService'
import { createSoftwareUpdates } from './softwareUpdates'
import type { Logging } from './startLogging'
import { createCanvasKeyRenderer } from './streamdeck/keyImages'
import { StreamDeckService } from './streamdeck/StreamDeckService'
import { createUsbDeckProvider } from './streamdeck/usbDecks'
import { createTabletServer } from './tablets'
import { watchForSleep } from './watchForSleep'
import { fileDialogs } from './windows/fileDialogs'
import { applySessionHardening } from './windows/hardening'
import { installAppMenu } from './windows/menu'
import { refuseDownloads, runsInBackground } from './windows/outOfSight'

/** Builds every service, joins them, and opens the main window. Nothing else knows the concrete classes. */
export async function bootstrap({ logger, ring, folder: logDir }: Logging, folders: Folders): Promise<void> {
  const log = logger.child('app')
  const isDevelopment = !app.isPackaged
  const appInfo = {
    name: app.getName(),
    version: app.getVersion(),
    platform: process.platform,
    runtime: process.versions.electron ?? '',
    userDataPath: folders.documents,
  }
  log.info('Starting Corvane', { version: appInfo.version, runtime: appInfo.runtime })

  const paths = createAppPaths(appInfo.userDataPath, logDir)
  const inData = (name: string) => join(paths.root, name)
  // Made ahead of the store, which reports to it what it sets aside and what it has trouble with.
  const notices = collectDocumentNotices(paths.root)
  // This obstacle was found while the folders were claimed, before there was a store that could
  // have reported it.
  if (folders.obstacle !== undefined) notices.troubles.onUnsaved(paths.root, folders.obstacle)
  const store = new JsonFileStore(logger.child('persistence'), Date.now, notices.noteSetAside, notices.troubles)

  const profiles = new ProfileService(
    new ProfileRepository(store, paths.profiles, paths.appState),
    fileDialogs,
    logger.child('persistence'),
    appInfo.version,
  )
  // Used twice: for the log level right away, and at the very end for the choice of the console to
  // connect to.
  const firstProfile = await profiles.init()
  const applyLogLevel = ({ preferences: { logLevel, logOscTraffic } }: Profile) =>
    // OSC messages are entries of the lowest level: whoever asks for them would find none of them in the log.
    logger.setLevel(isDevelopment || logOscTraffic ? 'debug' : logLevel)
  // The first profile is applied directly; the listener on the next line takes care of later ones.
  applyLogLevel(firstProfile)
  profiles.onChanged(applyLogLevel)
  const policy = policyForCall(() => profiles.activePolicy())

  const built = join(app.getAppPath(), 'out')
  const desk = createConsoleServices({
    store,
    paths,
    logger,
    policy,
    caller: callerLife,
    hand: callerHand,
    preferences: () => profiles.getActive().preferences,
    // Where nobody at the computer may connect, a pulled plug would end the show for good.
    autoReturn: () =>
      profiles.getActive().preferences.autoReconnectLost ||
      !hasCapability(profiles.activePolicy(), 'connection.manage'),
    // The emulator is a process of its own, and this function is called when its service wants
    // one: nothing is forked here at the start.
    forkEmulator: () => utilityProcess.fork(join(built, 'main/emulator.cjs'), [], { serviceName: 'WING emulator' }),
  })
  const { cache, connection, library, linked, params } = desk
  // While the computer sleeps, no release of a button could reach the console, so whatever is held
  // is let go beforehand. After waking, the resync makes up for what was missed.
  powerMonitor.on('suspend', () => desk.buttons.letGoOfAll())
  powerMonitor.on('resume', () => connection.resync('computer woke'))
  connection.onState(keepAwake(powerSaveBlocker))
  // The second function tells whether the call at work came from somewhere other than the
  // computer's own window.
  connection.onState(rememberConsoles(profiles, () => logSource() !== OWN_WINDOW))
  profiles.onChanged(takeConsoleAlong(profiles, () => connection.getState()))
  const audioRouter = createAudioRouter(store, paths.root, log)
  const streamDeck = new StreamDeckService({
    provider: createUsbDeckProvider(),
    render: createCanvasKeyRenderer(),
    loadConfig: () => store.readOptional(inData('streamdeck.json'), streamDeckConfigSchema),
    saveConfig: (config) => store.write(inData('streamdeck.json'), config),
    // The page is stored inside an object, as savePage writes it, and is unwrapped here; without a
    // file there is no page.
    loadPage: async () => (await store.readOptional(inData('streamdeck-page.json'), shownDeckPageSchema))?.page,
    savePage: (page) => store.write(inData('streamdeck-page.json'), { page }),
    setParams: (changes) => params.set(changes, false),
    buttons: desk.buttons,
    isDeskLocked: () => isFirstReading(connection.getState()),
    getValues: () => cache, // never a copy: a deck looks things up 60 times a second among 11,000 values
    onBatch: (listener) => cache.onBatch(listener),
    library,
    desk: {
      isAway: () => liveSerial(connection.getState()) === undefined,
      label: () => labelBesideLinked(linked.getState().settings),
      onChange: (listener) => {
        // The label depends on the linked desk and the presence on the main one, so one listener
        // hears of both. The returned function has to end both subscriptions, or a stopped deck
        // would go on being called.
        const stops = [connection.onState(listener), linked.onState(listener)]
        return () => {
          for (const stop of stops) stop()
        }
      },
    },
    log,
  })

  // Has to be finished before the calls are registered: registerIpc needs isTrustedSender, and the
  // tablet server needs the windows and the folder of the pages.
  const { windows, places, isTrustedSender, rendererDir } = await createWindows({
    store,
    file: inData('window-state.json'),
    folder: paths.root,
    built,
    log,
  })
  const { updates, dialogs, installPending } = createSoftwareUpdates({
    showWindow: () => windows.showMain(),
    logDir,
    log,
  })
  const ai = createAssistant({ folder: paths.root, desk, profiles, policy, log: logger.child('user') })
  const tablets = createTabletServer({
    store,
    file: inData('remote.json'),
    profiles,
    meters: desk.meters,
    getValue: (key) => cache.get(key),
    windows,
    rendererDir,
    log: logger.child('connection'),
    tell: notices.tell,
  })
  // Asked anew at each use, since windows come and go while the application runs.
  const openWindows = () => BrowserWindow.getAllWindows()
  // The desk's services are spread in first, so a property below would win over one of theirs with
  // the same name.
  const router = registerIpc(
    {
      ...desk,
      ai,
      appInfo,
      audioRouter,
      caller: logSource,
      createMessageChannel: () => new MessageChannelMain(),
      discover: (timeoutMs) => discoverWingConsoles(logger.child('connection'), timeoutMs),
      fileDialogs,
      hasJustWoken: watchForSleep(),
      isTrustedSender,
      logDir,
      logger,
      messages: ipcMain,
      notices,
      openPath: (path) => shell.openPath(path),
      policy,
      profiles,
      remote: tablets.remote,
      ring,
      runUpdate: dialogs.runUpdateFlow,
      streamDeck,
      updates,
    },
    openWindows,
  )
  // The two need each other: registerIpc takes tablets.remote, and the remote side needs the
  // router that registerIpc returns. So they are joined in a second step.
  tablets.remote.attachRouter(router)
  logger.addSink(
    new BroadcastSink((entries) => {
      // Tablets get the batch before the check below, which concerns the computer's own windows
      // and mustn't hold anything back from the tablets.
      tablets.remote.broadcastLogs(entries)
      // The computer's own user: a batch may leave while a tablet's call runs.
      if (!hasCapability(profiles.activePolicy(), 'logs.view')) return
      for (const entry of entries) sendToWindows(openWindows(), IPC_CHANNELS.logEntry, entry)
    }),
  )

  // The session's rules and the refusal of downloads have to stand before the first page loads,
  // hence ahead of openMain.
  applySessionHardening(isDevelopment)
  if (runsInBackground()) refuseDownloads(session.defaultSession, log.warn)
  if (isDevelopment) app.dock?.setIcon(join(rendererDir, 'icon.png'))
  installAppMenu({ checkForUpdates: dialogs.checkForUpdatesManually, website: UPDATE_SITE })
  // Registered before the window opens and before anything starts in the background, so that
  // quitting during the start is covered too.
  cleanUpOnQuit(app, { desk, installPending, remote: tablets.remote, audioRouter, streamDeck, places, store, logger })
  const window = windows.openMain()
  // Electron raises this in the running copy when somebody starts a second one that fails to get
  // the lock.
  app.on('second-instance', () => windows.showMain())
  // On a Mac the application can run on without a window; a click on its dock icon comes in here.
  app.on('activate', () => windows.openMain())

  // A failure ends up in the log under the given name and keeps none of the others from starting.
  const inBackground = (what: string, work: Promise<unknown>) =>
    void work.catch((err) => log.error(`${what} could not start`, { err }))
  inBackground('The linked desk', linked.init())
  inBackground('The audio router', audioRouter.init())
  // Loading its native library would hold up what the first page asks for.
  const firstPage = new Promise<void>((settled) => window.once('ready-to-show', settled).once('closed', settled))
  // A window that is closed before its page is ready settles firstPage as well, so the deck
  // doesn't wait for good.
  inBackground(
    'The Stream Deck',
    firstPage.then(() => streamDeck.start()),
  )
  inBackground('The tablet server', tablets.start())
  // Goes by the profile loaded at the start. With no connection flagged and autoConnectLast off
  // there is no plan, and the application starts unconnected.
  const first = planAutoConnection(firstProfile)
  if (first) {
    log.info('Auto-connecting', { host: first.target.host, reason: first.reason })
    inBackground('The connection', desk.connectTo(first.target))
  }
}
