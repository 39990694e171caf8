import type { KeyFace } from '../../../shared/streamdeck/keyFace'
import type { DeckHandle, KeyRenderer } from '../deckDevice'

/** Sends the face itself in place of its picture, for `FakeDeck` to read. */
export const faceAsPicture: KeyRenderer = (face) => Buffer.from(JSON.stringify(face))

/** An opened device. Its keys show what was sent to them last. */
export class FakeDeck implements DeckHandle {
  readonly model = 'Stream Deck MK.2'
  readonly iconSize = 72
  readonly shown: KeyFace[] = []
  /** The keys that were sent a picture, in that order. */
  painted: number[] = []
  brightness: number | undefined
  isOpen = false
  /** How long a key takes to show a picture. */
  fillMs: (index: number) => number = () => 0
  #keyListener: (index: number, down: boolean) => void = () => {}
  #goneListener: (reason: string) => void = () => {}

  constructor(
    readonly columns = 5,
    readonly rows = 3,
  ) {}

  get keyCount() {
    return this.columns * this.rows
  }

  open(): this {
    if (this.isOpen) throw new Error('cannot open device with path /dev/hidraw3')
    this.isOpen = true
    return this
  }

  press = (index: number) => this.#keyListener(index, true)
  release = (index: number) => this.#keyListener(index, false)
  tap(index: number) {
    this.press(index)
    this.release(index)
  }
  unplug() {
    this.isOpen = false
    this.#goneListener('could not read from HID device')
  }

  onKey(listener: (index: number, down: boolean) => void) {
    this.#keyListener = listener
  }
  onGone(listener: (reason: string) => void) {
    this.#goneListener = listener
  }
  async fillKey(index: number, picture: Uint8Array) {
    const ms = this.fillMs(index)
    if (ms > 0) await new Promise((resolve) => setTimeout(resolve, ms))
    this.shown[index] = JSON.parse(Buffer.from(picture).toString())
    this.painted.push(index)
  }
  async setBrightness(percent: number) {
    this.brightness = percent
  }
  async clear() {
    this.shown.length = 0
  }
  async close() {
    this.isOpen = false
  }
}
