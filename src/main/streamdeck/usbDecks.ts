import { createRequire } from 'node:module'
import type { StreamDeck } from '@elgato-stream-deck/node'
import { Emitter } from '../../shared/utils/Emitter'
import { errorText } from '../../shared/utils/errorText'
import type { DeckHandle, DeckProvider } from './deckDevice'
import { lazily } from './loadLibrary'

type UsbLibrary = typeof import('@elgato-stream-deck/node')

const USB_LIBRARY = '@elgato-stream-deck/node'
const PLAIN_KEY_PX = 72

/** Drives Stream Decks over USB. A device can be open in one application only. */
export function createUsbDeckProvider(): DeckProvider {
  const usb = lazily((load): UsbLibrary => {
    // Its native part loads with the first call. One that is missing would look like a device that can't be opened.
    createRequire(load.resolve(USB_LIBRARY))('node-hid').getHidapiVersion()
    return load(USB_LIBRARY)
  })
  return {
    get available() {
      return usb().library !== undefined
    },
    get loadError() {
      return usb().error
    },
    async open() {
      const { library } = usb()
      const [first] = (await library?.listStreamDecks()) ?? []
      return first && library ? handleOf(await library.openStreamDeck(first.path)) : undefined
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
