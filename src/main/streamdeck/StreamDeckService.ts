import { defaultStreamDeckConfig } from '../../shared/defaults/streamDeck'
import type { ParamChange, ParamChangeBatch, ParamKey, ParamValues } from '../../shared/domain/params'
import { UNSEEN_MS } from '../../shared/domain/switches'
import { tapLit, tapTarget } from '../../shared/fx/tapTempo'
import { fail, type IpcError, type IpcResult, ok, type Unsubscribe } from '../../shared/ipc/results'
import {
  type StreamDeckAction,
  type StreamDeckConfig,
  type StreamDeckPage,
  type StreamDeckStatus,
  streamDeckConfigSchema,
} from '../../shared/schemas/streamDeck'
import { KEY_COLORS } from '../../shared/streamdeck/keyColors'
import { type KeyFace, keyFace, openPastMute, ownerText } from '../../shared/streamdeck/keyFace'
import { changedKey, keyDependencies, mutedStrip } from '../../shared/streamdeck/keyKinds'
import { Emitter } from '../../shared/utils/Emitter'
import { errorText } from '../../shared/utils/errorText'
import { clamp } from '../../shared/utils/faderLaw'
import { type ConsoleLibraryService, JUST_LOADED } from '../services/ConsoleLibraryService'
import { STILL_MUTED } from '../services/HeldButtons'
import { TaskChain } from '../services/TaskChain'
import type { DeckHandle, DeckProvider, KeyRenderer } from './deckDevice'
import { KeyActions, type KeyActionsDeps, PRESS_AGAIN, REFUSAL_SHOWN_MS, YES_MS } from './KeyActions'
import { KeyPainter } from './KeyPainter'
import { withTimeout } from './withTimeout'

export interface StreamDeckDeps extends Omit<KeyActionsDeps, 'turnPage' | 'onRefused'> {
  provider: DeckProvider
  render: KeyRenderer
  loadConfig(): Promise<StreamDeckConfig | undefined>
  saveConfig(config: StreamDeckConfig): Promise<void>
  /** The page that was shown last, in an earlier run. */
  loadPage(): Promise<number | undefined>
  savePage(page: number): Promise<void>
  onBatch(listener: (batch: ParamChangeBatch) => void): Unsubscribe
  library: Pick<ConsoleLibraryService, 'getState' | 'onState' | 'recall' | 'refresh' | 'refuse' | 'step'>
  /** The console that the keys work on. */
  desk: {
    isAway(): boolean
    /** Given while another one is linked. */
    label(): string | undefined
    onChange(listener: () => void): Unsubscribe
  }
  /** How often a device is looked for while none is open. */
  pollMs?: number
}

const POLL_MS = 3000
const FLASH_TICK_MS = 30

const UNAVAILABLE = 'Stream Deck support is not available in this build'
const IN_USE = 'The Stream Deck is in use by another app. Quit the Elgato Stream Deck app to use it with Corvane.'

/** How the USB driver tells that it can't have a device to itself. */
const SAYS_IN_USE = /exclusive|access|open|busy|cannot/i

/** Drives one Stream Deck: its keys show the console as it is, and change it. */
export class StreamDeckService {
  readonly #deps: StreamDeckDeps
  readonly #statuses = new Emitter<StreamDeckStatus>()
  readonly #refusals = new Emitter<string | ParamChange>()
  /** By key, what was refused a moment ago. */
  readonly #refused = new Map<number, { action: StreamDeckAction; error: IpcError }>()
  readonly #actions: KeyActions
  readonly #painter: KeyPainter
  readonly #values: ParamValues
  /** Reads and writes of the stored layout, in the order in which they were asked for. */
  readonly #documents = new TaskChain()
  readonly #stops: Unsubscribe[] = []
  #config = defaultStreamDeckConfig()
  /** The layout is the user's own, and no other device changes it. */
  #isCustomised = false
  #page = 0
  /** When the computer took the keys from under the hand. */
  #turnedAt = Number.NEGATIVE_INFINITY
  #isPlayed = false
  #device: DeckHandle | undefined
  #error: string | undefined
  #lastFailure: string | undefined
  #isOpening = false
  /** The last device, while it is being let go. It can't be opened again before. */
  #closing: Promise<void> = Promise.resolve()
  #isDisposed = false
  #lookTimer: NodeJS.Timeout | undefined
  #flashTimer: NodeJS.Timeout | undefined

  constructor(deps: StreamDeckDeps) {
    this.#deps = deps
    this.#values = new Proxy({}, { get: (_, key) => deps.getValues().get(key as ParamKey) })
    this.#actions = new KeyActions({
      ...deps,
      turnPage: (target) => this.#turnPage(target),
      onRefused: (...refusal) => this.#showRefusal(...refusal),
    })
    this.#painter = new KeyPainter({ ...deps, faceAt: (index) => this.#faceAt(index) })
  }

  async start(): Promise<void> {
    const { provider, onBatch, library, desk, log } = this.#deps
    await this.#documents.run(async () => {
      const stored = await this.#deps.loadConfig().catch(() => undefined)
      if (stored) this.#adopt(stored)
      const page = (await this.#deps.loadPage().catch(() => undefined)) ?? 0
      if (isOfUse(this.#config.pages[page])) this.#page = page
    })
    if (this.#isDisposed) return
    this.#stops.push(
      onBatch((batch) => this.#followConsole(batch)),
      library.onState(({ localScene, placeLost }) => {
        if (!localScene && !placeLost) this.#takeBackQuestions()
        void this.#paintWhere(({ kind }) => kind === 'scene')
      }),
      desk.onChange(() => this.#paintWhere(() => true)),
    )
    if (!provider.available) {
      this.#error = UNAVAILABLE
      log.warn('Stream Deck library unavailable', { reason: provider.loadError })
    }
    this.#lookAgain(0)
    this.#announce()
  }

  getStatus(): StreamDeckStatus {
    const { model, columns = 5, rows = 3, keyCount = 15 } = this.#device ?? {}
    return {
      supported: this.#deps.provider.available,
      connected: this.#device !== undefined,
      ...(model !== undefined && { model }),
      columns,
      rows,
      keyCount,
      page: this.#page,
      ...(this.#isPlayed && { isPlayed: true }),
      ...(this.#error !== undefined && { error: this.#error }),
    }
  }

  getConfig(): StreamDeckConfig {
    return this.#config
  }

  onStatus(listener: (status: StreamDeckStatus) => void): Unsubscribe {
    return this.#statuses.on(listener)
  }

  /** Hears why a key did nothing: whoever pressed it looks at the stage. */
  onRefused(listener: (reason: string | ParamChange) => void): Unsubscribe {
    return this.#refusals.on(listener)
  }

  async setConfig(next: unknown): Promise<IpcResult<StreamDeckConfig>> {
    const read = streamDeckConfigSchema.safeParse(next)
    if (!read.success) return fail('VALIDATION', 'Invalid Stream Deck configuration', read.error.issues)
    let applied: Promise<void> | undefined
    await this.#documents.run(async () => {
      // Not before it is stored: when that fails, the keys must go on doing what they show.
      await this.#deps.saveConfig(read.data)
      applied = this.#apply(read.data)
    })
    await applied
    return ok(read.data)
  }

  /** For whoever sits at the computer. Ends when the device shows it too. */
  showPage(page: number): Promise<void> {
    if (page !== this.#page) this.#turnedAt = performance.now()
    this.#isPlayed = false
    return this.#show(page)
  }

  async #show(page: number): Promise<void> {
    this.#page = clamp(page, 0, this.#config.pages.length - 1)
    // Keys are found by touch: after a restart GO would be a mute on another page.
    void this.#deps.savePage(this.#page).catch(() => {})
    this.#announce()
    await this.#paintAll()
  }

  /** As from a finger, and after every edit that was sent before: they are tried out, however slowly they are stored. */
  async press(index: number): Promise<IpcResult<void>> {
    await this.#documents.run(async () => {})
    const action = this.#actionAt(index)
    if (action) await this.#actions.tryOut(index, action)
    return ok()
  }

  async dispose(): Promise<void> {
    this.#isDisposed = true
    clearTimeout(this.#lookTimer)
    for (const stop of this.#stops.splice(0)) stop()
    await this.#letDeviceGo('quit')
  }

  #announce(): void {
    this.#statuses.emit(this.getStatus())
  }

  #adopt(config: StreamDeckConfig): void {
    this.#config = config
    this.#isCustomised = true
    this.#page = Math.min(this.#page, config.pages.length - 1)
  }

  async #apply(config: StreamDeckConfig): Promise<void> {
    const wasOff = !this.#config.enabled
    this.#adopt(config)
    const device = this.#device
    if (!config.enabled) await this.#letDeviceGo('disabled')
    else if (wasOff && !device) this.#lookAgain(0)
    this.#announce()
    if (!device || device !== this.#device) return
    await withTimeout(device.setBrightness(config.brightness)).catch(() => {})
    await this.#paintAll()
  }

  // Looking for a device

  get #wantsDevice(): boolean {
    return !this.#isDisposed && this.#config.enabled && this.#deps.provider.available
  }

  #lookAgain(inMs = this.#deps.pollMs ?? POLL_MS): void {
    clearTimeout(this.#lookTimer)
    if (this.#wantsDevice) this.#lookTimer = setTimeout(() => void this.#look(), inMs)
  }

  async #look(): Promise<void> {
    if (this.#device || this.#isOpening || !this.#wantsDevice) return
    this.#isOpening = true
    try {
      await this.#closing
      const device = await this.#deps.provider.open()
      if (device && this.#wantsDevice) await this.#take(device)
      else if (device) await closed(device)
    } catch (error) {
      this.#reportFailure(errorText(error))
    } finally {
      this.#isOpening = false
      if (!this.#device) this.#lookAgain()
    }
  }

  async #take(device: DeckHandle): Promise<void> {
    const { log } = this.#deps
    this.#device = device
    this.#error = undefined
    if (!this.#isCustomised) this.#config = defaultStreamDeckConfig(device.keyCount)
    device.onKey((index, down) => {
      if (device !== this.#device) return
      // Still asking after the yes, it would get another one.
      if (down && this.#refused.delete(index)) {
        void this.#painter.paint([index])
        this.#refusals.emit('')
      }
      if (!down) this.#actions.release(index)
      // It was meant for the key that lay there before. Shown on the new one, it would be pressed again.
      else if (performance.now() - this.#turnedAt < UNSEEN_MS) this.#refusals.emit(TURNED)
      else this.#play(index)
    })
    device.onGone((reason) => {
      if (device !== this.#device) return
      log.info('Stream Deck disconnected', { reason })
      this.#forgetDevice()
      this.#announce()
      this.#lookAgain()
    })
    try {
      await withTimeout(device.setBrightness(this.#config.brightness))
      await withTimeout(device.clear())
    } catch (error) {
      if (device !== this.#device) return // unplugged or switched off meanwhile
      this.#forgetDevice()
      await closed(device)
      throw error
    }
    if (device !== this.#device) return
    this.#lastFailure = undefined
    log.info('Stream Deck connected', { model: device.model, keys: device.keyCount })
    this.#painter.use(device)
    this.#announce()
    void this.#paintAll()
  }

  #reportFailure(message: string): void {
    this.#error = SAYS_IN_USE.test(message) ? IN_USE : message
    // Once, not at every look.
    if (message !== this.#lastFailure) this.#deps.log.warn('Stream Deck connect failed', { reason: message })
    this.#lastFailure = message
    this.#announce()
  }

  /** Everything that must not wait happens before the first pause: when the application quits, the console goes next. */
  async #letDeviceGo(reason: 'disabled' | 'quit'): Promise<void> {
    const device = this.#forgetDevice()
    if (!device) return
    this.#closing = withTimeout(device.clear())
      .catch(() => {})
      .then(() => closed(device))
    await this.#closing
    this.#deps.log.info('Stream Deck released', { reason })
    this.#announce()
  }

  #forgetDevice(): DeckHandle | undefined {
    const device = this.#device
    this.#device = undefined
    this.#painter.use(undefined)
    this.#actions.letGo()
    this.#flash()
    return device
  }

  // Keys

  #play(index: number): void {
    if (!this.#isPlayed) {
      this.#isPlayed = true
      this.#announce()
    }
    void this.#actions.press(index, this.#actionAt(index))
  }

  #actionAt(index: number): StreamDeckAction | undefined {
    return this.#keys[index]?.action
  }

  get #keys() {
    return this.#config.pages[this.#page]?.keys ?? {}
  }

  /** Past pages where no key does anything: there would be no way on. */
  #turnPage(target: 'next' | 'prev' | number): Promise<void> {
    if (typeof target === 'number') return this.#show(target)
    const { pages } = this.#config
    const step = target === 'next' ? 1 : pages.length - 1
    let page = this.#page
    do page = (page + step) % pages.length
    while (page !== this.#page && !isOfUse(pages[page]))
    return this.#show(page)
  }

  #faceAt(index: number): KeyFace {
    const now = performance.now()
    const { getValues, library, desk } = this.#deps
    const key = this.#keys[index]
    const face = keyFace(key, {
      values: getValues(),
      openOn: key && openPastMute(key, this.#values),
      library: library.getState(),
      desk: desk.label(),
      isAway: desk.isAway(),
      page: this.#page,
      pageCount: this.#config.pages.length,
      tapLit: (slot, periodMs) => tapLit(now, this.#actions.lastTapAt(slot), periodMs),
    })
    const refusal = this.#refused.get(index)
    // The page may have been turned since.
    if (!refusal || refusal.action !== this.#actionAt(index)) return face
    // Whoever takes it for a failure presses again, and skips a cue.
    if (refusal.error === JUST_LOADED.error) return { ...face, sub: 'LOADED' }
    const isMuted = refusal.error === STILL_MUTED.error
    const sub = refusal.error.details === PRESS_AGAIN ? 'SURE?' : isMuted ? 'MUTED' : 'FAILED'
    return { ...face, sub, background: KEY_COLORS.refused, foreground: '#000000' }
  }

  #showRefusal(index: number, action: StreamDeckAction, error: IpcError, lost?: ParamChange): void {
    const changed = changedKey(action)
    const owner = changed && ownerText(changed, { values: this.#deps.getValues() })
    this.#refusals.emit(lost ?? (owner ? `${owner}: ${error.message}` : error.message))
    const refusal = { action, error }
    this.#refused.set(index, refusal)
    const shownMs = error.details === PRESS_AGAIN ? YES_MS.to : REFUSAL_SHOWN_MS
    void this.#painter.paint([index])
    setTimeout(() => {
      if (this.#refused.get(index) !== refusal) return
      this.#refused.delete(index)
      void this.#painter.paint([index])
    }, shownMs).unref()
  }

  #takeBackQuestions(): void {
    const asking = [...this.#refused].filter(([, { error }]) => error.details === PRESS_AGAIN)
    if (asking.length === 0) return
    this.#actions.forgetQuestion()
    for (const [index] of asking) this.#refused.delete(index)
    this.#refusals.emit('')
  }

  #followConsole({ replace, changes, origin }: ParamChangeBatch): void {
    if (!this.#device) return
    if (origin === 'late') this.#actions.lost(changes)
    if (replace) return void this.#paintAll()
    const changed = new Set(changes.map(({ key }) => key))
    // Any other strip may open the microphone of one that is muted.
    void this.#paintWhere(
      (action) => mutedStrip(action) !== undefined || keyDependencies(action).some((key) => changed.has(key)),
    )
  }

  #paintAll(): Promise<void> {
    this.#flash()
    return this.#painter.paintAll()
  }

  #paintWhere(isDue: (action: StreamDeckAction) => boolean): Promise<void> {
    this.#flash()
    const count = this.#device?.keyCount ?? 0
    const due = Object.entries(this.#keys).filter(([index, { action }]) => Number(index) < count && isDue(action))
    return this.#painter.paint(due.map(([index]) => Number(index)))
  }

  /** Lets tap keys flash as long as one that has a delay is shown. */
  #flash(): void {
    const flashes = ({ action }: { action: StreamDeckAction }) =>
      action.kind === 'tap' && tapTarget(this.#deps.getValues(), action.slot) !== undefined
    if (this.#device && Object.values(this.#keys).some(flashes)) {
      this.#flashTimer ??= setInterval(() => void this.#paintWhere(({ kind }) => kind === 'tap'), FLASH_TICK_MS).unref()
    } else {
      clearInterval(this.#flashTimer)
      this.#flashTimer = undefined
    }
  }
}

const TURNED = 'A key was pressed as its page was turned at the computer, and did nothing.'

const isOfUse = (page: StreamDeckPage | undefined) =>
  page !== undefined && Object.values(page.keys).some(({ action }) => action.kind !== 'none')

/** Whether it works or not: there is nothing more to be done with that device. */
const closed = (device: DeckHandle) => withTimeout(device.close()).catch(() => {})
