/*
 * Plays the console's show library on top of the desk's parameters. A write to the action address
 * reaches `#act` through the desk's consequences; it works out a scene number, and `#load` changes
 * faders, a name and the active scene through the desk, so subscribers hear of them. Scene numbers
 * start at 1, and 0 means that none is loaded.
 */
import { WING_LIB } from '../../src/main/protocol/wing/WingLibrary'
import type { Desk } from './Desk'

export interface Show {
  name: string
  scenes: readonly string[]
}

export const EMULATOR_SHOW: Readonly<Show> = {
  name: 'DEMO',
  scenes: ['Soundcheck', 'Verse', 'Chorus', 'Bridge', 'Outro'],
}

/** The show that is open on the console, and the scenes that it loads. */
export class ShowLibrary {
  /** Every action that was asked for, in order. */
  readonly actions: string[] = []
  readonly #desk: Desk
  #show: Show | null = null

  constructor(desk: Desk) {
    this.#desk = desk
    desk.tree.put(WING_LIB.confirmLoad, 'bool', 0)
    desk.follow((address, value) => {
      if (address === WING_LIB.action) this.#act(String(value))
    })
  }

  /**
   * Puts and tells the leaves directly, without the desk's consequences; otherwise the 'IDLE'
   * written here would count as an action. The mix stays as it is.
   */
  open(show: Show | null): void {
    this.#show = show
    const { tree } = this.#desk
    for (const [address, wire, value] of [
      [WING_LIB.show, 'string', show ? `I:${show.name}` : ''],
      [WING_LIB.activeIndex, 'int', 0],
      [WING_LIB.activePath, 'string', ''],
      [WING_LIB.scenes, 'string', show?.scenes[0] ?? ''],
      [WING_LIB.actionIndex, 'int', 0],
      [WING_LIB.action, 'string', 'IDLE'],
    ] as const) {
      this.#desk.tell(address, tree.put(address, wire, value))
    }
  }

  /** The console answers with one text whose lines are joined by NUL. */
  describe(): string {
    const scenes = this.#show?.scenes ?? []
    return [
      ['$scenes', `list [${scenes.join(', ')}]`],
      ['$actidx', `r/o int [0 .. ${scenes.length}]`],
      ['$active', 'r/o string'],
      ['$actshow', 'r/o string'],
      ['$action', 'list [IDLE, GOPREV, GONEXT, GO, PREV, NEXT, GOTAG]'],
      ['$actionidx', 'int [0 .. 16384]'],
    ]
      .map(([name = '', type]) => `  ${name.padEnd(15)}${type}`)
      .join('\0')
  }

  #act(action: string): void {
    // Noted even when no show is open.
    this.actions.push(action)
    if (!this.#show) return
    const { tree } = this.#desk
    const current = tree.number(WING_LIB.activeIndex)
    // An action index of 0 reloads the current scene. If that is 0 too, `#load` finds no scene and
    // does nothing.
    if (action === 'GO') this.#load(tree.number(WING_LIB.actionIndex) || current)
    // Stops at the last scene: with five scenes, a step from 5 loads 5 again.
    if (action === 'GONEXT') this.#load(Math.min(this.#show.scenes.length, current + 1))
    if (action === 'GOPREV') this.#load(Math.max(1, current - 1))
    // `derive` runs no consequences, so this reset does not come back here as another action.
    this.#desk.derive(WING_LIB.action, 'IDLE', { silent: true })
  }

  /** Each scene sets a mix of its own on the first channels, so that a recall shows. */
  #load(index: number): void {
    const scene = this.#show?.scenes[index - 1]
    if (!this.#show || scene === undefined) return
    // As a change at the desk, it also gets past addresses that refuse remote writes.
    const set = (address: string, value: number | string) => this.#desk.change(address, value, 'surface')
    // Channel 2 gets 0 dB in scene 3, as (2 + 3) % 5 is 0, and -6 dB in scene 5. Subtracting from
    // 0 avoids the -0 that -3 * 0 would give.
    for (let channel = 1; channel <= 8; channel++) set(`/ch/${channel}/fdr`, 0 - 3 * ((channel + index) % 5))
    set('/ch/1/name', `${scene} Kick`)
    set(WING_LIB.activeIndex, index)
    set(WING_LIB.activePath, `I:${this.#show.name}/${scene}.snap`)
  }
}
