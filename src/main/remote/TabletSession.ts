import type { ParamKey, ParamValue } from '../../shared/domain/params'
import { sameUser } from '../../shared/domain/sameUser'
import { IPC_CHANNELS } from '../../shared/ipc/operations'
import type { AppInfo, UpdateStatus } from '../../shared/ipc/records'
import { fail, type IpcResult, ok } from '../../shared/ipc/results'
import { REMOTE_ALLOWED_INVOKE, REMOTE_ALLOWED_SEND, REMOTE_IN_TIME } from '../../shared/ipc/tabletAccess'
import type { ClientMessage, HostKind, RemoteWelcome, ServerMessage } from '../../shared/ipc/tabletProtocol'
import { CAPABILITIES, type PermissionPolicy } from '../../shared/permissions/permissions'
import type { Profile, UserAccount } from '../../shared/schemas/profile'
import type { RemoteDevice } from '../../shared/schemas/remote'
import { errorText } from '../../shared/utils/errorText'
import { type Caller, runFor, runForSync } from '../ipc/callContext'
import { changesIn, hasToBeInTime, talkToClose } from '../ipc/hasToBeInTime'
import type { IpcRouter } from '../ipc/registerIpc'
import type { CategoryLogger } from '../logging/Logger'
import type { MeterService } from '../services/MeterService'
import type { ProfileService } from '../services/ProfileService'
import { JobLimit } from './JobLimit'
import { type RemoteSettings, withDevice } from './RemoteSettings'
import { TabletMeters } from './TabletMeters'
import type { Pieces, TabletSocket } from './TabletSocket'
import { messageAround } from './writtenJson'

/** Who is wrong about a PIN on a tablet waits no longer than this. */
const TABLET_PIN_LOCK_MAX_MS = 300_000
const PIN_MAX = 32

/** Many more than a page needs. Each call may open files, of which the computer has only so many. */
const CALLS_AT_ONCE = 20
/** With more than this waiting for their turn, the tablet has to wait before it can say more. */
const MAX_WAITING_CALLS = 100

/** Of a tablet on which nobody is signed in: even a musician may do something by default. */
const LOCKED_POLICY: PermissionPolicy = {
  role: 'musician',
  grant: [],
  deny: [...CAPABILITIES],
  scope: { strips: [], sendTargets: [], visibleKinds: [] },
}

/** What all sessions of a server share. */
export interface TabletSessionDeps {
  appVersion: string
  log: CategoryLogger
  meters: Pick<MeterService, 'addPort'>
  profiles: Pick<ProfileService, 'getActive' | 'checkUser' | 'defaultUserId'>
  hostKind: HostKind
  settings: RemoteSettings
  router(): IpcRouter | undefined
  /** What the console holds. */
  getValue(key: ParamKey): ParamValue | undefined
  welcome(device: RemoteDevice): RemoteWelcome
  /** The JSON of the profile as pages may see it, from behind its first brace and without the active user. */
  writeProfile(profile: Profile): Buffer
  /** By channel: they write answers that are the same for all tablets. */
  writers: ReadonlyMap<string, (answer: unknown) => Buffer>
  /** The same for tablets that can read them packed. */
  packers: TabletSessionDeps['writers']
  onSignedIn(): void
  /** The tablet asks to be forgotten. */
  onUnpair(device: RemoteDevice): void
}

type TabletCall = Extract<ClientMessage, { t: 'call' }>

/** Every new profile has a user "admin", so that a user is known only together with the profile. */
interface SignedIn {
  userId: string
  profileId: string
  pinHash: string | undefined
}

/** One paired tablet at work, as one of the active profile's users. */
export class TabletSession {
  readonly socket: TabletSocket
  /** Nobody has signed in yet, though the tablet may have the rights of a user without a PIN already. */
  asksWho = true
  readonly #deps: TabletSessionDeps
  readonly #paired: RemoteDevice
  /** The profile that was active then. */
  readonly #openedIn: string
  #signedIn: SignedIn | undefined
  #meters: TabletMeters | undefined
  readonly #calls = new JobLimit(CALLS_AT_ONCE)
  /** What the console held before the presses of one gap of the network: one that takes another back is as welcome. */
  #heldUp: { hand?: AbortSignal; before: Map<ParamKey, ParamValue> } = { before: new Map() }

  constructor(socket: TabletSocket, device: RemoteDevice, deps: TabletSessionDeps) {
    this.socket = socket
    this.#paired = device
    this.#deps = deps
    this.#openedIn = deps.profiles.getActive().id
    const userId = this.#startUser()
    if (userId !== undefined) this.#signInAs(userId, this.#openedIn)
  }

  /** By the name that it has now. */
  get device(): RemoteDevice {
    return this.#deps.settings.device(this.#paired.id) ?? this.#paired
  }

  get user(): UserAccount | undefined {
    return this.#userOf(this.#signedIn)
  }

  readonly policy = (): PermissionPolicy => this.user?.policy ?? LOCKED_POLICY

  /** As of this moment: what waits for its turn is still for the page and the user that asked. */
  get #caller(): Caller {
    const { hand, presence } = this.socket
    const signedIn = this.#signedIn
    const policy = () => this.#userOf(signedIn)?.policy ?? LOCKED_POLICY
    return { life: presence.now, hand, policy, tablet: this.device.name }
  }

  take(message: ClientMessage): void {
    if (message.t === 'call') void this.#answerInTurn(message)
    if (message.t === 'send') this.#pass(message)
    if (message.t === 'meters') this.#setMeters(message.on && this.user !== undefined)
    if (message.t === 'watch') this.#meters?.watch(message.on)
    if (message.t === 'unpair') this.#deps.onUnpair(this.device)
  }

  /** To be called once for each change of the profile; changes that come faster than the tablet takes them are one. */
  readonly sendProfile = (): void => this.socket.sendProfile(this.#profileNews)

  /** Why this tablet has to start again: whom it was signed in as is no longer there, or whoever used it last is back. */
  whyAgain(): string | undefined {
    if (this.user) return undefined
    const isOtherProfile = (this.#signedIn?.profileId ?? this.#openedIn) !== this.#deps.profiles.getActive().id
    // A musician's phone would go on asking who he is, and only a new link lets him in without a word.
    const isBack = isOtherProfile && this.device.lastUserId !== undefined && this.#startUser() !== undefined
    if (!this.#signedIn && !isBack) return undefined
    return isOtherProfile
      ? `The ${this.#deps.hostKind} switched to another profile. Sign in again.`
      : `Your user was changed on the ${this.#deps.hostKind}. Sign in again.`
  }

  end(): void {
    this.#setMeters(false)
  }

  /** Looked up at each use: what changes on the computer holds from then on, within a running call too. */
  #userOf(signedIn: SignedIn | undefined): UserAccount | undefined {
    const { id, users } = this.#deps.profiles.getActive()
    if (signedIn?.profileId !== id || !this.#deps.settings.device(this.device.id)) return undefined
    const user = users.find((each) => each.id === signedIn.userId)
    // A PIN is set to keep somebody out, also whoever is in already.
    return user?.pinHash === undefined || user.pinHash === signedIn.pinHash ? user : undefined
  }

  /** A tablet that is known never becomes anyone else, such as the computer's own user. */
  #startUser(): string | undefined {
    const { profiles } = this.#deps
    const { lastUserId, lastUserIds, lastUserName } = this.device
    if (lastUserId === undefined) return profiles.defaultUserId()
    const { id: profileId, users } = profiles.getActive()
    const lastHere = lastUserIds ? lastUserIds[profileId] : lastUserId
    const userId = lastHere ?? sameUser(users, lastUserId, lastUserName)?.id
    return users.find(({ id, pinHash }) => id === userId && pinHash === undefined)?.id
  }

  #signInAs(userId: string, profileId: string): void {
    const { lastUserId, lastUserIds, lastUserName } = this.device
    const { name = '', pinHash } = this.#deps.profiles.getActive().users.find(({ id }) => id === userId) ?? {}
    this.#signedIn = { userId, profileId, pinHash }
    if (lastUserId === userId && lastUserName === name && lastUserIds?.[profileId] === userId) return
    const last = { lastUserId: userId, lastUserName: name, lastUserIds: { ...lastUserIds, [profileId]: userId } }
    this.#deps.settings.note(withDevice(this.device.id, last))
  }

  async #answerInTurn(call: TabletCall): Promise<void> {
    if (this.#isTooOld(call)) {
      const closing = talkToClose(call)
      if (closing) await this.#call(IPC_CHANNELS.setParams, [[closing]], this.#caller)
      const text = `The ${this.#deps.hostKind} heard this too late. ${closing ? 'The talkback is closed.' : 'Nothing was changed.'}`
      return this.socket.send({ t: 'res', id: call.id, r: fail('TIMEOUT', text) })
    }
    const caller = this.#caller
    const answered = this.#calls.run(() => this.#answer(call, caller))
    const holdWhenTooMany = () => this.socket.hold(this.#calls.waiting > MAX_WAITING_CALLS)
    holdWhenTooMany()
    await answered
    holdWhenTooMany()
  }

  /** The age of a press counts from the finger, however many steps it takes. */
  #isTooOld(call: TabletCall): boolean {
    const { after, args, ch } = call
    const { hand, isHeldUp, isOverdue } = this.socket
    if (isOverdue || (after !== undefined && this.socket.wasAwaySince(after))) return REMOTE_IN_TIME.has(ch)
    if (this.#heldUp.hand !== hand.now) this.#heldUp = { hand: hand.now, before: new Map() }
    const { before } = this.#heldUp
    if (isHeldUp && hasToBeInTime(call, before)) return true
    if (!hand.isAway || ch !== IPC_CHANNELS.setParams) return false
    for (const { key } of changesIn(args[0])) {
      const value = this.#deps.getValue(key)
      if (value !== undefined && !before.has(key)) before.set(key, value)
    }
    return false
  }

  async #answer({ id, ch, args, packs }: TabletCall, caller: Caller): Promise<void> {
    const answer = (r: IpcResult<unknown>): ServerMessage => ({ t: 'res', id, r })
    const response = (value: unknown) => answer(ok(value))
    try {
      const result = await this.#call(ch, args, caller)
      const write = this.#deps.writers.get(ch)
      const pack = packs && this.#deps.packers.get(ch)
      if (result.ok && result.value === OWN_PROFILE) {
        this.socket.sendProfile(this.#profileMessage(response))
      } else if (result.ok && pack) {
        this.socket.sendLater(() => messageAround((value) => ({ ...response(value), packed: ch }), pack(result.value)))
      } else if (result.ok && write) {
        this.socket.sendPieces(messageAround(response, write(result.value)))
      } else {
        this.socket.send(answer(result))
      }
    } catch (err) {
      this.#deps.log.error('Tablet call failed', { ch, err })
      this.socket.send(answer(fail('INTERNAL', errorText(err))))
    }
  }

  async #call(channel: string, args: readonly unknown[], caller: Caller): Promise<IpcResult<unknown>> {
    const { appVersion, hostKind } = this.#deps
    if (channel === IPC_CHANNELS.switchUser) {
      return runFor(caller, () => this.#signIn(args))
    }
    if (channel === IPC_CHANNELS.getActiveProfile) return ok(OWN_PROFILE)
    if (channel === IPC_CHANNELS.listProfiles) return ok([])
    if (channel === IPC_CHANNELS.getUpdateStatus) return ok<UpdateStatus>({ state: 'idle', current: appVersion })

    const router = this.#deps.router()
    if (!router || !REMOTE_ALLOWED_INVOKE.has(channel)) {
      return fail('PERMISSION_DENIED', `Not available on a tablet: use the ${hostKind}`)
    }
    if (channel === IPC_CHANNELS.getAppInfo) return this.#appInfo(await router.invoke(channel, []))
    if (!this.user) return fail('PERMISSION_DENIED', 'Sign in first')
    // While the tablet shows its list of users, it asks for nothing of the console's.
    if (this.asksWho) {
      this.asksWho = false
      this.#deps.onSignedIn()
    }
    return runFor(caller, () => router.invoke(channel, args))
  }

  #pass({ ch, args }: Extract<ClientMessage, { t: 'send' }>): void {
    if (!this.user || !REMOTE_ALLOWED_SEND.has(ch)) return
    runForSync(this.#caller, () => this.#deps.router()?.send(ch, args))
  }

  async #signIn([userId, pin]: readonly unknown[]): Promise<IpcResult<unknown>> {
    if (typeof userId !== 'string' || (pin !== undefined && typeof pin !== 'string')) {
      return fail('VALIDATION', 'Invalid request')
    }
    const { hostKind, log, profiles } = this.#deps
    const profileId = profiles.getActive().id
    const lockKey = `tablets:${userId}`
    const checked = await profiles.checkUser(userId, pin?.slice(0, PIN_MAX), lockKey, TABLET_PIN_LOCK_MAX_MS)
    if (!checked.ok) {
      log.warn('Tablet sign-in refused', { device: this.device.name, userId })
      return checked
    }
    if (profiles.getActive().id !== profileId) {
      // The PIN was that of another profile's user, who may have the same id here.
      return fail('CONFLICT', `The ${hostKind} switched to another profile. Sign in again.`)
    }
    this.#signInAs(userId, profileId)
    const { name, policy } = checked.value
    log.info('Tablet signed in', { device: this.device.name, user: name, role: policy.role })
    this.asksWho = false
    this.#deps.onSignedIn()
    return ok(OWN_PROFILE)
  }

  /** Without what is about the computer alone. */
  #appInfo(result: IpcResult<unknown>): IpcResult<unknown> {
    if (!result.ok) return result
    const remote = this.#deps.welcome(this.device)
    const { notices: _, ...info } = result.value as AppInfo
    return ok<AppInfo>({ ...info, userDataPath: '', setAsideFiles: [], remote })
  }

  /** The active profile as it is when the message leaves, with this tablet's user in place of the computer's. */
  #profileMessage(message: (profile: unknown) => ServerMessage): () => Pieces {
    return () => {
      const ownUser = Buffer.from(`{"activeUserId":${JSON.stringify(this.user?.id ?? '')},`)
      return messageAround(message, ownUser, this.#deps.writeProfile(this.#deps.profiles.getActive()))
    }
  }

  readonly #profileNews = this.#profileMessage((p) => ({ t: 'ev', ch: IPC_CHANNELS.profileChanged, p }))

  #setMeters(on: boolean): void {
    if (on === (this.#meters !== undefined)) return
    this.#meters?.stop()
    this.#meters = on ? new TabletMeters(this.socket) : undefined
    if (this.#meters) this.#deps.meters.addPort(this.#meters)
  }
}

/** Stands for the tablet's own view of the profile, which takes a road of its own. */
const OWN_PROFILE = Symbol('profile')
