import type { ConsoleServices } from './consoleServices'
import type { Logger } from './logging/Logger'
import type { JsonFileStore } from './persistence/JsonFileStore'
import type { RemoteServer } from './remote/RemoteServer'
import type { AudioRouterService } from './services/AudioRouterService'
import type { ConsoleSetter } from './services/ConsoleSetter'
import type { StreamDeckService } from './streamdeck/StreamDeckService'
import type { WindowStateStore } from './windows/WindowStateStore'

/** A device or a console that doesn't let go holds up the engineer no longer than this. */
const LIMIT_MS = 2000
/** What is left of it is for a proper end of the link. */
const SCENE_LIMIT_MS = 1500

/** The part of the application shell that is needed here. */
interface QuittingApp {
  on(event: 'will-quit', listener: (event: { preventDefault(): void }) => void): unknown
  on(event: 'browser-window-created', listener: (event: unknown, window: EndingWindow) => void): unknown
  /** Another copy was started, and has ended because this one runs; or somebody has clicked on a Mac's Dock icon. */
  once(event: 'second-instance' | 'activate', listener: () => void): unknown
  removeAllListeners(event: 'second-instance' | 'activate'): unknown
  quit(): void
  /** Starts the application again once it has ended. */
  relaunch(): void
}

interface EndingWindow {
  /** A PC shuts down or logs its user off: it ends the application soon, without a quit. */
  once(event: 'session-end', listener: () => void): unknown
}

export interface CleanUpDeps {
  desk: Pick<ConsoleServices, 'buttons' | 'connection' | 'emulator' | 'library' | 'linked' | 'meters'> & {
    setter: Pick<ConsoleSetter, 'settled'>
  }
  remote: Pick<RemoteServer, 'dispose'>
  /** Starts what installs an update once this process has ended. */
  installPending: () => void
  audioRouter: Pick<AudioRouterService, 'dispose'>
  streamDeck: Pick<StreamDeckService, 'dispose'>
  places: Pick<WindowStateStore, 'flush'>
  store: Pick<JsonFileStore, 'flush'>
  logger: Pick<Logger, 'child' | 'flush'>
}

/**
 * Lets go of everything once every window has closed: until then the quit can still be called off, and the console must
 * stay connected. The application ends when that is done, however often it is asked to quit meanwhile.
 */
export function cleanUpOnQuit(app: QuittingApp, deps: CleanUpDeps): void {
  let stage: 'at work' | 'cleaning up' | 'clean' = 'at work'
  const begin = () => {
    if (stage !== 'at work') return
    stage = 'cleaning up'
    reopenAfterwards(app)
    void cleanUp(deps).finally(() => {
      stage = 'clean'
      app.quit()
    })
  }
  app.on('will-quit', (event) => {
    if (stage === 'clean') return
    event.preventDefault()
    begin()
  })
  app.on('browser-window-created', (_event, window) => window.once('session-end', begin))
}

/** Who opens it again so soon would be left with nothing, or with a window that goes at once. */
function reopenAfterwards(app: QuittingApp): void {
  let isWanted = false
  for (const event of ['second-instance', 'activate'] as const) {
    app.removeAllListeners(event)
    app.once(event, () => {
      if (!isWanted) app.relaunch() // each call would open another one
      isWanted = true
    })
  }
}

async function cleanUp({ desk, remote, installPending, audioRouter, streamDeck, places, store, logger }: CleanUpDeps) {
  const log = logger.child('app')
  /** Whatever fails, the rest still has its turn. */
  const attempt = async (step: () => unknown) => {
    try {
      await step()
    } catch (err) {
      log.warn('A part of the application could not end in order', { err })
    }
  }

  void attempt(() => desk.buttons.letGoOfAll()) // before any wait: a PC that shuts down may cut it short
  void attempt(() => remote.dispose())
  void attempt(() => desk.library.dispose())
  void attempt(() => desk.meters.dispose())
  void attempt(() => desk.emulator.dispose())
  void attempt(installPending) // before the wait: nothing that hangs may cost the update
  void attempt(() => audioRouter.dispose())

  const everything = Promise.all([
    attempt(() => streamDeck.dispose()),
    attempt(async () => {
      // Half a scene would stay on the console.
      await Promise.race([desk.setter.settled(), sleep(SCENE_LIMIT_MS)])
      await desk.connection.disconnect()
    }),
    attempt(() => desk.linked.dispose()),
    attempt(() => places.flush()),
    attempt(() => store.flush()),
  ])
  await Promise.race([everything.then(() => logger.flush()), sleep(LIMIT_MS)])
}

const sleep = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))
