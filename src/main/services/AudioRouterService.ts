/*
 * Keeps the state of audio routing and steers a separate helper process that moves the sound.
 * Commands go out through RouterHelper, and its events come back to #follow, which turns them into
 * a new state for the listeners. start() passes several waits, so a new start, a stop, a quit or a
 * helper failure cancels the attempt before it, and a cancelled start leaves off when it wakes.
 * Settings are read from the store once, and start() and save() wait for that read before they use
 * or replace them.
 */
import type { ChildProcessWithoutNullStreams } from 'node:child_process'
import {
  type AudioRouterSettings,
  type AudioRouterState,
  DEFAULT_ROUTER_SETTINGS,
  findDevice,
  isRouting,
  SILENT_DBFS,
} from '../../shared/domain/audioRouter'
import { fail, type IpcResult, ok, type Unsubscribe } from '../../shared/ipc/results'
import { routerDocumentSchema, routerSettingsSchema } from '../../shared/schemas/audioRouter'
import { Emitter } from '../../shared/utils/Emitter'
import { type Patch, patched } from '../../shared/utils/patched'
import { sameContent } from '../../shared/utils/sameContent'
import type { CategoryLogger } from '../logging/Logger'
import type { JsonFileStore } from '../persistence/JsonFileStore'
import { pause } from './pause'
import { type HelperEvent, RouterHelper } from './RouterHelper'

export interface AudioRouterDeps {
  /** The program that moves the audio; absent where there is none. */
  helperPath: string | undefined
  spawn(path: string): ChildProcessWithoutNullStreams
  store: Pick<JsonFileStore, 'readOptional' | 'write'>
  file: string
  log: CategoryLogger
  /** Asks the system, which may ask the engineer. */
  askAudioAccess(): Promise<boolean>
}

/** A helper that has only just started takes a while to list the devices. */
const DEVICE_WAIT_MS = 8000

/** Three seconds. */
const SILENT_REPORTS = 30

const UNAVAILABLE = fail('VALIDATION', 'The audio router is only available on a Mac')
const INVALID = fail('VALIDATION', 'Those router settings aren’t valid')
const NO_ACCESS = 'macOS hasn’t allowed Corvane to use audio input: System Settings → Privacy & Security → Microphone'
const ALL_SILENT =
  'The interface’s inputs are completely silent. If Corvane’s audio-input access is off, turn it on in System Settings → Privacy & Security → Microphone, then start again.'

/** Passes audio between two interfaces of this computer. What goes wrong is told in its state. */
export class AudioRouterService {
  readonly #deps: AudioRouterDeps
  readonly #helper: RouterHelper | undefined
  readonly #states = new Emitter<AudioRouterState>()
  readonly #levels = new Emitter<readonly number[]>()
  readonly #deviceLists = new Emitter<void>()
  #state: AudioRouterState
  #loading: Promise<void> | undefined
  /** Of the start that is under way. It waits for devices and for the engineer, who may want something else by then. */
  #attempt = new AbortController()
  /**
   * Silent reports in a row. A report with sound in it, or a new run, sets it back to zero.
   */
  #silentReports = 0

  constructor(deps: AudioRouterDeps) {
    this.#deps = deps
    const { helperPath, spawn, log } = deps
    if (helperPath) {
      // The callbacks read #state when they are called, so the helper can be built before #state
      // is set below.
      this.#helper = new RouterHelper({
        spawn: () => spawn(helperPath),
        isNeeded: () => isRouting(this.#state),
        onEvent: (event) => this.#follow(event),
        onExit: (code) => this.#onExit(code),
        onFailure: (error) => {
          // Ends a start that is still waiting for devices, so it answers now instead of after the
          // full wait and leaves the error in place.
          this.#newAttempt()
          this.#update({ status: 'error', error })
        },
        log,
      })
    }
    this.#state = {
      available: helperPath !== undefined,
      status: helperPath ? 'stopped' : 'unavailable',
      settings: DEFAULT_ROUTER_SETTINGS,
      devices: [],
    }
  }

  /**
   * The attempt begins before the read, so a stop, another start or a quit in the meantime cancels
   * the automatic start. That start isn't awaited, because it may wait for devices and for an
   * answer from the system.
   */
  async init(): Promise<void> {
    if (!this.#helper) return
    const { signal } = this.#newAttempt()
    await this.#load()
    if (!this.#state.settings.autoStart || signal.aborted) return
    this.start().catch((err) => this.#deps.log.error('The audio router could not start', { err }))
  }

  dispose(): void {
    // Comes first, so a start that wakes up later sends nothing to a helper that is on its way
    // out.
    this.#newAttempt()
    this.#helper?.quit()
  }

  getState(): AudioRouterState {
    return this.#state
  }

  onState(listener: (state: AudioRouterState) => void): Unsubscribe {
    return this.#states.on(listener)
  }

  onLevels(listener: (peaks: readonly number[]) => void): Unsubscribe {
    return this.#levels.on(listener)
  }

  /** Answers at once; the devices come with a later state. */
  refreshDevices(): IpcResult<AudioRouterState> {
    if (!this.#helper) return UNAVAILABLE
    this.#helper.send({ cmd: 'devices' })
    return ok(this.#state)
  }

  /**
   * Checks the settings, waits for the first read, writes, and then takes them over. If the write
   * fails, the promise rejects and the state keeps the old settings, so it doesn't run ahead of
   * the file.
   */
  async save(settings: AudioRouterSettings): Promise<IpcResult<AudioRouterState>> {
    if (!this.#helper) return UNAVAILABLE
    const read = routerSettingsSchema.safeParse(settings)
    if (!read.success) return INVALID
    const next = read.data
    await this.#load()
    await this.#deps.store.write(this.#deps.file, { schemaVersion: 1, ...next })

    const before = this.#state.settings
    this.#update({ settings: next })
    if (!isRouting(this.#state)) return ok(this.#state)
    // Devices and buffer are part of the `start` command, so a change there needs a new one: a
    // buffer of 128 instead of 64 does, a new name for the same device doesn't.
    const needsRestart = (['interfaceUid', 'madiUid', 'buffer'] as const).some((field) => before[field] !== next[field])
    if (needsRestart) return this.start()
    // Compared by content, since the checked settings may hold a different array even where no
    // route has changed.
    if (!sameContent(before.routes, next.routes)) this.#helper.send({ cmd: 'routes', routes: next.routes })
    return ok(this.#state)
  }

  /**
   * Needs settings, devices and access, in this order. The signal is checked after the waits, and
   * a start that was overtaken answers ok with whatever state is current. What prevents a start is
   * put in the state as well, not returned as a failure.
   */
  async start(): Promise<IpcResult<AudioRouterState>> {
    if (!this.#helper) return UNAVAILABLE
    const { signal } = this.#newAttempt()
    await this.#load()
    if (this.#state.devices.length === 0) await this.#listDevices(this.#helper, signal)
    if (signal.aborted) return ok(this.#state)

    // Access isn't asked for while a device is missing, since the start would fail anyway.
    const mayListen = this.#missing() === undefined && (await this.#deps.askAudioAccess())
    if (signal.aborted) return ok(this.#state)
    // Once more: an interface may have gone, or another one been chosen, while the system was asking.
    const error = this.#missing() ?? (mayListen ? undefined : NO_ACCESS)
    const { interface: general, madi } = this.#chosen()
    // Without an error both devices were found, so the other two conditions just let the compiler
    // know.
    if (error || !general || !madi) {
      this.#update({ status: 'error', error })
      return ok(this.#state)
    }
    const { buffer, routes } = this.#state.settings
    // Set before the command goes out, so an error raised while sending stays in the state instead
    // of being replaced by `starting`.
    this.#update({ status: 'starting', error: undefined })
    this.#helper.send({ cmd: 'start', interface: general.uid, madi: madi.uid, buffer, routes })
    return ok(this.#state)
  }

  stop(): IpcResult<AudioRouterState> {
    this.#newAttempt()
    if (!this.#helper) return ok(this.#state)
    // Sending can launch a helper, and there is no point in launching one to tell it to stop.
    if (this.#helper.isRunning) this.#helper.send({ cmd: 'stop' })
    this.#update({ status: 'stopped', latencyMs: undefined, dropped: undefined })
    return ok(this.#state)
  }

  /** Ends the one before. */
  #newAttempt(): AbortController {
    this.#attempt.abort()
    this.#attempt = new AbortController()
    return this.#attempt
  }

  /** Once, for whoever comes first: settings saved before must not be replaced by older ones. */
  #load(): Promise<void> {
    this.#loading ??= this.#read()
    return this.#loading
  }

  async #read(): Promise<void> {
    const stored = await this.#deps.store.readOptional(this.#deps.file, routerDocumentSchema)
    if (!stored) return
    // The version belongs to the file and not to the settings; save() adds it again.
    const { schemaVersion: _, ...settings } = stored
    this.#update({ settings })
  }

  async #listDevices(helper: RouterHelper, signal: AbortSignal): Promise<void> {
    const listed = new AbortController()
    // Listens before it asks, so a quick answer can't be missed.
    const stop = this.#deviceLists.on(() => listed.abort())
    helper.send({ cmd: 'devices' })
    // Ends at the first of three: a list, a cancelled attempt or 8000 ms. It doesn't tell which,
    // so start() looks at the signal next and learns from #missing whether the devices are there.
    await pause(DEVICE_WAIT_MS, AbortSignal.any([listed.signal, signal]))
    stop()
  }

  #chosen() {
    const { settings, devices } = this.#state
    return {
      interface: findDevice(devices, settings.interfaceUid, settings.interfaceName),
      madi: findDevice(devices, settings.madiUid, settings.madiName),
    }
  }

  /** Why there is nothing to route between. */
  #missing(): string | undefined {
    const { interfaceUid, interfaceName, madiName } = this.#state.settings
    const { interface: general, madi } = this.#chosen()
    if (general && madi) return undefined
    if (!interfaceUid && !interfaceName) return 'Choose the two interfaces first'
    // With both absent, the interface is the one that is named. A stored name is preferred, as in
    // `Apollo isn’t connected`; without one it reads `the interface isn’t connected`.
    return `${general ? madiName || 'the MADI interface' : interfaceName || 'the interface'} isn’t connected`
  }

  #follow(event: HelperEvent): void {
    const { log } = this.#deps
    switch (event.event) {
      case 'devices':
        this.#update({ devices: event.devices })
        // Follows the update, because it wakes a start that reads the devices from the state.
        this.#deviceLists.emit()
        break
      case 'running': {
        const { event: _, ...running } = event
        this.#silentReports = 0
        this.#update({ ...running, status: 'running', error: undefined, warning: undefined })
        const { rate, buffer, latencyMs } = running
        log.info('Audio router running', { rate, buffer, latencyMs })
        break
      }
      case 'levels':
        // Reports that arrive after a stop are ignored, as they could otherwise raise a warning
        // about audio that no longer runs.
        if (this.#state.status !== 'running') break
        this.#levels.emit(event.peaks)
        this.#listenForSilence(event.peaks)
        break
      case 'stopped':
        this.#update({ status: 'stopped', latencyMs: undefined, dropped: undefined, warning: undefined })
        break
      case 'error':
        this.#update({ status: 'error', error: event.message })
        log.warn('Audio router', { reason: event.message })
    }
  }

  #onExit(code: number | null): void {
    // An exit while nothing is routed is the normal end of an idle helper.
    if (!isRouting(this.#state)) return
    this.#deps.log.warn('Audio router helper stopped unexpectedly', { code })
    this.#update({ status: 'error', error: 'The audio router stopped unexpectedly' })
  }

  /** Inputs always carry some noise. Where all of them are silent, the system lets us hear nothing. */
  #listenForSilence(peaks: readonly number[]): void {
    const { settings, dropped = [], warning } = this.#state
    // Peaks belong to routes by position, so index has to count the full list. With two interface
    // routes first, peaks of [-120, -120, -20, -20] give [-120, -120]; with `dropped` at [0, 1]
    // they give an empty list. A route without a peak counts as silent.
    const inputs = settings.routes.flatMap(({ from }, index) =>
      from === 'interface' && !dropped.includes(index) ? [peaks[index] ?? SILENT_DBFS] : [],
    )
    // every() is true for an empty list, so without the length check routes that use no interface
    // input would count as silent.
    const isSilent = inputs.length > 0 && inputs.every((peak) => peak <= SILENT_DBFS)
    this.#silentReports = isSilent ? this.#silentReports + 1 : 0
    const next = this.#silentReports >= SILENT_REPORTS ? ALL_SILENT : undefined
    // Reports come about ten times a second, so an unchanged warning must not publish a state each
    // time.
    if (next !== warning) this.#update({ warning: next })
  }

  /**
   * A field given as undefined disappears from the state, which is how old errors, warnings and
   * latencies are cleared.
   */
  #update(changes: Patch<AudioRouterState>): void {
    this.#state = patched(this.#state, changes)
    this.#states.emit(this.#state)
  }
}
