import { z } from 'zod'
import { type ConsoleLibraryState, EMPTY_CONSOLE_LIBRARY } from '../../shared/domain/consoleLibrary'
import { fail, type IpcFailure, type IpcResult, ok, type Unsubscribe } from '../../shared/ipc/results'
import { mayLoadConsoleScenes, type PermissionPolicy } from '../../shared/permissions/permissions'
import { Emitter } from '../../shared/utils/Emitter'
import { sameContent } from '../../shared/utils/sameContent'
import type { CategoryLogger } from '../logging/Logger'
import type { ConsoleDriver, ConsoleLibrary, ConsoleLibraryReading } from '../protocol/consoleDriver'
import type { RereadOptions } from './ConsoleReader'
import { pause } from './pause'
import { refuseWithout } from './refuseWithout'

export interface ConsoleLibraryServiceOptions {
  /** How often the library is read while a console is connected. */
  pollMs?: number
  /** From a recall to the first reading of what it changed. */
  settleMs?: number
  /** From a recall to the second: a large scene takes longer to load. */
  resettleMs?: number
  /** Of the console in control, once it is known, also while that is away. */
  serial?: () => string | undefined
  /** Called whenever a recall or a step is about to be sent, which waits until this is done. Yields whether it still may. */
  onRecall?: () => Promise<boolean>
  /** Called at the beginning of a session whose console has loaded another scene since the last one. */
  onHadLoaded?: () => void
  /** What an earlier run has saved last. */
  loadHeld?: () => Promise<readonly HeldScene[] | undefined>
  saveHeld?: (held: readonly HeldScene[]) => Promise<void>
}

type HeldScene = z.infer<typeof heldSceneSchema>

/** The scene of this computer that a console holds, and the console's own one that it had loaded before. */
const heldSceneSchema = z.object({
  scene: z.object({ id: z.string(), name: z.string(), at: z.number(), loadedAt: z.number().optional() }),
  serial: z.string().optional(),
  activePath: z.string().optional(),
})

/** An earlier release knew of one console only. */
export const heldScenesSchema = z.union([z.array(heldSceneSchema), heldSceneSchema.transform((held) => [held])])

interface ConsoleSessions {
  onSession(listener: (driver: ConsoleDriver | undefined) => void): Unsubscribe
  /** Reads the console's parameters again. */
  resync(reason: string, options: RereadOptions): void
  setSceneLoading(isLoading: boolean): void
  isStillThere(): Promise<boolean>
}

/** The show that is open on the console, and the way to load its scenes. The console is the truth. */
export class ConsoleLibraryService {
  /** By the console's serial number. */
  readonly #loads = new Map<string | undefined, number>()
  #loadedAtMs = Number.NEGATIVE_INFINITY
  /** What is being loaded now, and how that will have ended. */
  #acting: Promise<IpcFailure | undefined> | undefined
  /** The serial number of the console that was last told to load a scene, until a hand has loaded one at another. */
  #cuedOn: string | undefined
  /** The latest step that was asked for here. */
  #stepped: { direction: 'next' | 'prev'; to: number } | undefined
  readonly #connection: ConsoleSessions
  readonly #policy: () => PermissionPolicy
  readonly #log: CategoryLogger
  readonly #options: Required<ConsoleLibraryServiceOptions>
  readonly #now: () => number
  readonly #states = new Emitter<ConsoleLibraryState>()
  readonly #stopListening: Unsubscribe
  #state = EMPTY_CONSOLE_LIBRARY
  #driver: ConsoleDriver | undefined
  #stopsHearing: Unsubscribe[] = []
  #reading: Promise<void> | undefined
  #poll: NodeJS.Timeout | undefined
  #followUps: NodeJS.Timeout[] = []
  /** The scene that each console was last known to have loaded: control comes back to one that still holds it. */
  readonly #loadedPaths = new Map<string | undefined, string>()
  /** The scene of this computer that each console holds, the latest last. */
  readonly #localScenes = new Map<string | undefined, HeldScene>()
  /** Done once an earlier run's is known: after a power cut GO would load a cue in the middle of a show of local scenes. */
  readonly #restored: Promise<void>

  constructor(
    connection: ConsoleSessions,
    policy: () => PermissionPolicy,
    log: CategoryLogger,
    options: ConsoleLibraryServiceOptions = {},
    now: () => number = Date.now,
  ) {
    this.#connection = connection
    this.#policy = policy
    this.#log = log
    this.#options = {
      pollMs: 3000,
      settleMs: 800,
      resettleMs: 4000,
      serial: () => undefined,
      onRecall: async () => true,
      onHadLoaded: () => {},
      loadHeld: async () => undefined,
      saveHeld: async () => {},
      ...options,
    }
    this.#restored = this.#restore()
    this.#now = now
    this.#stopListening = connection.onSession((driver) => this.#attach(driver))
  }

  /** Goes up whenever that console loads a scene, also the same one again. */
  loadsOn(serial: string | undefined): number {
    return this.#loads.get(serial) ?? 0
  }

  getState(): ConsoleLibraryState {
    return this.#state
  }

  /** Hears of a state only when something to be seen has changed. */
  onState(listener: (state: ConsoleLibraryState) => void): Unsubscribe {
    return this.#states.on(listener)
  }

  /** Yields the state after a fresh reading, or the last one when that fails. */
  async refresh(): Promise<ConsoleLibraryState> {
    const driver = this.#driver
    if (!driver?.library) return this.#state
    this.#reading ??= this.#read(driver, driver.library)
    await this.#reading
    return this.#state
  }

  /**
   * Loads a scene by its place in the open show. With the name and the show that the engineer chose it by, it is
   * refused when either has changed since. Yields the state before the recall; the new one follows once it has been read.
   */
  async recall(
    index: number,
    confirmed: boolean,
    expectedName?: string,
    expectedShow?: string,
  ): Promise<IpcResult<ConsoleLibraryState>> {
    // What was read last can be seconds old, and shows have scenes of the same name.
    if (expectedShow !== undefined) await this.#readLoaded()
    const refusal = this.refuse(confirmed)
    if (refusal) return refusal
    const { show, scenes, activeIndex, listUncertain } = this.#state
    if (expectedShow !== undefined && show !== expectedShow) {
      return fail(
        'CONFLICT',
        `The console has opened another show ("${show}"), so nothing was loaded; check and try again`,
      )
    }
    // The console itself reports the active place, so that one is right whatever the list says.
    if (listUncertain && index !== activeIndex) return fail('CONFLICT', LIST_UNCERTAIN)
    const scene = scenes.find((each) => each.index === index)
    if (!scene) return fail('NOT_FOUND', 'That scene is not in the show open on the console')
    const { name } = scene
    if (expectedName !== undefined && name !== expectedName) {
      const message = `The console's scene list changed (scene ${index} is now "${name}"); check and try again`
      return fail('CONFLICT', message)
    }
    // Loaded once more, the scene that is on may change nothing of which the console tells.
    const isOn = () => this.#state.activeIndex === index
    const failure = await this.#act((library) => library.recall(index), isOn)
    if (failure) return failure
    this.#log.info('Console scene recalled', { show, index, name })
    return ok(this.#state)
  }

  async step(direction: 'next' | 'prev', confirmed: boolean): Promise<IpcResult<ConsoleLibraryState>> {
    const refusal = this.refuse(confirmed)
    if (refusal) return refusal
    // Two who press for one cue, at the desk or on a tablet, mean the same scene: it is relative, and would skip one.
    if (this.#acting) return (await this.#acting) ?? JUST_LOADED
    const { show, activeIndex: from } = this.#state
    // Back from a cue that came too early can't wait.
    const isWayBack = from === this.#stepped?.to && direction !== this.#stepped.direction
    const isJustLoaded = performance.now() - this.#loadedAtMs < ONE_CUE_MS
    if (isJustLoaded && !isWayBack) return JUST_LOADED
    const end = endOf(this.#state, direction)
    if (end) return fail('NOT_FOUND', `This is the ${end} scene of the show`)
    const isOn = () => this.#state.activeIndex !== from
    const failure = await this.#act((library) => library.step(direction, from), isOn)
    if (failure) {
      await this.refresh()
      // Once the link is lost, no scene is known, which isn't another one.
      return this.#state.supported && isOn() ? JUST_LOADED : failure
    }
    this.#stepped = { direction, to: direction === 'next' ? from + 1 : from - 1 }
    this.#log.info('Console scene step', { show, direction, from })
    return ok(this.#state)
  }

  /** Steps, and yields the state after the next reading: the scene that the console has moved to, if it tells in time. */
  async stepAndRead(direction: 'next' | 'prev', confirmed: boolean): Promise<IpcResult<ConsoleLibraryState>> {
    const stepped = await this.step(direction, confirmed)
    if (!stepped.ok) return stepped
    const limit = new AbortController()
    await Promise.race([this.refresh(), pause(STEP_LIMIT_MS, limit.signal)])
    limit.abort()
    return ok(this.#state)
  }

  /** A scene of this computer has taken the place of the console's own one, or nothing has when it was blanked. */
  setLocalScene(scene: { id: string; name: string } | undefined, at = this.#now()): void {
    this.#hold(scene && { ...scene, at, loadedAt: at })
    this.#setState(this.#state)
  }

  /** A copy of what is on: with one of the console's own scenes loaded, that goes on being the place in the show. */
  setSavedScene(scene: { id: string; name: string }): void {
    const before = this.#localScene?.scene
    // Overwritten, it wasn't recalled again: everybody goes on with what he recalled last.
    const { loadedAt } = before ?? {}
    if (before?.id === scene.id) this.#hold({ ...scene, at: before.at, loadedAt })
    else if (before || this.#state.activeIndex === 0) this.#hold({ ...scene, at: this.#now(), loadedAt })
    this.#setState(this.#state)
  }

  /** Pages say by its name what is on, and GO what it leaves, also at the other desk when control moves there. */
  renameLocalScene({ id, name }: { id: string; name: string }): void {
    const renamed = [...this.#localScenes.values()].filter(({ scene }) => scene.id === id)
    if (renamed.length === 0) return
    for (const held of renamed) held.scene = { ...held.scene, name }
    this.#saveHeld()
    this.#setState(this.#state)
  }

  dispose(): void {
    this.#stopListening()
    this.#attach(undefined)
  }

  async #restore(): Promise<void> {
    for (const held of (await this.#options.loadHeld()) ?? []) {
      const { serial, activePath } = held
      if (this.#localScenes.has(serial)) continue
      this.#localScenes.set(serial, held)
      if (activePath !== undefined) this.#loadedPaths.set(serial, activePath)
    }
  }

  get #localScene(): HeldScene | undefined {
    return this.#localScenes.get(this.#options.serial())
  }

  #hold(scene: ConsoleLibraryState['localScene']): void {
    const serial = this.#options.serial()
    const wasHeld = this.#localScenes.delete(serial)
    if (scene) this.#localScenes.set(serial, { scene, serial, activePath: this.#loadedPaths.get(serial) })
    if (scene || wasHeld) this.#saveHeld()
  }

  #saveHeld(): void {
    const latest = [...this.#localScenes.values()].slice(-DESKS_AT_WORK)
    void this.#options.saveHeld(latest).catch(() => {}) // the store tells of it
  }

  #attach(driver: ConsoleDriver | undefined): void {
    clearInterval(this.#poll)
    this.#cancelFollowUp()
    for (const stop of this.#stopsHearing.splice(0)) stop()
    this.#driver = driver
    // The old console's answer is no answer for the new one.
    this.#reading = undefined
    if (!driver?.library) {
      this.#setState({ ...EMPTY_CONSOLE_LIBRARY, updatedAt: this.#now() })
      return
    }
    this.#stopsHearing = [
      driver.library.onLoaded(() => {
        this.#goesOnHere()
        this.#countLoad()
        this.#hold(undefined)
        void this.#readLoaded()
        this.#followUp()
      }),
      driver.library.onOpened(() => void this.#readLoaded()),
    ]
    this.refresh()
    this.#poll = setInterval(() => this.refresh(), this.#options.pollMs)
  }

  /** At once, or the next GO would be for a scene that is on already. A reading under way may still hold the last one. */
  async #readLoaded(): Promise<void> {
    await this.#reading
    await this.refresh()
  }

  async #read(driver: ConsoleDriver, library: ConsoleLibrary): Promise<void> {
    try {
      await this.#restored
      const reading = await this.#readSurely(library)
      if (reading && this.#driver === driver) this.#setState({ ...reading, supported: true, updatedAt: this.#now() })
    } catch (err) {
      this.#log.debug('Library read failed', { err })
    }
    if (this.#driver === driver) this.#reading = undefined
  }

  /** What the console leaves unanswered reads like a closed show, and the next GO would be refused for that. */
  async #readSurely(library: ConsoleLibrary): Promise<ConsoleLibraryReading | undefined> {
    const reading = await library.read()
    if (reading.showOpen || !this.#state.showOpen) return reading
    return (await this.#connection.isStillThere()) ? library.read() : undefined
  }

  #setState({ localScene: _, placeLost: __, ...reading }: ConsoleLibraryState): void {
    const before = this.#state
    const { activePath } = reading
    const serial = this.#options.serial()
    const isLoaded = activePath !== undefined && activePath !== this.#loadedPaths.get(serial)
    if (isLoaded) this.#hold(undefined)
    // What it had loaded before control came says nothing of where the show is.
    if (isLoaded && before.supported) this.#goesOnHere()
    const localScene = this.#localScene?.scene
    const isShowLost = !reading.activeIndex && !activePath && this.#loadedPaths.has(serial)
    const isElsewhere = this.#cuedOn !== undefined && this.#cuedOn !== serial
    const placeLost: ConsoleLibraryState['placeLost'] | false =
      reading.showOpen && (isElsewhere ? 'desk' : isShowLost && 'show')
    const state = { ...reading, ...(localScene && { localScene }), ...(placeLost && { placeLost }) }
    this.#state = state
    if (isLoaded) {
      this.#countLoad()
      if (!before.supported) {
        // The first GO doesn't wait for it.
        this.#loadedAtMs = Number.NEGATIVE_INFINITY
        this.#options.onHadLoaded()
      }
      this.#loadedPaths.set(serial, activePath)
      // Loaded at the desk while somebody else was told: nobody else would read what it has changed.
      if (before.supported && this.#followUps.length === 0) this.#followUp()
    }
    if (sameContent({ ...before, updatedAt: 0 }, { ...state, updatedAt: 0 })) return
    const { activeIndex, activePath: path, listUncertain } = state
    if (listUncertain && !before.listUncertain) {
      const message = 'Console scene list does not match the active scene; recall from the list is disabled'
      this.#log.warn(message, { activeIndex, path })
    }
    if (activeIndex > 0 && activeIndex !== before.activeIndex) {
      const name = state.scenes.find(({ index }) => index === activeIndex)?.name
      this.#log.info('Active console scene', { index: activeIndex, name, path })
    }
    this.#states.emit(state)
  }

  /** Why no scene can be loaded now, whichever it is. */
  refuse(confirmed: boolean): IpcFailure | undefined {
    if (confirmed !== true) return fail('VALIDATION', 'Scene recall must be confirmed')
    if (!this.#driver?.library) return NOT_CONNECTED
    if (refuseWithout(['scenes.recall'], this.#policy(), this.#log, 'Denied console scene recall')) {
      return fail('PERMISSION_DENIED', 'Your role cannot recall scenes')
    }
    if (!mayLoadConsoleScenes(this.#policy())) return NOT_ALL_STRIPS
    if (!this.#state.showOpen) return fail('CONFLICT', 'Open a show on the console first (Library → Open Show)')
    return undefined
  }

  /** The console says nothing about an action: only the scene that it names then, or a reading, tells that it heard. */
  async #act(
    action: (library: ConsoleLibrary) => Promise<boolean>,
    isOn: () => boolean,
  ): Promise<IpcFailure | undefined> {
    const acting = this.#actAlone(action, isOn)
    this.#acting = acting
    try {
      return await acting
    } finally {
      if (this.#acting === acting) this.#acting = undefined
    }
  }

  async #actAlone(
    action: (library: ConsoleLibrary) => Promise<boolean>,
    isOn: () => boolean,
  ): Promise<IpcFailure | undefined> {
    const driver = this.#driver
    const isInTime = await this.#options.onRecall()
    // It is not meant for another console that has come meanwhile.
    if (!driver?.library || this.#driver !== driver) return NOT_CONNECTED
    if (!isInTime) return TOO_LATE
    this.#cuedOn = this.#options.serial()
    const replaced = this.#localScene
    const loaded = new AbortController()
    const stopListening = driver.library.onLoaded(() => loaded.abort())
    this.#followUp()
    const isLoaded = (await action(driver.library)) && (await this.#isHeard(loaded.signal, isOn))
    stopListening()
    if (isLoaded) this.#countLoad()
    if (isLoaded && this.#driver === driver) {
      // Loaded once more while another client is told of it, the console's scene changes nothing else that we could see.
      if (!this.#state.consoleConfirmsLoad && this.#localScene === replaced) this.setLocalScene(undefined)
      return undefined
    }
    return (await this.#connection.isStillThere()) ? NOT_LOADED : NOT_ANSWERING
  }

  /** Somebody loads its scenes by hand. Another desk's show may go on all the same. */
  #goesOnHere(): void {
    if (this.#cuedOn !== this.#options.serial()) this.#cuedOn = undefined
  }

  #countLoad(): void {
    const serial = this.#options.serial()
    this.#loads.set(serial, this.loadsOn(serial) + 1)
    this.#loadedAtMs = performance.now()
  }

  async #isHeard(loaded: AbortSignal, isOn: () => boolean): Promise<boolean> {
    // It may be waiting for a yes at the desk.
    if (this.#state.consoleConfirmsLoad) return true
    const deadline = performance.now() + LOAD_LIMIT_MS
    while (performance.now() < deadline && (await pause(LOAD_LOOK_MS, loaded))) {
      await this.refresh()
      if (isOn()) return true
    }
    return loaded.aborted
  }

  /** The console doesn't report everything that a scene changes, so it is read again, twice. */
  #followUp(): void {
    this.#cancelFollowUp()
    const { settleMs, resettleMs } = this.#options
    this.#connection.setSceneLoading(true)
    this.#followUps = [
      setTimeout(() => {
        this.refresh()
        this.#connection.resync(SCENE_LOADED, { isShown: false })
      }, settleMs),
      setTimeout(() => {
        this.#cancelFollowUp()
        this.#connection.resync(SCENE_LOADED, { isShown: false })
        this.#connection.setSceneLoading(false)
      }, resettleMs),
    ]
  }

  #cancelFollowUp(): void {
    for (const timer of this.#followUps.splice(0)) clearTimeout(timer)
  }
}

/** There the console would load the same scene once more, over all that was set by hand since. */
function endOf({ scenes, activeIndex, listUncertain }: ConsoleLibraryState, direction: 'next' | 'prev') {
  if (direction === 'prev') return activeIndex === 1 ? 'first' : undefined
  // A list that couldn't be read holds one name, however long the show is.
  return activeIndex === scenes.length && activeIndex > 1 && !listUncertain ? 'last' : undefined
}

/** The one in control and the linked one. */
const DESKS_AT_WORK = 2

/** So far apart are two people who press for the same cue. */
const ONE_CUE_MS = 600

/** Whoever has asked for a step waits no longer than that to hear where it led. */
const STEP_LIMIT_MS = 2000

/** While another client is told of the console's changes, the scene is found by looking. */
const LOAD_LOOK_MS = 300
const LOAD_LIMIT_MS = 1500

const SCENE_LOADED = 'a scene was loaded at the console'
const NOT_ALL_STRIPS = fail(
  'PERMISSION_DENIED',
  'The console’s scenes change all strips, and you may change only some of them',
)
export const JUST_LOADED = fail('CONFLICT', 'A scene has just been loaded. Press again for another.')
const NOT_CONNECTED = fail('NOT_CONNECTED', 'No console connected')
const TOO_LATE = fail('CONFLICT', 'The console was busy, so it loaded no scene. Press again.')
const NOT_ANSWERING = fail('NOT_CONNECTED', 'The console isn’t answering, so it may not have loaded the scene')
const NOT_LOADED = fail('TIMEOUT', 'The console hasn’t said that it loaded the scene; look at it before you try again')
const LIST_UNCERTAIN =
  "The console's scene list couldn't be read reliably (a scene name may contain a comma), so recalling from it could load the wrong scene. Use Next/Previous, or recall it on the console."
