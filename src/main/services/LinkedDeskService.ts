import { z } from 'zod'
import { activeTarget, type ConnectionState, deskReading, liveSerial } from '../../shared/domain/connection'
import { type ConnectionTarget, isEmulatorTarget, isSameDesk } from '../../shared/domain/console'
import {
  DEFAULT_LINKED_DESK,
  DESK_LABEL_MAX,
  exchanged,
  LINKED_READ_MAX,
  type LinkedDeskSettings,
  type LinkedDeskState,
  type LinkedWriteResult,
  linkedTarget,
  withControlOf,
  withLinkTo,
} from '../../shared/domain/linkedDesk'
import {
  isOn,
  type ParamKey,
  type ParamValues,
  type PlannedChange,
  paramKey,
  TALK_CHANNELS,
  type TalkChannel,
  talkPath,
} from '../../shared/domain/params'
import { fail, type IpcResult, NOT_PERMITTED, ok, type Unsubscribe } from '../../shared/ipc/results'
import { type PermissionPolicy, writableBy } from '../../shared/permissions/permissions'
import { targetSchema } from '../../shared/schemas/common'
import { Emitter } from '../../shared/utils/Emitter'
import { errorText } from '../../shared/utils/errorText'
import type { CategoryLogger } from '../logging/Logger'
import type { JsonFileStore } from '../persistence/JsonFileStore'
import type { ConsoleDriver } from '../protocol/consoleDriver'
import type { ConnectionService } from './ConnectionService'
import { ConsoleSetter } from './ConsoleSetter'
import { ConsoleStateCache } from './ConsoleStateCache'
import { logConfirmed } from './confirmedWrites'
import { pause } from './pause'
import { TaskChain } from './TaskChain'

interface LinkedDeskDeps {
  /** The linked desk's own connection, which fills this cache. */
  createConnection: (cache: ConsoleStateCache, isBeingSet: () => boolean) => ConnectionService
  store: Pick<JsonFileStore, 'readOptional' | 'write'>
  file: string
  log: CategoryLogger
  /** The rights of whoever the current call is for. */
  policy: () => PermissionPolicy
  /** The application's own connection. */
  primaryState: () => ConnectionState
  connectPrimary: (target: ConnectionTarget) => Promise<ConnectionState>
}

/** Keeps a second desk connected beside the one that the application works on. */
export class LinkedDeskService {
  /** How long the link waits for the application's own desk to be read, in ms. */
  static PRIMARY_WAIT_MS = 90_000
  /** At start-up the application's own connection may not have begun yet. */
  static SETTLE_MS = 500

  readonly cache = new ConsoleStateCache()
  readonly #deps: LinkedDeskDeps
  readonly #connection: ConnectionService
  readonly #setter: ConsoleSetter
  readonly #states = new Emitter<LinkedDeskState>()
  /** Linking, unlinking, swapping and renaming each finish before the next begins. */
  readonly #steps = new TaskChain()
  #settings: LinkedDeskSettings = DEFAULT_LINKED_DESK
  #wait = new AbortController()
  #isSwapping = false
  #isDisposed = false

  constructor(deps: LinkedDeskDeps) {
    this.#deps = deps
    this.#connection = deps.createConnection(this.cache, () => this.#setter.isAtWork)
    this.#setter = new ConsoleSetter(this.#connection, this.cache, deps.log)
    this.#connection.onState(() => this.#emitState())
  }

  init(): Promise<void> {
    return this.#steps.run(async () => {
      const stored = await this.#deps.store.readOptional(this.#deps.file, settingsSchema)
      if (stored) {
        const { schemaVersion: _, ...settings } = stored
        this.#settings = settings
      }
      this.#connectWhenQuiet()
      this.#emitState()
    })
  }

  getState(): LinkedDeskState {
    const target = linkedTarget(this.#settings)
    const isOnItsWay = target !== undefined && !this.#isOnLinkedDesk()
    const connection: ConnectionState = isOnItsWay ? { status: 'connecting', target } : this.#connection.getState()
    const isOpen = (talk: TalkChannel) => isOn(this.cache.get(paramKey('sys', talkPath(talk, 'on'))))
    return {
      settings: this.#settings,
      connection,
      ...(this.#readyDriver().ok && { openTalks: TALK_CHANNELS.filter(isOpen) }),
    }
  }

  onState(listener: (state: LinkedDeskState) => void): Unsubscribe {
    return this.#states.on(listener)
  }

  link(target: ConnectionTarget): Promise<IpcResult<LinkedDeskState>> {
    return this.#steps.run(async () => {
      if (isSameDesk(activeTarget(this.#deps.primaryState()), target))
        return fail('VALIDATION', 'That is the desk the app is connected to: link the other one')
      await this.#save(withLinkTo(this.#settings, target))
      // With a second desk the one in control has a label to keep, too.
      this.primaryChanged(this.#deps.primaryState())
      this.#deps.log.info('Linking desk', { host: target.host, label: this.#settings.label })
      this.#connectWhenQuiet()
      return ok(this.getState())
    })
  }

  unlink(): Promise<IpcResult<LinkedDeskState>> {
    // At once: a wait that ended just now would connect again.
    this.#wait.abort()
    return this.#steps.run(async () => {
      this.#wait.abort()
      this.#settings = { ...this.#settings, autoConnect: false }
      await this.#connection.disconnect()
      await this.#save(this.#settings)
      this.#deps.log.info('Unlinked desk', { label: this.#settings.label })
      return ok(this.getState())
    })
  }

  /** The application moves onto the linked desk, and the desk it was on becomes the linked one. */
  async swap(): Promise<IpcResult<LinkedDeskState>> {
    const { autoConnect, target } = this.#settings
    if (!autoConnect || !target) return fail('VALIDATION', 'Link a second desk first')
    if (!this.#deps.primaryState().target) return fail('NOT_CONNECTED', 'Connect to a desk first')
    if (this.#isSwapping) return fail('CONFLICT', 'Already swapping the desks')
    this.#isSwapping = true
    return this.#steps
      .run(() => this.#swapDesks())
      .finally(() => {
        this.#isSwapping = false
      })
  }

  setLabels(primaryLabel: string, label: string): Promise<IpcResult<LinkedDeskState>> {
    return this.#steps.run(async () => {
      const labels = { primaryLabel: shortLabel(primaryLabel), label: shortLabel(label) }
      if (!labels.primaryLabel || !labels.label) return fail('VALIDATION', 'Both desks need a label')
      await this.#save({ ...this.#settings, ...labels })
      return ok(this.getState())
    })
  }

  /**
   * The application may come to the linked desk, or to the one that was linked last. Two sessions on one console would fight
   * over its only subscription.
   */
  primaryChanged(primary: ConnectionState): void {
    const { label, primaryTarget, target } = this.#settings
    const active = activeTarget(primary)
    if (this.#isSwapping || !active) return
    if (!target || !(isSameDesk(active, target) || this.#isOnSameConsole(primary))) {
      // Neither an address that nobody answers at nor the emulator takes a desk's label.
      if (primary.status === 'connected' && !isEmulatorTarget(active))
        this.#keepLabels(withControlOf(this.#settings, active))
      return
    }
    const { log } = this.#deps
    log.info('The app connected to the linked desk: unlinking it', { label, host: target.host })
    // Linked by its other address, it has kept the label that it bears here.
    const settings = isSameDesk(active, primaryTarget) ? this.#settings : exchanged(this.#settings)
    // At once: the next state comes before the unlinking is done.
    this.#settings = { ...settings, primaryTarget: active, autoConnect: false }
    this.unlink().catch((err) => log.warn('Unlinking the desk failed', { err }))
  }

  getValues(keys: readonly ParamKey[]): IpcResult<ParamValues> {
    const ready = this.#readyDriver()
    if (!ready.ok) return ready
    const values: ParamValues = {}
    for (const key of keys.slice(0, LINKED_READ_MAX)) {
      const value = this.cache.get(key)
      if (value !== undefined) values[key] = value
    }
    return ok(values)
  }

  /** Done when the desk has taken it all: nobody looks at its values here, and would see that a datagram was lost. */
  async set(changes: readonly PlannedChange[]): Promise<IpcResult<LinkedWriteResult>> {
    const ready = this.#readyDriver()
    if (!ready.ok) return ready
    const driver = ready.value
    const { label } = this.#settings
    const mayWrite = writableBy(this.#deps.policy())
    const allowed = changes.filter(({ key }) => mayWrite(key))
    if (allowed.length === 0) return NOT_PERMITTED

    const known = allowed.filter(({ key }) => driver.hasParam(key))
    const missing = await this.#setter.setConfirmed(known)
    const texts = { taken: 'Changes sent to linked desk', lost: 'Changes not taken by linked desk' }
    logConfirmed(this.#deps.log, texts, known, missing, { label })
    const isNothingTaken = known.length > 0 && missing.length === known.length
    if (isNothingTaken && !(await this.#connection.isStillThere()))
      return fail(
        'NOT_CONNECTED',
        `${label} stopped answering before everything was written; try again when it is back`,
      )
    return ok({
      applied: known.length - missing.length,
      denied: changes.length - allowed.length,
      unknown: allowed.length - known.length,
      missing,
    })
  }

  /** The desk is linked again at the next start. */
  async dispose(): Promise<void> {
    this.#isDisposed = true
    this.#wait.abort()
    await this.#connection.disconnect()
  }

  async #swapDesks(): Promise<IpcResult<LinkedDeskState>> {
    const before = this.#settings
    const { label, primaryLabel, target } = before
    const home = this.#deps.primaryState().target
    if (!target || !home) return fail('NOT_CONNECTED', 'Connect to a desk first')
    if (isSameDesk(home, target)) return fail('VALIDATION', 'Both are the same desk')
    const { status } = this.#connection.getState()
    const isConnected = status === 'connected' && this.#isOnLinkedDesk()
    // One that has just died still counts as connected: trying to move there would lock the desk that works for long.
    if (!isConnected || !(await this.#connection.isStillThere()))
      return fail('NOT_CONNECTED', `${label} isn’t connected, so control can’t move to it`)

    const { connectPrimary, log } = this.#deps
    log.info('Swapping desks', { control: label, linked: primaryLabel })
    try {
      // First, since a console serves one of us only.
      await this.#connection.disconnect()
      await this.#save({ ...exchanged(before), primaryTarget: target, target: home })
      const moved = await connectPrimary(target)
      // A silent console doesn't fail a connect: it is tried for ever.
      if (moved.status === 'reconnecting') throw new Error(moved.lastError ?? `${label} isn’t answering`)
      if (!isSameDesk(moved.target, target)) throw new Error('the app was connected to another desk meanwhile')
    } catch (err) {
      log.warn('Swapping desks failed; restoring the link', { err })
      await this.#moveBack(before, home, target)
      return fail('INTERNAL', `Couldn’t switch desks: ${errorText(err)}`)
    }
    this.#connectWhenQuiet()
    return ok(this.getState())
  }

  async #moveBack(settings: LinkedDeskSettings, home: ConnectionTarget, triedTarget: ConnectionTarget): Promise<void> {
    const { connectPrimary, log, primaryState } = this.#deps
    await this.#save(settings)
    // Unless the engineer has gone somewhere else meanwhile.
    if (isSameDesk(activeTarget(primaryState()), triedTarget))
      await connectPrimary(home).catch((err) => log.warn('Going back to the former desk failed', { err }))
    this.#connectWhenQuiet()
  }

  /** Two full reads at once lose answers, and a setting that never answers loses its control. */
  #connectWhenQuiet(): void {
    this.#wait.abort()
    this.#wait = new AbortController()
    const { autoConnect, target } = this.#settings
    if (autoConnect && target && !this.#isDisposed) void this.#waitAndConnect(target, this.#wait.signal)
  }

  async #waitAndConnect(target: ConnectionTarget, signal: AbortSignal): Promise<void> {
    const deadline = performance.now() + LinkedDeskService.PRIMARY_WAIT_MS
    let isWanted = await pause(LinkedDeskService.SETTLE_MS, signal)
    while (isWanted && isBusy(this.#deps.primaryState()) && performance.now() < deadline) {
      isWanted = await pause(250, signal)
    }
    if (isWanted) await this.#connection.connect(target)
  }

  /** What is meant for the linked desk must never reach the one that was linked before it. */
  #readyDriver(): IpcResult<ConsoleDriver> {
    const { label } = this.#settings
    const { driver } = this.#connection
    const reading = this.#isOnLinkedDesk() ? deskReading(this.#connection.getState()) : 'none'
    if (reading === 'running' || reading === 'outdated')
      return fail('CONFLICT', `Still reading ${label}; try again in a few seconds`)
    if (reading === 'partial')
      return fail('CONFLICT', `Part of ${label} could not be read. Unlink it and link it again, then try again.`)
    if (reading === 'complete' && driver) return ok(driver)
    return fail('NOT_CONNECTED', `${label} isn’t connected`)
  }

  /** After a new link or a swap the connection stays on its former desk for a while. */
  #isOnLinkedDesk(): boolean {
    return isSameDesk(this.#connection.getState().target, this.#settings.target)
  }

  /** One console can be reached by its name and by its address. */
  #isOnSameConsole(primary: ConnectionState): boolean {
    const serial = this.#isOnLinkedDesk() && liveSerial(this.#connection.getState())
    return Boolean(serial) && serial === liveSerial(primary)
  }

  #keepLabels(settings: LinkedDeskSettings): void {
    if (settings === this.#settings) return
    this.#settings = settings
    void this.#steps.run(() => this.#save(this.#settings))
  }

  /** Both desks are at work: what can't be saved, as on a full disk, holds until the application quits. */
  async #save(settings: LinkedDeskSettings): Promise<void> {
    const { file, log, store } = this.#deps
    this.#settings = settings
    await store
      .write(file, { schemaVersion: 1, ...settings })
      .catch((err) => log.warn('Saving the linked desk failed', { err }))
    this.#emitState()
  }

  #emitState(): void {
    this.#states.emit(this.getState())
  }
}

const label = z.string().min(1).max(DESK_LABEL_MAX)

const settingsSchema = z.object({
  schemaVersion: z.literal(1),
  primaryLabel: label,
  primaryTarget: targetSchema.exactOptional(),
  label,
  target: targetSchema.exactOptional(),
  autoConnect: z.boolean(),
})

const shortLabel = (text: string): string => text.trim().slice(0, DESK_LABEL_MAX)

const isBusy = (state: ConnectionState): boolean => state.status === 'connecting' || deskReading(state) === 'running'
