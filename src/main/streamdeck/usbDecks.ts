import { createRequire } from 'node:module'
import type { StreamDeck } from '@elgato-stream-deck/node'
import { Emitter } from '../../shared/utils/Emitter'
import { errorText } from '../../shared/utils/errorText'
import type { DeckHandle, DeckProvider } from './deckDevice'
import { lazily } from './loadLibrary'

type DeckLibrary = typeof import('@elgato-stream-deck/node')

/** The part of the USB driver that is needed here. */
interface UsbDriver {
  devicesAsync(): Promise<{ vendorId: number }[]>
  getHidapiVersion(): string
}

const DECK_LIBRARY = '@elgato-stream-deck/node'
/** Who makes Stream Decks, and other things too. */
const MAKERS: readonly number[] = [0x0fd9, 0x1b1c]
const PLAIN_KEY_PX = 72

/** Drives Stream Decks over USB. A device can be open in one application only. */
export function createUsbDeckProvider(): DeckProvider {
  const usb = lazily((load) => {
    const driver: UsbDriver = createRequire(load.resolve(DECK_LIBRARY))('node-hid')
    driver.getHidapiVersion() // loads its native part, which would otherwise seem to be a device that can't be opened
    return driver
  })
  const decks = lazily((load): DeckLibrary => load(DECK_LIBRARY))
  return {
    get available() {
      return usb().library !== undefined
    },
    get loadError() {
      return usb().error
    },
    async open() {
      const devices = (await usb().library?.devicesAsync()) ?? []
      // The rest takes a tenth of a second to load: computers without a Stream Deck never wait for it.
      if (!devices.some(({ vendorId }) => MAKERS.includes(vendorId))) return undefined
      const { library, error } = decks()
      if (!library) throw new Error(error)
      const [first] = await library.listStreamDecks()
      return first && handleOf(await library.openStreamDeck(first.path))
    },
  }
}

function handleOf(deck: StreamDeck): DeckHandle {
  const keys = deck.CONTROLS.filter((control) => control.type === 'button')
  const iconSize = keys.find((key) => key.feedbackType === 'lcd')?.pixelSize.width ?? PLAIN_KEY_PX
  const presses = new Emitter<{ index: number; down: boolean }>()
  const goings = new Emitter<string>()
  let isClosed = false

  deck.on('down', (control) => control.type === 'button' && presses.emit({ index: control.index, down: true }))
  deck.on('up', (control) => control.type === 'button' && presses.emit({ index: control.index, down: false }))
  deck.on('error', (error) => {
    if (isClosed) return
    isClosed = true
    goings.emit(errorText(error))
    deck.close().catch(() => {}) // frees the device, so that it can be opened once it is plugged in again
  })

  return {
    model: deck.PRODUCT_NAME || 'Stream Deck',
    columns: Math.max(0, ...keys.map(({ column }) => column)) + 1,
    rows: Math.max(0, ...keys.map(({ row }) => row)) + 1,
    keyCount: keys.length,
    iconSize,
    onKey: (listener) => void presses.on(({ index, down }) => listener(index, down)),
    onGone: (listener) => void goings.on(listener),
    async fillKey(index, rgb) {
      const shows = keys.find((key) => key.index === index)?.feedbackType
      if (shows === 'lcd') return deck.fillKeyBuffer(index, rgb, { format: 'rgb' })
      if (shows !== 'rgb') return
      // A key that is only a light takes the picture's background, which starts inside its border.
      const [red = 0, green = 0, blue = 0] = rgb.subarray((2 * iconSize + 2) * 3)
      return deck.fillKeyColor(index, red, green, blue)
    },
    setBrightness: (percent) => deck.setBrightness(percent),
    clear: () => deck.clearPanel(),
    close() {
      isClosed = true
      return deck.close()
    },
  }
}
