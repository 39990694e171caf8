import type { ParamChange, ParamKey, ParamValue } from '../../shared/domain/params'
import { SlotTaps } from '../../shared/fx/tapTempo'
import type { IpcResult } from '../../shared/ipc/results'
import type { StreamDeckAction } from '../../shared/schemas/streamDeck'
import { type ActionOf, type KeyHands, pressKey } from '../../shared/streamdeck/keyKinds'
import type { CategoryLogger } from '../logging/Logger'
import type { ConsoleLibraryService } from '../services/ConsoleLibraryService'
import type { HeldButtons } from '../services/HeldButtons'

export interface KeyActionsDeps {
  setParams(changes: readonly ParamChange[]): IpcResult<void>
  buttons: Pick<HeldButtons, 'press' | 'release'>
  getValues(): { get(key: ParamKey): ParamValue | undefined }
  library: Pick<ConsoleLibraryService, 'getState' | 'recall' | 'step'>
  turnPage(target: ActionOf<'page'>['target']): Promise<void>
  log: CategoryLogger
}

/** Carries out what keys are for. A press on a key is the confirmation that a scene recall asks for. */
export class KeyActions {
  readonly #deps: KeyActionsDeps
  /** What each key that is down has begun. Its release ends that, whatever the key stands for by then. */
  readonly #held = new Map<number, StreamDeckAction>()
  readonly #taps = new SlotTaps()
  readonly #hands: KeyHands

  constructor(deps: KeyActionsDeps) {
    this.#deps = deps
    this.#hands = {
      valueOf: (key) => deps.getValues().get(key),
      write: (key, value) => this.#write(key, value),
      hold: (key) => this.#report(key, deps.buttons.press(key, true, false)),
      tap: (slot) => {
        const change = this.#taps.tap(slot, performance.now(), deps.getValues())
        if (change) this.#write(change.key, change.value)
      },
      changeScene: (command) => this.#changeScene(command),
      turnPage: (target) => deps.turnPage(target),
    }
  }

  async press(index: number, action: StreamDeckAction | undefined): Promise<void> {
    if (!action) return
    this.#held.set(index, action)
    await this.#begin(action)
  }

  release(index: number): void {
    const action = this.#held.get(index)
    this.#held.delete(index)
    if (action) this.#end(action)
  }

  /** A press and its release, as from a finger that leaves the keys on the device as they are. */
  async tryOut(action: StreamDeckAction): Promise<void> {
    await this.#begin(action)
    this.#end(action)
  }

  /** No key can be let go any more: a talkback that is held must not stay open. */
  letGo(): void {
    for (const action of this.#held.values()) this.#end(action)
    this.#held.clear()
  }

  /** On the clock of `performance.now()`; 0 before the first tap. */
  lastTapAt(slot: number): number {
    return this.#taps.lastTapAt(slot)
  }

  async #begin(action: StreamDeckAction): Promise<void> {
    await pressKey(action, this.#hands)
  }

  #end(action: StreamDeckAction): void {
    if (action.kind === 'momentary') this.#deps.buttons.release(action.key)
  }

  async #changeScene(command: ActionOf<'scene'>['command']): Promise<void> {
    const { library, log } = this.#deps
    const done = await (command === 'go'
      ? library.recall(library.getState().activeIndex, true)
      : library.step(command, true))
    if (!done.ok) log.warn('Stream Deck scene action refused', { command, reason: done.error.message })
  }

  #write(key: ParamKey, value: ParamValue): void {
    this.#report(key, this.#deps.setParams([{ key, value }]))
  }

  #report(key: ParamKey, done: IpcResult<void>): void {
    if (!done.ok) this.#deps.log.warn('Stream Deck action refused', { key, reason: done.error.message })
  }
}
