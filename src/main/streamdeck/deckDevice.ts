import type { KeyFace } from '../../shared/streamdeck/keyFace'

/** One opened Stream Deck. Its keys are counted from 0, row by row. */
export interface DeckHandle {
  readonly model: string
  readonly columns: number
  readonly rows: number
  readonly keyCount: number
  /** The side of a key's picture, in pixels. */
  readonly iconSize: number
  onKey(listener: (index: number, down: boolean) => void): void
  /** The device has failed or was unplugged, told once. It is closed then. */
  onGone(listener: (reason: string) => void): void
  /** Takes a key's picture as red, green and blue of each pixel, row by row. */
  fillKey(index: number, rgb: Uint8Array): Promise<void>
  setBrightness(percent: number): Promise<void>
  /** Blanks every key. */
  clear(): Promise<void>
  close(): Promise<void>
}

export interface DeckProvider {
  /** This computer can drive a Stream Deck at all. */
  readonly available: boolean
  /** Why it can't. */
  readonly loadError?: string | undefined
  /** Opens the first device that is plugged in. */
  open(): Promise<DeckHandle | undefined>
}

/** Draws a face as `fillKey` takes it; nothing where it can't draw. */
export type KeyRenderer = (face: KeyFace, size: number) => Uint8Array | undefined
