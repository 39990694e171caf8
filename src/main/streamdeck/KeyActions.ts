import { type ConsoleLibraryState, sceneAhead } from '../../shared/domain/consoleLibrary'
import type { ParamChange, ParamKey, ParamValue } from '../../shared/domain/params'
import { afterPress } from '../../shared/domain/switches'
import { SlotTaps } from '../../shared/fx/tapTempo'
import { fail, type IpcError, type IpcResult, ok } from '../../shared/ipc/results'
import type { StreamDeckAction } from '../../shared/schemas/streamDeck'
import { type ActionOf, pressKey } from '../../shared/streamdeck/keyKinds'
import { sameContent } from '../../shared/utils/sameContent'
import { runForComputer } from '../ipc/callContext'
import type { CategoryLogger } from '../logging/Logger'
import type { ConsoleLibraryService } from '../services/ConsoleLibraryService'
import type { ConsoleStateCache } from '../services/ConsoleStateCache'
import type { HeldButtons } from '../services/HeldButtons'

export interface KeyActionsDeps {
  setParams(changes: readonly ParamChange[]): IpcResult<void>
  buttons: Pick<HeldButtons, 'press' | 'release'>
  getValues(): Pick<ConsoleStateCache, 'get' | 'switchedAt'>
  library: Pick<ConsoleLibraryService, 'getState' | 'recall' | 'refresh' | 'refuse' | 'step'>
  /** The pages lock their controls meanwhile. */
  isDeskLocked(): boolean
  turnPage(target: ActionOf<'page'>['target']): Promise<void>
  /** `lost`: what the console holds in place of what the key has set. */
  onRefused(index: number, action: StreamDeckAction, error: IpcError, lost?: ParamChange): void
  log: CategoryLogger
}

/** Longer than the console takes to repeat what a key has written. */
const ECHO_MS = 300

/** So long a key shows that it was refused. */
export const REFUSAL_SHOWN_MS = 3000

/** Whoever presses again sooner hasn't read what he was asked. Later the key no longer asks. */
export const YES_MS = { from: 500, to: 10_000 }

/** Longer than a console can be away before the link counts as lost. */
const LOST_WITHIN_MS = 10_000

/** The details of a refusal that the next press overrules, while the key shows it. */
export const PRESS_AGAIN = 'press again'

const STEPS = { prev: -1, go: 0, next: 1 }

/** Carries out what keys are for. A press on a key is the confirmation that a scene recall asks for. */
export class KeyActions {
  readonly #deps: KeyActionsDeps
  /** What each key that is down has begun. Its release ends that, whatever the key stands for by then. */
  readonly #held = new Map<number, StreamDeckAction>()
  readonly #taps = new SlotTaps()
  /** By which press it was set last. */
  readonly #setBy = new Map<ParamKey, { index: number; action: StreamDeckAction; at: number }>()
  /** When a key switched it last. */
  readonly #toggledAt = new Map<ParamKey, number>()
  /** What a scene key has asked last, when, and where the console was then. */
  #asked: { command: string; at: number; before: ConsoleLibraryState } | undefined

  constructor(deps: KeyActionsDeps) {
    this.#deps = deps
  }

  async press(index: number, action: StreamDeckAction | undefined): Promise<void> {
    if (!action) return
    this.#held.set(index, action)
    const agreed = action.kind === 'scene' ? await this.#agree(action) : ok()
    if (agreed.ok) await this.#begin(index, action)
    else this.#report(index, action, agreed)
  }

  release(index: number): void {
    const action = this.#held.get(index)
    this.#held.delete(index)
    if (action) this.#report(index, action, this.#end(action))
  }

  /** A press and its release, as from a finger that leaves the keys on the device as they are. */
  async tryOut(index: number, action: StreamDeckAction): Promise<void> {
    await this.#begin(index, action)
    this.#end(action)
  }

  /** No key can be let go any more: a talkback that is held must not stay open. */
  letGo(): void {
    // The page that switches the device off holds none of them, and could let go of none.
    runForComputer(() => {
      for (const action of this.#held.values()) this.#end(action)
    })
    this.#held.clear()
  }

  /**
   * The console's show goes on from a scene that somebody has loaded since: nothing is left to be agreed to. In another show
   * the next press would load what nobody was asked about.
   */
  forgetQuestion(): void {
    if (this.#asked?.before.show === this.#deps.library.getState().show) this.#asked = undefined
  }

  /** The network has lost them all the way: whoever has pressed looks at the stage, and believes the microphone muted. */
  lost(changes: readonly ParamChange[]): void {
    for (const change of changes) {
      const press = this.#setBy.get(change.key)
      this.#setBy.delete(change.key)
      if (!press || performance.now() - press.at >= LOST_WITHIN_MS) continue
      this.#report(press.index, press.action, NOT_TAKEN, change)
    }
  }

  /** On the clock of `performance.now()`; 0 before the first tap. */
  lastTapAt(slot: number): number {
    return this.#taps.lastTapAt(slot)
  }

  async #begin(index: number, action: StreamDeckAction): Promise<void> {
    const { getValues, setParams, buttons, turnPage, isDeskLocked } = this.#deps
    const report = (done: IpcResult<unknown>) => this.#report(index, action, done)
    if (action.kind !== 'page' && isDeskLocked()) return report(STILL_READING)
    const write = (key: ParamKey, value: ParamValue) => {
      this.#setBy.set(key, { index, action, at: performance.now() })
      report(setParams([{ key, value }]))
    }
    await pressKey(action, {
      toggle: (key) => {
        const isOn = afterPress(key, getValues().get(key), this.#switchedByOthersMsAgo(key))
        this.#toggledAt.set(key, performance.now())
        write(key, isOn)
      },
      write,
      hold: async (key) => report(await buttons.press(key, true, false)),
      tap: (slot) => {
        const change = this.#taps.tap(slot, performance.now(), getValues())
        if (change) write(change.key, change.value)
      },
      changeScene: async (command) => report(await this.#changeScene(command)),
      turnPage,
    })
  }

  #switchedByOthersMsAgo(key: ParamKey): number {
    const at = this.#deps.getValues().switchedAt(key)
    const ownAt = this.#toggledAt.get(key) ?? Number.NEGATIVE_INFINITY
    // Who has muted by mistake opens it again with the next press.
    const isOwn = at >= ownAt && at < ownAt + ECHO_MS
    return isOwn ? Number.POSITIVE_INFINITY : performance.now() - at
  }

  #end(action: StreamDeckAction): IpcResult<void> {
    return action.kind === 'momentary' ? this.#deps.buttons.release(action.key) : ok()
  }

  #report(index: number, action: StreamDeckAction, done: IpcResult<unknown>, lost?: ParamChange): void {
    if (done.ok) return
    const { log, onRefused } = this.#deps
    log.warn('Stream Deck key refused', { ...action, reason: done.error.message })
    onRefused(index, action, done.error, lost)
  }

  /**
   * After a scene of this computer, in a show that was opened again, or at another desk, the console's next one is another
   * song. A key can't ask: its second press is the yes.
   */
  async #agree({ command }: ActionOf<'scene'>): Promise<IpcResult<void>> {
    const { library } = this.#deps
    const now = performance.now()
    const state = library.getState()
    const { localScene, activeIndex, placeLost } = state
    // Back at the desk whose next cue is due, a press is no answer to what was asked at the other one.
    const isSameDesk = (this.#asked?.before.placeLost === 'desk') === (placeLost === 'desk')
    const asked = isSameDesk ? this.#asked : undefined
    const askedMs = now - (asked?.at ?? Number.NEGATIVE_INFINITY)
    if (asked?.command === command && askedMs > YES_MS.from && askedMs < YES_MS.to) {
      this.#asked = undefined
      // A linked desk may be at the same place of the same show.
      return sameContent(placeIn(await library.refresh()), placeIn(asked.before)) ? ok() : MOVED_ON
    }
    // Saved without ever being recalled, it is a copy of what is on, and the console's show goes on.
    const isLocalOn = localScene?.loadedAt !== undefined
    // Where no scene is on, GO has nothing to load, and says so.
    if (!isLocalOn && (!placeLost || (command === 'go' && !activeIndex))) return ok()
    // Asked all the same, whoever may load no scenes would learn it only from his second press.
    if (library.refuse(true)) return ok()
    this.#asked = { command, at: now, before: state }
    const target = sceneAhead(state, STEPS[command])
    const does = target ? `would load “${target.name}” of` : 'is for'
    const lost = placeLost ? LOST[placeLost] : ''
    return fail(
      'CONFLICT',
      `${command.toUpperCase()} ${does} the console’s own show${lost}. Press again if you want that.`,
      PRESS_AGAIN,
    )
  }

  #changeScene(command: ActionOf<'scene'>['command']): Promise<IpcResult<unknown>> {
    const { library } = this.#deps
    if (command !== 'go') return library.step(command, true)
    const { show, scenes, activeIndex } = library.getState()
    return library.recall(activeIndex, true, scenes.find(({ index }) => index === activeIndex)?.name, show)
  }
}

const placeIn = ({ show, activeIndex, localScene }: ConsoleLibraryState) => [show, activeIndex, localScene?.loadedAt]

const LOST = {
  show: ', where no scene is loaded any more',
  desk: ', at another desk than the last scene',
}

const STILL_READING = fail(
  'CONFLICT',
  'The console is still being read, so the key did nothing. Press again in a moment.',
)

const NOT_TAKEN = fail('NOT_CONNECTED', 'The console has not taken the last press.')

/** The next scene would be another one than was named. */
const MOVED_ON = fail('CONFLICT', 'The console has loaded another scene since, so the key did nothing. Press again.')
