import { timingSafeEqual } from 'node:crypto'
import type { Socket } from 'node:net'
import type { LogEntry } from '../../shared/domain/logs'
import { IPC_CHANNELS } from '../../shared/ipc/operations'
import { PACKINGS } from '../../shared/ipc/packedAnswers'
import type { RemoteDeviceInfo } from '../../shared/ipc/records'
import type { Unsubscribe } from '../../shared/ipc/results'
import { REMOTE_FORWARDED_EVENTS } from '../../shared/ipc/tabletAccess'
import type { ClientMessage, HostKind, RemoteWelcome } from '../../shared/ipc/tabletProtocol'
import { hasCapability } from '../../shared/permissions/permissions'
import type { RemoteDevice } from '../../shared/schemas/remote'
import type { IpcRouter } from '../ipc/registerIpc'
import type { CategoryLogger } from '../logging/Logger'
import type { ProfileService } from '../services/ProfileService'
import { hashToken, PairingDesk, type PairingDeskDeps } from './PairingDesk'
import { type RemoteSettings, withDevice } from './RemoteSettings'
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

export interface ConnectedTabletsDeps {
  log: CategoryLogger
  settings: RemoteSettings
  profiles: Pick<ProfileService, 'getActive' | 'forRenderer' | 'checkUser' | 'defaultUserId' | 'onChanged'>
  meters: TabletSessionDeps['meters']
  getValue: TabletSessionDeps['getValue']
  approve: PairingDeskDeps['approve']
  hostKind: HostKind
  macName(): string
  appVersion: string
  warnOfStranger: CategoryLogger['warn']
  /** The wall clock. */
  now(): number
  /** Somebody came, went, or signed in. */
  onChanged(): void
  onUnpair: TabletSessionDeps['onUnpair']
}

/** The tablets that are here now: who may come in, what each is told, and what ends with it when it goes. */
export class ConnectedTablets {
  readonly #deps: ConnectedTabletsDeps
  readonly #tellOfLink: CategoryLogger['info']
  readonly #pairing: PairingDesk
  readonly #sessionDeps: TabletSessionDeps
  readonly #sockets = new Set<TabletSocket>()
  readonly #sessions = new Set<TabletSession>()
  readonly #stops: Unsubscribe[]
  #router: IpcRouter | undefined

  constructor(deps: ConnectedTabletsDeps) {
    const { log, onChanged, profiles } = deps
    const welcome = (device: RemoteDevice) => this.#welcome(device)
    this.#deps = deps
    this.#tellOfLink = rateLimited(log.info, LINK_LINES_PER_MINUTE)
    this.#pairing = new PairingDesk({ ...deps, welcome })
    this.#sessionDeps = {
      ...deps,
      welcome,
      router: () => this.#router,
      writeProfile: writeOnce((profile) => {
        const { activeUserId: _, ...shared } = profiles.forRenderer(profile)
        return JSON.stringify(shared).slice(1)
      }),
      writers: new Map(READ_BY_ALL.map((channel) => [channel, writeOnce(JSON.stringify)])),
      packers: new Map(
        [...PACKINGS].map(([ch, { pack }]) => [ch, writeOnce((answer) => JSON.stringify(pack(answer)))]),
      ),
      onSignedIn: onChanged,
    }
    // Before the pages' own subscriptions, so that nobody is sent a profile that he has just lost.
    this.#stops = [profiles.onChanged(() => this.#onProfileChanged())]
  }

  /** The handlers that tablets' calls run through, and the events for them. */
  attachRouter(router: IpcRouter): void {
    this.#router = sharingSnapshot(router)
    this.#stops.push(this.#router.onBroadcast((channel, payload) => this.#forward(channel, payload)))
  }

  /** No more news for anybody. */
  dispose(): void {
    for (const stop of this.#stops.splice(0)) stop()
  }

  /** The first word of a tablet decides: one that is paired says so, a new one asks to be. */
  greet(socket: TabletSocket): void {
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

  /** What one of them has been told to fetch from that path. */
  parcelFor(path: string, connection: Socket): ReturnType<TabletSocket['parcelFor']> {
    for (const socket of this.#sockets) {
      const parcel = socket.parcelFor(path, connection)
      if (parcel) return parcel
    }
    return undefined
  }

  describe(deviceId: string): Pick<RemoteDeviceInfo, 'connected' | 'address' | 'userName' | 'asksWho'> {
    const session = [...this.#sessions].findLast(({ device, socket }) => device.id === deviceId && !socket.isOverdue)
    const userName = session?.user?.name
    return {
      connected: session !== undefined,
      ...(session && { address: session.socket.address, asksWho: session.asksWho }),
      ...(userName !== undefined && { userName }),
    }
  }

  /** To the tablets whose user may read the log. */
  broadcastLogs(entries: readonly LogEntry[]): void {
    const readers = [...this.#sessions].filter(({ policy }) => hasCapability(policy(), 'logs.view'))
    if (readers.length === 0) return
    for (const entry of entries) sendEvent(readers, IPC_CHANNELS.logEntry, entry)
  }

  /** One that has been unpaired, on every page that it has open. */
  expel(deviceId: string, reason: string): void {
    for (const { device, socket } of this.#sessions) {
      if (device.id === deviceId) socket.deny(reason, { forget: true })
    }
  }

  sendAway(reason: string): void {
    const sessions = [...this.#sessions]
    this.#sessions.clear()
    for (const session of sessions) this.#leave(session)
    for (const socket of this.#sockets) socket.deny(reason)
    if (sessions.length === 0) return
    const count = new Set(sessions.map(({ device }) => device.id)).size
    this.#deps.log.info('Tablets disconnected', { count, reason })
    this.#deps.onChanged()
  }

  #welcomeBack(socket: TabletSocket, { token }: Extract<ClientMessage, { t: 'hello' }>): void {
    const presented = Buffer.from(hashToken(token))
    const device = this.#deps.settings.current.devices.find(({ tokenHash }) =>
      timingSafeEqual(Buffer.from(tokenHash), presented),
    )
    if (device) {
      socket.send({ t: 'ready', ...this.#welcome(device) })
      this.#open(socket, device)
      return
    }
    this.#deps.warnOfStranger('Tablet with an unknown token refused', { address: socket.address })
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
    socket.onSilence(() => {
      if (socket.isOverdue) this.#noteSeen(session)
      this.#deps.onChanged()
    })
    socket.onEnd(() => {
      if (!this.#sessions.delete(session)) return
      this.#leave(session)
      this.#tellOfLink('Tablet disconnected', { device: session.device.name })
      this.#deps.onChanged()
    })
    this.#tellOfLink('Tablet connected', { device: device.name, address: socket.address })
    this.#deps.onChanged()
  }

  #leave(session: TabletSession): void {
    session.end()
    if (!session.socket.isOverdue) this.#noteSeen(session)
  }

  #noteSeen({ device: { id } }: TabletSession): void {
    if (this.#deps.settings.device(id)) this.#deps.settings.note(withDevice(id, { lastSeenAt: this.#deps.now() }))
  }

  #onProfileChanged(): void {
    for (const session of this.#sessions) {
      const reason = session.whyAgain()
      if (reason !== undefined) session.socket.deny(reason)
    }
    this.#deps.onChanged()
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
    return { deviceId: device.id, deviceName: device.name, macName: this.#deps.macName(), host: this.#deps.hostKind }
  }
}

/** Written once for all of them. */
function sendEvent(sessions: readonly TabletSession[], ch: string, p: unknown): void {
  if (sessions.length === 0) return
  const json = [Buffer.from(JSON.stringify({ t: 'ev', ch, p }))]
  for (const { socket } of sessions) socket.sendPieces(json)
}
