// @ts-check
import { EventEmitter } from 'node:events'
import { createRequire } from 'node:module'

/** Through the USB library: its copy of the driver is the one that the application uses. */
const hid = createRequire(createRequire(import.meta.url).resolve('@elgato-stream-deck/node'))('node-hid')

const ELGATO = 0x0fd9
const MODELS = {
  'Stream Deck MK.2': { productId: 0x0080, keyCount: 15 },
  'Stream Deck XL': { productId: 0x006c, keyCount: 32 },
}

/** A Stream Deck as the USB driver sees it: it takes reports, and sends some when a key moves. */
export class PlayedDeck extends EventEmitter {
  #keyCount
  #info
  /** @type {Set<number>} */
  #down = new Set()
  /** @type {Buffer[]} */
  #parts = []
  /** What each key shows, as the JPEG that it was sent: upside down, as the device wants it. @type {Map<number, Buffer>} */
  pictures = new Map()
  /** In per cent. @type {number | undefined} */
  brightness
  isOpen = false
  /** Another application has opened it. */
  isTaken = false

  /** @param {keyof typeof MODELS} model */
  constructor(model = 'Stream Deck MK.2') {
    super()
    this.#keyCount = MODELS[model].keyCount
    this.#info = { vendorId: ELGATO, productId: MODELS[model].productId, path: 'played', interface: 0, release: 1 }
  }

  plugIn() {
    hid.devicesAsync = async () => [this.#info]
    hid.HIDAsync.open = async () => {
      if (this.isOpen || this.isTaken) throw new Error('cannot open device with path played')
      this.isOpen = true
      return this
    }
  }

  unplug() {
    hid.devicesAsync = async () => []
    this.emit('error', new Error('could not read from HID device'))
  }

  /** @param {number} key */
  press(key) {
    this.#move(() => this.#down.add(key))
  }

  /** @param {number} key */
  release(key) {
    this.#move(() => this.#down.delete(key))
  }

  /** @param {() => void} move */
  #move(move) {
    move()
    const keys = Array.from({ length: this.#keyCount }, (_, key) => (this.#down.has(key) ? 1 : 0))
    this.emit('data', Buffer.from([0x01, 0x00, this.#keyCount, 0x00, ...keys]))
  }

  async getDeviceInfo() {
    return this.#info
  }

  async close() {
    this.isOpen = false
    this.removeAllListeners()
  }

  /** @param {Buffer} report */
  async sendFeatureReport(report) {
    if (report[1] === 0x08) this.brightness = report[2]
  }

  /** Pictures come in parts. @param {Buffer} report */
  async write(report) {
    if (report[1] !== 0x07) return
    this.#parts.push(Buffer.from(report.subarray(8, 8 + report.readUInt16LE(4))))
    if (report[3] !== 1) return
    this.pictures.set(report.readUInt8(2), Buffer.concat(this.#parts))
    this.#parts = []
    this.emit('picture', report.readUInt8(2))
  }
}
