import { once } from 'node:events'
import { type ClientOptions, WebSocket } from 'ws'
import type { IpcResult } from '../../../shared/ipc/results'
import {
  type ClientMessage,
  decodeMeterFrame,
  type MeterFrameMessage,
  type ServerMessage,
} from '../../../shared/ipc/tabletProtocol'

type Answer<T extends ServerMessage['t']> = Extract<ServerMessage, { t: T }>

/** A browser on the network, which may say whatever it likes. */
export class Tablet {
  readonly ws: WebSocket
  /** Everything that the computer has said, but what has been taken by `hears`. */
  heard: ServerMessage[] = []
  readonly frames: (MeterFrameMessage | undefined)[] = []
  readonly closed: Promise<number>
  /** Where it was told to fetch something, which it does once it may. */
  readonly addresses: URL[] = []
  mayFetch: Promise<unknown> = Promise.resolve()
  #waiting: (() => void)[] = []
  #calls = 0

  private constructor(ws: WebSocket) {
    this.ws = ws
    this.closed = new Promise((resolve) => ws.on('close', resolve))
    ws.binaryType = 'arraybuffer'
    ws.on('error', () => {})
    ws.on('message', (data, isBinary) => {
      if (isBinary) this.frames.push(decodeMeterFrame(data as ArrayBuffer))
      else this.#hear(JSON.parse(Buffer.from(data as ArrayBuffer).toString()))
      this.#wake()
    })
    ws.on('close', () => this.#wake())
  }

  static async open(port: number, options: ClientOptions & { path?: string } = {}): Promise<Tablet> {
    const { path = '/ws', origin = `http://127.0.0.1:${port}`, ...others } = options
    const tablet = new Tablet(new WebSocket(`ws://127.0.0.1:${port}${path}`, { origin, ...others }))
    await once(tablet.ws, 'open')
    return tablet
  }

  /** Opens a session with the token of an earlier pairing. */
  static async known(port: number, token: string): Promise<Tablet> {
    const tablet = await Tablet.open(port)
    tablet.say({ t: 'hello', token })
    await tablet.hears('ready')
    return tablet
  }

  say(message: ClientMessage): void {
    this.ws.send(JSON.stringify(message))
  }

  /** The next message of this kind. */
  async hears<T extends ServerMessage['t']>(t: T, fits = (_: Answer<T>) => true): Promise<Answer<T>> {
    for (;;) {
      const at = this.heard.findIndex((message) => message.t === t && fits(message as Answer<T>))
      if (at >= 0) return this.heard.splice(at, 1)[0] as Answer<T>
      if (this.ws.readyState === WebSocket.CLOSED) throw new Error(`Closed without "${t}"`)
      await this.news()
    }
  }

  news(): Promise<void> {
    return new Promise((resolve) => this.#waiting.push(resolve))
  }

  /** What is fetched comes a little later than for a page, which keeps the order. */
  #hear(message: ServerMessage): void {
    if (message.t !== 'fetch') {
      this.heard.push(message)
      return
    }
    const address = new URL(message.path, this.ws.url.replace('ws:', 'http:'))
    this.addresses.push(address)
    this.mayFetch
      .then(() => fetch(address))
      .then(async (response) => {
        this.#hear((await response.json()) as ServerMessage)
        this.#wake()
      })
      .catch(() => {}) // the link has ended meanwhile
  }

  #wake(): void {
    for (const resolve of this.#waiting.splice(0)) resolve()
  }

  async call(ch: string, ...args: unknown[]): Promise<IpcResult<unknown>> {
    const id = ++this.#calls
    this.say({ t: 'call', id, ch, args })
    return (await this.hears('res', (answer) => answer.id === id)).r
  }
}
