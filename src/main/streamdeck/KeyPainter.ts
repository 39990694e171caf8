import type { KeyFace } from '../../shared/streamdeck/keyFace'
import type { CategoryLogger } from '../logging/Logger'
import { TaskChain } from '../services/TaskChain'
import type { DeckHandle, KeyRenderer } from './deckDevice'
import { solidKey } from './keyImages'
import { withTimeout } from './withTimeout'

interface KeyPainterDeps {
  /** What the key shows at this moment. */
  faceAt: (index: number) => KeyFace
  render: KeyRenderer
  log: CategoryLogger
}

/** Brings faces to the device, one key at a time, and only where they have changed. */
export class KeyPainter {
  readonly #deps: KeyPainterDeps
  readonly #turns = new TaskChain()
  #device: DeckHandle | undefined
  /** What the device shows, as far as we know. */
  readonly #shown = new Map<number, string>()
  readonly #due = new Set<number>()

  constructor(deps: KeyPainterDeps) {
    this.#deps = deps
  }

  /** Paints another device from now on, or none. */
  use(device: DeckHandle | undefined): void {
    this.#device = device
    this.#shown.clear()
    this.#due.clear()
  }

  /** Paints every key, also those that should show the right face already. */
  paintAll(): Promise<void> {
    this.#shown.clear()
    return this.paint(Array(this.#device?.keyCount ?? 0).keys())
  }

  /** Ends once these keys show their faces. */
  paint(indexes: Iterable<number>): Promise<void> {
    for (const index of indexes) this.#due.add(index)
    return this.#turns.run(() => this.#paintDue())
  }

  /** Each face is worked out just before it is sent, so that an older one never replaces a newer one. */
  async #paintDue(): Promise<void> {
    const device = this.#device
    for (const index of [...this.#due]) {
      if (!device || device !== this.#device) return
      if (this.#due.delete(index)) await this.#paintKey(device, index)
    }
  }

  async #paintKey(device: DeckHandle, index: number): Promise<void> {
    const { faceAt, render, log } = this.#deps
    const face = faceAt(index)
    const signature = JSON.stringify(face)
    if (this.#shown.get(index) === signature) return
    this.#shown.set(index, signature)
    try {
      const picture = render(face, device.iconSize) ?? solidKey(face, device.iconSize)
      await withTimeout(device.fillKey(index, picture))
    } catch (err) {
      this.#shown.delete(index) // the next paint tries again
      log.debug('Stream Deck paint failed', { key: index, err })
    }
  }
}
