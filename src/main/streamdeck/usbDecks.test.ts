/*
 * Checks the USB provider and the key pictures without a device. `PlayedDeck` replaces functions
 * of the same `node-hid` module that the provider loads, so the real Stream Deck library runs in
 * between and its JPEGs can be read back. The second test looks at the renderer's raw pixels
 * instead.
 */
import { createCanvas, loadImage } from '@napi-rs/canvas'
import { expect, test, vi } from 'vitest'
import type { KeyFace } from '../../shared/streamdeck/keyFace'
import { createCanvasKeyRenderer, solidKey } from './keyImages'
import { PlayedDeck } from './testing/playedDeck.mjs'
import { createUsbDeckProvider } from './usbDecks'

const MUTED: KeyFace = {
  top: 'CH 1',
  label: 'Kick In',
  sub: 'MUTED',
  background: '#c62828',
  foreground: '#ffffff',
  active: true,
}

/** The colour at a point of the key, as somebody in front of the device sees it. */
async function colorAt(jpeg: Buffer | undefined, x: number, y: number) {
  const picture = await loadImage(jpeg ?? Buffer.of())
  const pen = createCanvas(picture.width, picture.height).getContext('2d')
  pen.drawImage(picture, 0, 0)
  // The device's picture is turned by 180 degrees, so both axes are mirrored: on a 96-pixel key,
  // point (48, 10) is read at (47, 85).
  return [...pen.getImageData(picture.width - 1 - x, picture.height - 1 - y, 1, 1).data]
}

test('a device shows pictures, tells of its keys, and can be opened again after it was unplugged', async () => {
  const deck = new PlayedDeck('Stream Deck XL')
  deck.plugIn()
  const provider = createUsbDeckProvider()
  expect(provider).toMatchObject({ available: true, loadError: undefined })
  const handle = (await provider.open())!
  expect(handle).toMatchObject({ model: 'Stream Deck XL', columns: 8, rows: 4, keyCount: 32, iconSize: 96 })

  await handle.setBrightness(30)
  expect(deck.brightness).toBe(30)
  // The upper 48 rows keep the colour and the lower 48 turn black, so a picture that arrives
  // upside down is noticed.
  const halves = solidKey(MUTED, 96).map((channel, at) => (at < (96 * 96 * 3) / 2 ? channel : 0))
  await handle.fillKey(9, halves)
  const [red, green] = await colorAt(deck.pictures.get(9), 48, 10)
  // JPEG changes colours a little, hence limits instead of the exact 198 and 40.
  expect(red).toBeGreaterThan(180)
  expect(green).toBeLessThan(60)
  expect((await colorAt(deck.pictures.get(9), 48, 85))[0]).toBeLessThan(20)

  const moves: unknown[] = []
  const gone = vi.fn()
  handle.onKey((index, down) => moves.push([index, down]))
  handle.onGone(gone)
  deck.press(9)
  deck.press(31)
  deck.release(9)
  // Each report carries the state of all keys. Key 9 is still down in the second one, yet only the
  // change of key 31 may be told.
  expect(moves).toEqual([
    [9, true],
    [31, true],
    [9, false],
  ])

  // The first handle still holds the device, so even another provider can't open it.
  await expect(createUsbDeckProvider().open()).rejects.toThrow('cannot open device')
  deck.unplug()
  expect(gone).toHaveBeenCalledExactlyOnceWith('could not read from HID device')
  expect(await provider.open()).toBeUndefined()
  deck.plugIn()
  // Works only because the handle closed the device itself when the error came; otherwise it would
  // still count as open.
  expect(await provider.open()).toBeDefined()
})

test('a face is drawn in its colours, and a name that is too long within the key', () => {
  const render = createCanvasKeyRenderer()
  const pixelsOf = (face: KeyFace) => {
    // A missing picture becomes an empty one and fails at the length check below.
    const rgb = render(face, 72) ?? new Uint8Array()
    expect(rgb).toHaveLength(72 * 72 * 3)
    return Array.from({ length: 72 * 72 }, (_, at) => [...rgb.subarray(at * 3, at * 3 + 3)])
  }
  const isWhite = (rgb: number[]) => rgb.every((channel) => channel > 240)
  const muted = pixelsOf(MUTED)
  // Row 2, column 2 lies inside the border, where the background is unmixed.
  expect(muted[2 * 72 + 2]).toEqual([0xc6, 0x28, 0x28])
  expect(muted.some(isWhite)).toBe(true)

  const long = pixelsOf({ ...MUTED, label: '🎸 Backing vocals left of the drummer' })
  expect(long.some(isWhite)).toBe(true)
  // These columns lie in the 4-pixel margin but inside the border. Cutting off the first and last
  // row leaves out the border there too, so any other red value would come from text that runs too
  // wide.
  for (const column of [1, 2, 69, 70]) {
    const inColumn = long.filter((_, at) => at % 72 === column).slice(1, -1)
    expect(inColumn.every(([red]) => red === 0xc6)).toBe(true)
  }
})
