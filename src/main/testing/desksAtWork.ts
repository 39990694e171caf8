import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, vi } from 'vitest'
import { SMALL_CONSOLE, startOnFreePorts } from '../../../tools/wing-emulator/startOnFreePorts'
import type { WingEmulator } from '../../../tools/wing-emulator/WingEmulator'
import { DEFAULT_PREFERENCES } from '../../shared/defaults/preferences'
import { ADMIN_POLICY } from '../../shared/permissions/permissions'
import { type ConsoleServices, createConsoleServices } from '../consoleServices'
import { callerHand } from '../ipc/callContext'
import { Logger, nullLogger } from '../logging/Logger'
import { createAppPaths } from '../persistence/appPaths'
import { JsonFileStore } from '../persistence/JsonFileStore'

/** Everything as the application joins it, with files of its own, against simulated consoles over the network. */
export function desksAtWork() {
  const at = {} as { folder: string; services: ConsoleServices }
  const consoles: WingEmulator[] = []

  beforeEach(async () => {
    at.folder = await mkdtemp(join(tmpdir(), 'corvane-desks-'))
    at.services = createConsoleServices({
      store: new JsonFileStore(nullLogger),
      paths: createAppPaths(at.folder, at.folder),
      logger: new Logger({ sinks: [] }),
      caller: () => new AbortController().signal,
      hand: callerHand,
      policy: () => ADMIN_POLICY,
      preferences: () => DEFAULT_PREFERENCES,
      forkEmulator: () => {
        throw new Error('No emulator is asked for')
      },
    })
  })

  afterEach(async () => {
    const { connection, library, linked, meters } = at.services
    library.dispose()
    meters.dispose()
    await connection.disconnect()
    await linked.dispose()
    for (const console of consoles.splice(0)) await console.stop()
    await rm(at.folder, { recursive: true })
  })

  return Object.assign(at, {
    async desk(serial: string, faderDb = 0) {
      const console = await startOnFreePorts({ serial, topology: SMALL_CONSOLE })
      consoles.push(console)
      console.silentSet('/ch/1/fdr', faderDb)
      return console
    },

    readInFull: () =>
      vi.waitFor(() => {
        const { status, sync } = at.services.connection.getState()
        expect({ status, sync }).toEqual({ status: 'connected', sync: undefined })
      }, 15_000),
  })
}

export const addressOf = ({ port, nativePort }: WingEmulator) => ({ host: '127.0.0.1', port, nativePort })
