import { timingSafeEqual } from 'node:crypto'
import type { LogEntry } from '../../shared/domain/logs'
import { IPC_CHANNELS } from '../../shared/ipc/operations'
import type { RemoteConfigRequest, RemoteDeviceInfo, RemoteStatus } from '../../shared/ipc/records'
import type { Unsubscribe } from '../../shared/ipc/results'
import { REMOTE_FORWARDED_EVENTS } from '../../shared/ipc/tabletAccess'
import {
  type ClientMessage,
  cleanDeviceName,
  type HostKind,
  hostKindOf,
  type RemoteWelcome,
} from '../../shared/ipc/tabletProtocol'
import { hasCapability } from '../../shared/permissions/permissions'
import type { RemoteConfig, RemoteDevice } from '../../shared/schemas/remote'
import { Emitter } from '../../shared/utils/Emitter'
import type { IpcRouter } from '../ipc/registerIpc'
import type { CategoryLogger } from '../logging/Logger'
import type { ProfileService } from '../services/ProfileService'
import { TaskChain } from '../services/TaskChain'
import { isOwnHost } from './isOwnHost'
import { hashToken, PairingDesk, type PairingDeskDeps, uniqueDeviceName } from './PairingDesk'
import { createPageServer } from './pageServer'
import { RemoteSettings, withDevice, withoutDevice } from './RemoteSettings'
import { rateLimited } from './rateLimited'
import { sharingSnapshot } from './sharingSnapshot'
import { TabletSession, type TabletSessionDeps } from './TabletSession'
import type { TabletSocket } from './TabletSocket'
import { writeOnce } from './writtenJson'

const HELLO_TIMEOUT_MS = 10_000
/** Open pages, and links that a bad network has left behind. With any number, one tablet could take the others' places. */
const SESSIONS_OF_ONE = 10
/** After a restart all tablets of a venue come back at once. One that comes and goes without end must not fill the log. */
const LINK_LINES_PER_MINUTE = 100

/** What every tablet reads of the console as it opens. */
const READ_BY_ALL: readonly string[] = [IPC_CHANNELS.getDescriptors, IPC_CHANNELS.getSnapshot]

export interface RemoteServerDeps {
  log: CategoryLogger
  loadConfig(): Promise<RemoteConfig | undefined>
  saveConfig(config: RemoteConfig): Promise<void>
  profiles: Pick<ProfileService, 'getActive' | 'forRenderer' | 'checkUser' | 'defaultUserId' | 'onChanged'>
  meters: TabletSessionDeps['meters']
  approve: PairingDeskDeps['approve']
  rendererDir: string
  macName(): string
  /** In lower case: further names under which tablets may reach this computer. */
  hostNames?(): readonly string[]
  /** The computer's IPv4 addresses. */
  localAddresses(): readonly string[]
  appVersion: string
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
  readonly #now: () => number
  readonly #warnOfStranger: CategoryLogger['warn']
  readonly #tellOfLink: CategoryLogger['info']
  readonly #settings: RemoteSettings
  readonly #pairing: PairingDesk
  readonly #sessionDeps: TabletSessionDeps
  readonly #servePage: ReturnType<typeof createPageServer>
  readonly #statuses = new Emitter<RemoteStatus>()
  /** Starting, stopping and moving to another port, one after another. */
  readonly #changes = new TaskChain()
  readonly #sockets = new Set<TabletSocket>()
  readonly #sessions = new Set<TabletSession>()
  readonly #stops: Unsubscribe[]
  #router: IpcRouter | undefined
  #stopListening: (() => Promise<void>) | undefined
  #stopAnnouncing: (() => void) | undefined
  #startError: string | undefined
  #isDisposed = false

  constructor(deps: RemoteServerDeps) {
    const { appVersion, approve, log, meters, profiles, rendererDir } = deps
    const hostKind = hostKindOf(deps.platform ?? process.platform)
    const welcome = (device: RemoteDevice) => this.#welcome(device)
    this.#deps = deps
    this.#hostKind = hostKind
    this.#now = deps.now ?? Date.now
    this.#warnOfStranger = rateLimited(log.warn)
    this.#tellOfLink = rateLimited(log.info, LINK_LINES_PER_MINUTE)
    this.#settings = new RemoteSettings({ ...deps, onLoaded: () => this.#emitStatus() })
    const settings = this.#settings
    this.#pairing = new PairingDesk({ approve, hostKind, log, now: this.#now, settings, welcome })
    this.#servePage = createPageServer({
      rendererDir,
      hostKind,
      isOwnHost: (host) => this.#isOwnHost(host),
      parcelFor: (path, connection) => {
        for (const socket of this.#sockets) {
          const parcel = socket.parcelFor(path, connection)
          if (parcel) return parcel
        }
        return undefined
      },
      log,
    })
    this.#sessionDeps = {
      appVersion,
      hostKind,
      log,
      meters,
      profiles,
      settings,
      welcome,
      router: () => this.#router,
      writeProfile: writeOnce((profile) => {
        const { activeUserId: _, ...shared } = profiles.forRenderer(profile)
        return JSON.stringify(shared).slice(1)
      }),
      writers: new Map(READ_BY_ALL.map((channel) => [channel, writeOnce(JSON.stringify)])),
      onSignedIn: () => this.#emitStatus(),
      onUnpair: (device) => {
        this.revoke(device.id).catch((err) => log.warn('Could not save tablet settings', { err }))
      },
    }
    // Before the pages' own subscriptions, so that nobody is sent a profile that he has just lost.
    this.#stops = [profiles.onChanged(() => this.#onProfileChanged())]
  }

  /** The handlers that tablets' calls run through, and the events for them. */
  attachRouter(router: IpcRouter): void {
    this.#router = sharingSnapshot(router)
    this.#stops.push(this.#router.onBroadcast((channel, payload) => this.#forward(channel, payload)))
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
    for (const stop of this.#stops.splice(0)) stop()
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
      for (const session of this.#sessions) {
        if (session.device.id !== deviceId) continue
        session.socket.deny(`This tablet was removed on the ${this.#hostKind}.`, { forget: true })
      }
      this.#deps.log.info('Tablet removed', { device: device.name })
    }
    return this.#emitStatus()
  }

  /** To the tablets whose user may read the log. */
  broadcastLogs(entries: readonly LogEntry[]): void {
    const readers = [...this.#sessions].filter(({ policy }) => hasCapability(policy(), 'logs.view'))
    if (readers.length === 0) return
    for (const entry of entries) sendEvent(readers, IPC_CHANNELS.logEntry, entry)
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
        onTablet: (socket) => this.#greet(socket),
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

    const sessions = [...this.#sessions]
    this.#sessions.clear()
    for (const session of sessions) this.#leave(session)
    for (const socket of this.#sockets) socket.deny(reason)
    if (sessions.length > 0) {
      const count = new Set(sessions.map(({ device }) => device.id)).size
      this.#deps.log.info('Tablets disconnected', { count, reason })
      this.#emitStatus()
    }
    await stopListening?.()
  }

  #isOwnHost(host: string | undefined): boolean {
    const { hostNames, macName } = this.#deps
    const name = macName().toLowerCase()
    return isOwnHost(host, [name, `${name}.local`, ...(hostNames?.() ?? [])])
  }

  /** The first word of a tablet decides: one that is paired says so, a new one asks to be. */
  #greet(socket: TabletSocket): void {
    const timeout = setTimeout(() => socket.deny('No greeting'), HELLO_TIMEOUT_MS)
    this.#sockets.add(socket)
    const stopWaiting = socket.onMessage((message) => {
      if (message.t !== 'hello' && message.t !== 'pair') return
      clearTimeout(timeout)
      stopWaiting()
      if (message.t === 'hello') this.#welcomeBack(socket, message)
      else void this.#pair(socket, message)
    })
    socket.onEnd(() => {
      clearTimeout(timeout)
      this.#sockets.delete(socket)
    })
  }

  #welcomeBack(socket: TabletSocket, { token }: Extract<ClientMessage, { t: 'hello' }>): void {
    const presented = Buffer.from(hashToken(token))
    const device = this.#settings.current.devices.find(({ tokenHash }) =>
      timingSafeEqual(Buffer.from(tokenHash), presented),
    )
    if (device) {
      socket.send({ t: 'ready', ...this.#welcome(device) })
      this.#open(socket, device)
      return
    }
    this.#warnOfStranger('Tablet with an unknown token refused', { address: socket.address })
    socket.deny(`This tablet is not paired with ${this.#deps.macName()}. Pair it again.`, { forget: true })
  }

  async #pair(socket: TabletSocket, { deviceName }: Extract<ClientMessage, { t: 'pair' }>): Promise<void> {
    const device = await this.#pairing.pair(socket, deviceName)
    if (device) this.#open(socket, device)
  }

  #open(socket: TabletSocket, device: RemoteDevice): void {
    socket.letIn()
    const earlier = [...this.#sessions].filter((session) => session.device.id === device.id)
    if (earlier.length >= SESSIONS_OF_ONE) earlier[0]?.socket.deny('This tablet is connected too many times.')
    const session = new TabletSession(socket, device, this.#sessionDeps)
    this.#sessions.add(session)
    socket.onMessage((message) => session.take(message))
    socket.onEnd(() => {
      if (!this.#sessions.delete(session)) return
      this.#leave(session)
      this.#tellOfLink('Tablet disconnected', { device: session.device.name })
      this.#emitStatus()
    })
    this.#tellOfLink('Tablet connected', { device: device.name, address: socket.address })
    this.#emitStatus()
  }

  #leave(session: TabletSession): void {
    session.end()
    const { id } = session.device
    if (this.#settings.device(id)) this.#settings.note(withDevice(id, { lastSeenAt: this.#now() }))
  }

  #onProfileChanged(): void {
    for (const session of this.#sessions) {
      const reason = session.lostUser()
      if (reason !== undefined) session.socket.deny(reason)
    }
    this.#emitStatus()
  }

  #forward(channel: string, payload: unknown): void {
    if (!REMOTE_FORWARDED_EVENTS.has(channel)) return
    if (channel === IPC_CHANNELS.profileChanged) {
      // The payload is the computer's view: each tablet gets its own, with its own user.
      for (const session of this.#sessions) session.sendProfile()
      return
    }
    const signedIn = [...this.#sessions].filter(({ user }) => user)
    sendEvent(signedIn, channel, payload)
  }

  #welcome(device: RemoteDevice): RemoteWelcome {
    return { deviceId: device.id, deviceName: device.name, macName: this.#deps.macName(), host: this.#hostKind }
  }

  #describe({ id, name, pairedAt, lastSeenAt }: RemoteDevice): RemoteDeviceInfo {
    const session = [...this.#sessions].findLast(({ device }) => device.id === id)
    const userName = session?.user?.name
    return {
      id,
      name,
      pairedAt,
      ...(lastSeenAt !== undefined && { lastSeenAt }),
      connected: session !== undefined,
      ...(session && { address: session.socket.address }),
      ...(userName !== undefined && { userName }),
    }
  }

  #emitStatus(): RemoteStatus {
    const status = this.getStatus()
    this.#statuses.emit(status)
    return status
  }
}

/** Written once for all of them. */
function sendEvent(sessions: readonly TabletSession[], ch: string, p: unknown): void {
  if (sessions.length === 0) return
  const json = [Buffer.from(JSON.stringify({ t: 'ev', ch, p }))]
  for (const { socket } of sessions) socket.sendPieces(json)
}

function explain(err: unknown, port: number, hostKind: HostKind): string {
  const { code, message } = err as NodeJS.ErrnoException
  if (code === 'EADDRINUSE') return `Port ${port} is already in use on this ${hostKind}: choose another`
  return `Could not start: ${message}`
}
