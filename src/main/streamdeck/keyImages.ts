/*
 * Turns a key's face into the red, green and blue bytes that `fillKey` takes. The renderer loads
 * the canvas library at its first call, paints background, border and up to three texts on a
 * square canvas, and strips the alpha channel from the result. Without the library it returns
 * undefined, and `solidKey` makes a plain picture that needs no library.
 */
import type { SKRSContext2D } from '@napi-rs/canvas'
import { rgbOf } from '../../shared/streamdeck/keyColors'
import type { KeyFace } from '../../shared/streamdeck/keyFace'
import type { KeyRenderer } from './deckDevice'
import { lazily } from './loadLibrary'

type CanvasLibrary = typeof import('@napi-rs/canvas')

/** Room on both sides of a text, in pixels. */
const MARGIN_PX = 4

/** Sizes and heights are shares of the key's. A text that is too wide shrinks, down to its smallest part, before it is cut. */
const LINES = [
  { part: 'top', weight: 'normal', size: 0.15, smallest: 0.8, at: 0.17 },
  { part: 'label', weight: 'bold', size: 0.22, smallest: 0.6, at: 0.5 },
  { part: 'sub', weight: 'bold', size: 0.14, smallest: 1, at: 0.83 },
] as const

export function createCanvasKeyRenderer(): KeyRenderer {
  const canvas = lazily((load): CanvasLibrary => load('@napi-rs/canvas'))
  return (face, size) => {
    const { library } = canvas()
    // A failed load is remembered as well, so later calls come back here without another try.
    if (!library) return undefined
    const pen = library.createCanvas(size, size).getContext('2d')
    drawFace(pen, face, size)
    return withoutAlpha(pen.getImageData(0, 0, size, size).data)
  }
}

/** Where nothing can be drawn, a key still tells its state by its colour. */
export function solidKey({ background }: KeyFace, size: number): Uint8Array {
  // A background that can't be read as a colour gives a black key.
  const color = rgbOf(background) ?? [0, 0, 0]
  return new Uint8Array(size * size * 3).map((_, at) => color[at % 3] ?? 0)
}

function drawFace(pen: SKRSContext2D, face: KeyFace, size: number): void {
  pen.fillStyle = face.background
  pen.fillRect(0, 0, size, size)
  pen.strokeStyle = 'rgba(255,255,255,0.12)'
  pen.lineWidth = 1
  // Half a pixel inwards, a line one pixel wide fills exactly the outermost pixels instead of
  // blurring over two rows.
  pen.strokeRect(0.5, 0.5, size - 1, size - 1)

  pen.fillStyle = face.foreground
  pen.textAlign = 'center'
  pen.textBaseline = 'middle'
  const widest = size - 2 * MARGIN_PX
  for (const { part, weight, size: share, smallest, at } of LINES) {
    const text = face[part]
    if (!text) continue
    const full = Math.round(size * share)
    let px = full
    const setFont = () => {
      pen.font = `${weight} ${px}px sans-serif`
    }
    setFont()
    // On a 72-pixel key a label starts at 16 px and may end at 9, the first whole size below 16 ×
    // 0.6 = 9.6. With `smallest` at 1 the loop never runs, and the text is cut at full size.
    while (px > full * smallest && pen.measureText(text).width > widest) {
      px--
      setFont()
    }
    pen.fillText(cutToFit(pen, text, widest), size / 2, size * at)
  }
}

function cutToFit(pen: SKRSContext2D, text: string, widest: number): string {
  if (pen.measureText(text).width <= widest) return text
  // Splits by code points, so that cutting can't leave half of an emoji's surrogate pair.
  const characters = Array.from(text)
  const cut = () => `${characters.join('')}…`
  // One character stays even if it is too wide with the ellipsis, so the loop ends.
  while (characters.length > 1 && pen.measureText(cut()).width > widest) characters.pop()
  return cut()
}

function withoutAlpha(rgba: Uint8ClampedArray): Uint8Array {
  const rgb = new Uint8Array((rgba.length / 4) * 3)
  for (let from = 0, to = 0; from < rgba.length; from += 4) {
    rgb[to++] = rgba[from] as number
    rgb[to++] = rgba[from + 1] as number
    rgb[to++] = rgba[from + 2] as number
  }
  return rgb
}
