/*
 * Builds the application's console services for a test and starts simulated consoles for them to
 * connect to. Permissions can be switched during the test through `signIn`. Everything is taken
 * down through `onTestFinished`, which runs its callbacks in reverse order: first the consoles
 * stop, then the services are disposed, and the folder goes last, when nothing should write to it
 * any more.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, type TestContext, vi } from 'vitest'
import { SMALL_CONSOLE, startOnFreePorts } from '../../../tools/wing-emulator/startOnFreePorts'
import type { WingEmulator } from '../../../tools/wing-emulator/WingEmulator'
import { DEFAULT_PREFERENCES } from '../../shared/defaults/preferences'
import { ADMIN_POLICY, type PermissionPolicy } from '../../shared/permissions/permissions'
import { createConsoleServices } from '../consoleServices'
import { callerHand, callerLife } from '../ipc/callContext'
import { Logger, nullLogger } from '../logging/Logger'
import { createAppPaths } from '../persistence/appPaths'
import { JsonFileStore } from '../persistence/JsonFileStore'

/**
 * Everything as the application joins it, against simulated consoles over the network. Its files are its own, or those
 * that an earlier run has left in a folder.
 */
export async function desksAtWork({ onTestFinished }: Pick<TestContext, 'onTestFinished'>, left?: string) {
  const folder = left ?? (await mkdtemp(join(tmpdir(), 'corvane-desks-')))
  // A folder that was passed in is removed too. `force` lets a second removal pass when two runs
  // in one test share a folder.
  onTestFinished(() => rm(folder, { recursive: true, force: true, maxRetries: 5 }))
  let policy: PermissionPolicy = ADMIN_POLICY
  const services = createConsoleServices({
    store: new JsonFileStore(nullLogger),
    paths: createAppPaths(folder, folder),
    logger: new Logger({ sinks: [] }),
    caller: callerLife,
    hand: callerHand,
    // Asked anew at each use, so that `signIn` takes effect on services that exist already.
    policy: () => policy,
    preferences: () => DEFAULT_PREFERENCES,
    autoReturn: () => false,
    forkEmulator: () => {
      // A test that would start an emulator process this way fails with a clear reason.
      throw new Error('No emulator is asked for')
    },
  })
  const { connection, library, linked, meters } = services
  onTestFinished(async () => {
    library.dispose()
    meters.dispose()
    await connection.disconnect()
    await linked.dispose()
  })

  return {
    folder,
    services,

    async desk(serial: string, faderDb = 0) {
      // Hides the global `console` inside this method.
      const console = await startOnFreePorts({ serial, topology: SMALL_CONSOLE })
      onTestFinished(() => console.stop())
      // Set before the console is handed out, so a test that connects to it finds this level from
      // the start.
      console.silentSet('/ch/1/fdr', faderDb)
      return console
    },

    signIn(next: PermissionPolicy) {
      policy = next
    },

    // Being connected is not enough: `sync` must be gone as well. The check is repeated for up to
    // 15 seconds, far beyond the one second that `waitFor` allows by default.
    readInFull: () =>
      vi.waitFor(() => {
        const { status, sync } = connection.getState()
        expect({ status, sync }).toEqual({ status: 'connected', sync: undefined })
      }, 15_000),
  }
}

/**
 * The emulator runs on this computer, on ports that differ from run to run, so both must be passed
 * on.
 */
export const addressOf = ({ port, nativePort }: WingEmulator) => ({ host: '127.0.0.1', port, nativePort })
