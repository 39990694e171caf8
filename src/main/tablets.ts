/*
 * Joins the tablets' server to the application: its settings file, the active profile, the pairing
 * dialog and the names of this computer. The server gets functions for whatever can change while
 * it runs, and asks them when it needs a value. `start` has to read the computer's names before it
 * starts the server, since the announcement carries one of them.
 */
import { app } from 'electron'
import { remoteConfigSchema } from '../shared/schemas/remote'
import type { CategoryLogger } from './logging/Logger'
import type { JsonFileStore } from './persistence/JsonFileStore'
import { localNetworks } from './protocol/wing/discovery'
import { advertiseTablets } from './remote/announcement'
import { hostOnlyNames, readMacNames } from './remote/macNames'
import { RemoteServer, type RemoteServerDeps } from './remote/RemoteServer'
import type { MeterService } from './services/MeterService'
import type { ProfileService } from './services/ProfileService'
import { approvePairing } from './windows/approvePairing'
import type { WindowManager } from './windows/WindowManager'

interface TabletsDeps {
  store: JsonFileStore
  /** Where its settings are kept. */
  file: string
  profiles: ProfileService
  meters: MeterService
  getValue: RemoteServerDeps['getValue']
  windows: WindowManager
  rendererDir: string
  log: CategoryLogger
  /** For the engineer at the computer. */
  tell(notice: string): void
}

/** The server of the tablets, and its start once it knows what this computer is called. */
export function createTabletServer(deps: TabletsDeps) {
  const { store, file, profiles, meters, getValue, windows, rendererDir, log, tell } = deps
  // Stands in until `start` has read the full names. It is replaced as a whole, so the functions
  // below must read `names` at each call and not keep a copy.
  let names = hostOnlyNames()
  const remote = new RemoteServer({
    log,
    async loadConfig() {
      const config = await store.readOptional(file, remoteConfigSchema)
      if (!config?.enabled || !profiles.isStandIn) return config
      // A new profile has an administrator without a PIN, and every paired tablet would become that one.
      tell(
        `Corvane started with the profile “${profiles.getActive().name}”, since the last one couldn’t be opened. Tablets would work as its users, so they are turned off until you allow them again (Settings → Tablets).`,
      )
      const off = { ...config, enabled: false }
      await store.write(file, off).catch(() => {}) // the store has told of it
      // Returned even if the file could not be written, so the server is given the disabled
      // settings either way.
      return off
    },
    saveConfig: (config) => store.write(file, config),
    profiles,
    meters,
    getValue,
    approve: (request, signal) => {
      // Looked up at each request, since users and their PINs may have changed since the last one.
      // The dialog gets the names of those without a PIN.
      const open = profiles.getActive().users.filter(({ pinHash }) => pinHash === undefined)
      return approvePairing({ ...request, openTo: open.map(({ name }) => name) }, signal, windows.showMain())
    },
    rendererDir,
    macName: () => names.display,
    hostNames: () => names.hosts,
    localAddresses: () =>
      localNetworks()
        .map(({ address }) => address)
        .filter((address) => !address.startsWith('169.254.')),
    advertise: (port) => advertiseTablets({ name: names.display, port, version: app.getVersion() }),
    appVersion: app.getVersion(),
  })
  const start = async () => {
    // If this fails, `start` fails with it and the server is not started.
    names = await readMacNames()
    await remote.start()
  }
  return { remote, start }
}
