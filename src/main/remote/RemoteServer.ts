import type { LogEntry } from '../../shared/domain/logs'
import type { RemoteConfigRequest, RemoteDeviceInfo, RemoteStatus } from '../../shared/ipc/records'
import type { Unsubscribe } from '../../shared/ipc/results'
import { cleanDeviceName, type HostKind, hostKindOf } from '../../shared/ipc/tabletProtocol'
import type { RemoteConfig, RemoteDevice } from '../../shared/schemas/remote'
import { Emitter } from '../../shared/utils/Emitter'
import type { IpcRouter } from '../ipc/registerIpc'
import type { CategoryLogger } from '../logging/Logger'
import { TaskChain } from '../services/TaskChain'
import { ConnectedTablets, type ConnectedTabletsDeps } from './ConnectedTablets'
import { isOwnHost } from './isOwnHost'
import { uniqueDeviceName } from './PairingDesk'
import { createPageServer } from './pageServer'
import { RemoteSettings, withDevice, withoutDevice } from './RemoteSettings'
import { rateLimited } from './rateLimited'

export interface RemoteServerDeps
  extends Pick<
    ConnectedTabletsDeps,
    'log' | 'profiles' | 'meters' | 'getValue' | 'approve' | 'macName' | 'appVersion'
  > {
  loadConfig(): Promise<RemoteConfig | undefined>
  saveConfig(config: RemoteConfig): Promise<void>
  rendererDir: string
  /** In lower case: further names under which tablets may reach this computer. */
  hostNames?(): readonly string[]
  /** The computer's IPv4 addresses. */
  localAddresses(): readonly string[]
  /** Tells the network of the server on that port; yields what ends it. */
  advertise?(port: number): () => void
  bindHost?: string
  /** The wall clock. */
  now?(): number
  platform?: string
}

/**
 * Lets browsers on the network run the application's pages. Each is paired once, works as one of the profile's users,
 * and reaches the same handlers as the computer's own windows, with that user's rights.
 */
export class RemoteServer {
  readonly #deps: RemoteServerDeps
  readonly #hostKind: HostKind
  readonly #warnOfStranger: CategoryLogger['warn']
  readonly #settings: RemoteSettings
  readonly #tablets: ConnectedTablets
  readonly #servePage: ReturnType<typeof createPageServer>
  readonly #statuses = new Emitter<RemoteStatus>()
  /** Starting, stopping and moving to another port, one after another. */
  readonly #changes = new TaskChain()
  #stopListening: (() => Promise<void>) | undefined
  #stopAnnouncing: (() => void) | undefined
  #startError: string | undefined
  #isDisposed = false

  constructor(deps: RemoteServerDeps) {
    const { log, rendererDir } = deps
    const hostKind = hostKindOf(deps.platform ?? process.platform)
    this.#deps = deps
    this.#hostKind = hostKind
    this.#warnOfStranger = rateLimited(log.warn)
    this.#settings = new RemoteSettings({ ...deps, onLoaded: () => this.#emitStatus() })
    this.#tablets = new ConnectedTablets({
      ...deps,
      hostKind,
      settings: this.#settings,
      now: deps.now ?? Date.now,
      warnOfStranger: this.#warnOfStranger,
      onChanged: () => this.#emitStatus(),
      onUnpair: (device) => {
        this.revoke(device.id).catch((err) => log.warn('Could not save tablet settings', { err }))
      },
    })
    this.#servePage = createPageServer({
      rendererDir,
      hostKind,
      isOwnHost: (host) => this.#isOwnHost(host),
      parcelFor: (path, connection) => this.#tablets.parcelFor(path, connection),
      log,
    })
  }

  /** The handlers that tablets' calls run through, and the events for them. */
  attachRouter(router: IpcRouter): void {
    this.#tablets.attachRouter(router)
  }

  /** Once it is known what this computer is called. */
  async start(): Promise<void> {
    await this.#changes.run(async () => {
      await this.#settings.load()
      // The engineer may have turned tablets on already.
      if (this.#settings.current.enabled && !this.#stopListening) await this.#listen()
    })
  }

  async dispose(): Promise<void> {
    this.#isDisposed = true
    this.#tablets.dispose()
    const close = () => this.#close(`Corvane on the ${this.#hostKind} has quit`)
    // At once, since the application doesn't wait; and again for what is just starting.
    await close()
    await this.#changes.run(close)
  }

  getStatus(): RemoteStatus {
    const { enabled, port, devices } = this.#settings.current
    return {
      enabled,
      port,
      running: this.#stopListening !== undefined,
      ...(this.#startError !== undefined && { error: this.#startError }),
      urls: enabled ? this.#deps.localAddresses().map((address) => `http://${address}:${port}`) : [],
      devices: devices.map((device) => this.#describe(device)),
    }
  }

  onStatus(listener: (status: RemoteStatus) => void): Unsubscribe {
    return this.#statuses.on(listener)
  }

  /** Asking again for what is set already tries a port again that was taken. */
  setConfig({ enabled, port }: RemoteConfigRequest): Promise<RemoteStatus> {
    return this.#changes.run(async () => {
      await this.#settings.load()
      if (this.#isDisposed) return this.getStatus()
      const before = this.#settings.current
      const isRunning = this.#stopListening !== undefined
      const isSame = before.enabled === enabled && before.port === port && enabled === isRunning
      await this.#settings.change((config) => ({ ...config, enabled, port }))
      if (!isSame) {
        const { log } = this.#deps
        await this.#close(
          enabled
            ? `The ${this.#hostKind} changed the tablet address`
            : `Tablets were turned off on the ${this.#hostKind}`,
        )
        if (enabled) await this.#listen()
        log.info(enabled ? 'Tablet remote on' : 'Tablet remote off', { port })
      }
      return this.#emitStatus()
    })
  }

  /** Holds at once, on a tablet that is connected too. */
  async rename(deviceId: string, name: string): Promise<RemoteStatus> {
    await this.#settings.change((config) => {
      const others = config.devices.filter(({ id }) => id !== deviceId)
      return withDevice(deviceId, { name: uniqueDeviceName(cleanDeviceName(name), others) })(config)
    })
    return this.#emitStatus()
  }

  /** Forgets a paired tablet, which loses its rights at once. */
  async revoke(deviceId: string): Promise<RemoteStatus> {
    await this.#settings.load()
    const device = this.#settings.device(deviceId)
    if (device) {
      await this.#settings.change(withoutDevice(deviceId))
      this.#tablets.expel(deviceId, `This tablet was removed on the ${this.#hostKind}.`)
      this.#deps.log.info('Tablet removed', { device: device.name })
    }
    return this.#emitStatus()
  }

  /** To the tablets whose user may read the log. */
  broadcastLogs(entries: readonly LogEntry[]): void {
    this.#tablets.broadcastLogs(entries)
  }

  async #listen(): Promise<void> {
    if (this.#isDisposed) return
    const { advertise, bindHost = '0.0.0.0', log } = this.#deps
    const { port } = this.#settings.current
    this.#startError = undefined
    try {
      // Only now: its libraries would take a tenth of the application's start.
      const { listenForTablets } = await import('./tabletListener')
      this.#stopListening = await listenForTablets({
        port,
        bindHost,
        log,
        servePage: this.#servePage,
        isOwnHost: (host) => this.#isOwnHost(host),
        onTablet: (socket) => this.#tablets.greet(socket),
        warnOfStranger: this.#warnOfStranger,
      })
    } catch (err) {
      this.#startError = explain(err, port, this.#hostKind)
      log.warn('Tablet remote could not start', { port, err })
      this.#emitStatus()
      return
    }
    try {
      this.#stopAnnouncing = advertise?.(port)
    } catch (err) {
      log.warn('Could not announce the tablet remote on the network', { err })
    }
    log.info('Tablet remote listening', { port })
    this.#emitStatus()
  }

  /** Done when the last tablet has gone. */
  async #close(reason: string): Promise<void> {
    const stopListening = this.#stopListening
    this.#stopListening = undefined
    this.#stopAnnouncing?.()
    this.#stopAnnouncing = undefined
    this.#tablets.sendAway(reason)
    await stopListening?.()
  }

  #isOwnHost(host: string | undefined): boolean {
    const { hostNames, macName } = this.#deps
    const name = macName().toLowerCase()
    return isOwnHost(host, [name, `${name}.local`, ...(hostNames?.() ?? [])])
  }

  #describe({ id, name, pairedAt, lastSeenAt }: RemoteDevice): RemoteDeviceInfo {
    return {
      id,
      name,
      pairedAt,
      ...(lastSeenAt !== undefined && { lastSeenAt }),
      ...this.#tablets.describe(id),
    }
  }

  #emitStatus(): RemoteStatus {
    const status = this.getStatus()
    this.#statuses.emit(status)
    return status
  }
}

function explain(err: unknown, port: number, hostKind: HostKind): string {
  const { code, message } = err as NodeJS.ErrnoException
  if (code === 'EADDRINUSE') return `Port ${port} is already in use on this ${hostKind}: choose another`
  return `Could not start: ${message}`
}
