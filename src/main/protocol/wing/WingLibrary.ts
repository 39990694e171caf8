import type { Unsubscribe } from '../../../shared/ipc/results'
import { Emitter } from '../../../shared/utils/Emitter'
import { firstText, type OscArg, type OscMessage, osci, oscs, textsOf } from '../../transport/oscCodec'
import type { ConsoleLibrary, ConsoleLibraryReading } from '../consoleDriver'
import { PATIENT_TRIES } from './requests'
import { TEXT_MAX } from './valueCodec'

export const WING_LIB = {
  node: '/$ctl/lib',
  show: '/$ctl/lib/$actshow',
  activeIndex: '/$ctl/lib/$actidx',
  activePath: '/$ctl/lib/$active',
  /** A plain read gives the first name only. */
  scenes: '/$ctl/lib/$scenes',
  actionIndex: '/$ctl/lib/$actionidx',
  action: '/$ctl/lib/$action',
  confirmLoad: '/$ctl/$globals/cf_load',
} as const

/** After one lost datagram the show would count as closed, and its next scene would be refused. */
const TRIES = 2

/** Networks with two ways to one console bring a datagram twice within this time. */
const DUPLICATE_MS = 100

/** What the library needs from the driver. */
export interface WingLibraryIo {
  /** Undefined when all tries stay unanswered. */
  ask(address: string, tries: number, args?: readonly OscArg[]): Promise<OscMessage | undefined>
  /** Done when it has left. */
  send(message: OscMessage): Promise<void>
}

/** The shows and scenes on the console. */
export class WingLibrary implements ConsoleLibrary {
  readonly #loads = new Emitter<void>()
  readonly #openings = new Emitter<void>()
  /** Until then what comes unasked may be an answer once more. */
  #answersUntil = Number.NEGATIVE_INFINITY
  /** The latest answers come twice. */
  #isDoubled = false
  /** The scene that the console has named last, empty before the first; until it tells of another. */
  #heldPath: string | undefined
  /** Done when the latest action has left. */
  #acting: Promise<unknown> = Promise.resolve()

  constructor(private readonly io: WingLibraryIo) {}

  /** What the console leaves unanswered counts as empty. */
  async read(): Promise<ConsoleLibraryReading> {
    const reading = await this.#readOnce()
    // A scene that is loaded between two answers puts its name beside the position of the one before.
    return reading.listUncertain ? this.#readOnce() : reading
  }

  /** Nobody tells of a scene that was loaded while the link was down. */
  async look(): Promise<void> {
    await this.#askShow()
    this.#notice(await this.io.ask(WING_LIB.activePath, TRIES))
  }

  onLoaded(listener: () => void): Unsubscribe {
    return this.#loads.on(listener)
  }

  onOpened(listener: () => void): Unsubscribe {
    return this.#openings.on(listener)
  }

  /**
   * To be called with what the console says unasked. It names the active scene with every load, and none when it opens a
   * show; each load has the whole console read again. An answer brought twice is no news: then the show, which no load
   * names, has come twice before.
   */
  pushed(message: OscMessage): void {
    const { address } = message
    const mayBeAnswer = performance.now() <= this.#answersUntil
    if (address === WING_LIB.show) this.#isDoubled = mayBeAnswer
    if (address !== WING_LIB.activePath || (mayBeAnswer && this.#isDoubled)) return
    const isLoaded = textOf(message) !== ''
    if (isLoaded) this.#heldPath = undefined
    const news = isLoaded ? this.#loads : this.#openings
    news.emit()
  }

  dispose(): void {
    this.#loads.clear()
    this.#openings.clear()
  }

  #notice(pathReply: OscMessage | undefined): void {
    if (!pathReply) return
    const path = textOf(pathReply)
    const isNew = path !== '' && this.#heldPath !== undefined && this.#heldPath !== path
    this.#heldPath = path
    if (isNew) this.#loads.emit()
  }

  async #readOnce(): Promise<ConsoleLibraryReading> {
    const [showReply, indexReply, pathReply, confirmReply] = await Promise.all([
      this.#askShow(),
      this.io.ask(WING_LIB.activeIndex, TRIES),
      this.io.ask(WING_LIB.activePath, TRIES),
      this.io.ask(WING_LIB.confirmLoad, TRIES),
    ])
    this.#notice(pathReply)
    const confirms = confirmReply && { consoleConfirmsLoad: numberOf(confirmReply) === 1 }
    const showPath = textOf(showReply)
    if (!showPath) return { showOpen: false, scenes: [], activeIndex: 0, ...confirms }

    const { names, count } = await this.#readScenes()
    const activeIndex = numberOf(indexReply)
    const activePath = textOf(pathReply)
    const listUncertain = names.length > count || isShifted(names, activeIndex, activePath)
    // The file that the loaded scene came from bears its right name.
    if (listUncertain && activePath && activeIndex > 0 && activeIndex <= names.length)
      names[activeIndex - 1] = sceneNameFromPath(activePath)
    return {
      showOpen: true,
      show: showNameFromPath(showPath),
      scenes: names.map((name, i) => ({ index: i + 1, name })),
      activeIndex,
      ...(activePath && { activePath }),
      listUncertain,
      ...confirms,
    }
  }

  async #askShow(): Promise<OscMessage | undefined> {
    const reply = await this.io.ask(WING_LIB.show, TRIES)
    this.#isDoubled = false
    this.#answersUntil = performance.now() + DUPLICATE_MS
    return reply
  }

  recall(index: number): Promise<boolean> {
    return this.#act(index, 'GO')
  }

  /** The console follows its own list only while the action index is 0. */
  step(direction: 'next' | 'prev', from: number): Promise<boolean> {
    return this.#act(0, direction === 'next' ? 'GONEXT' : 'GOPREV', async () => {
      const reply = await this.io.ask(WING_LIB.activeIndex, TRIES)
      return reply !== undefined && numberOf(reply) === from
    })
  }

  /** One after the other: the console keeps a single number for them all. */
  #act(index: number, action: string, isStillMeant = async () => true): Promise<boolean> {
    const acted = this.#acting.then(async () => {
      const isChosen = (await this.#choose(index)) && (await isStillMeant())
      if (isChosen) await this.io.send({ address: WING_LIB.action, args: [oscs(action)] })
      return isChosen
    })
    this.#acting = acted
    return acted
  }

  /** Lost on its way, the number would stay that of another scene, and the console would load that one. */
  async #choose(index: number): Promise<boolean> {
    for (let tries = 0; tries < PATIENT_TRIES; tries++) {
      await this.io.send({ address: WING_LIB.actionIndex, args: [osci(index)] })
      const reply = await this.io.ask(WING_LIB.actionIndex, TRIES)
      if (!reply) return false
      if (numberOf(reply) === index) return true
    }
    return false
  }

  /** A comma in a name splits it: then there are more names than scenes. */
  async #readScenes(): Promise<{ names: string[]; count: number }> {
    const reply = await this.io.ask(WING_LIB.node, TRIES, [oscs('?')])
    const description = textsOf(reply?.args ?? []).join('\n')
    const listed = parseSceneList(description)
    const first = listed.length > 0 ? '' : textOf(await this.io.ask(WING_LIB.scenes, TRIES))
    const names = (first ? [first] : listed).map(sceneNameFromPath)
    const count = /\$actidx\s[^[]*\[0 \.\. (\d+)\]/.exec(description)?.[1]
    return { names, count: count === undefined ? names.length : Number(count) }
  }
}

/** The scene names in the description of the library node. */
export function parseSceneList(description: string): string[] {
  const entries = description.split(/[\0\r\n]+/)
  const entry = entries.find((text) => /(^|\s)\$scenes(\s|$)/.test(text)) ?? description
  const scenes = entry.indexOf('$scenes')
  const open = scenes < 0 ? -1 : entry.indexOf('[', scenes)
  if (open < 0) return []
  const rest = entry.slice(open + 1)
  // A name may hold a "]" itself: the list ends at the one that nothing but the next entry follows.
  const list = /^([^$]*?)\]\s*(?:$|\$)/.exec(rest)?.[1] ?? (rest.includes(']') ? rest.slice(0, rest.indexOf(']')) : '')
  return list
    .split(',')
    .map((name) => name.trim().slice(0, TEXT_MAX))
    .filter(Boolean)
}

/** "I:SHOW2/scene_1.snap" is "scene_1". */
export const sceneNameFromPath = (path: string): string =>
  path.slice(Math.max(path.lastIndexOf('/'), path.lastIndexOf('\\')) + 1).replace(/\.(snap|snip|show)$/i, '')

/** "I:SHOW2/scene_1.snap" is in "SHOW2". */
export function showNameFromPath(path: string): string {
  const local = path.replace(/^[a-z]:/i, '')
  return local.split(/[/\\]/).find(Boolean) ?? local
}

/** The positions don't match the console's own numbers. */
function isShifted(names: readonly string[], activeIndex: number, activePath: string): boolean {
  const listed = names[activeIndex - 1]
  if (listed === undefined || !activePath) return false
  const plain = (name: string) => name.trim().toLowerCase()
  return plain(listed) !== plain(sceneNameFromPath(activePath))
}

const textOf = (reply: OscMessage | undefined): string =>
  (firstText(reply?.args ?? []) ?? '').slice(0, TEXT_MAX).replace(/\0+$/, '').trim()

/** The text comes first: the console's integers can be off from what it shows. */
function numberOf(reply: OscMessage | undefined): number {
  const text = textOf(reply)
  if (/^-?\d+$/.test(text)) return Number(text)
  const last = reply?.args.findLast((arg) => arg.type === 'i' || arg.type === 'f')?.value
  return typeof last === 'number' ? Math.round(last) : Number.parseInt(text, 10) || 0
}
