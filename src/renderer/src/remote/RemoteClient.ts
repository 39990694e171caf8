import type { CorvaneApi, MeterListener } from '../../../shared/ipc/api'
import { IPC_CHANNELS } from '../../../shared/ipc/operations'
import { PACKINGS } from '../../../shared/ipc/packedAnswers'
import type { MeterPortMessage } from '../../../shared/ipc/records'
import { fail, type IpcResult, ok, type Unsubscribe } from '../../../shared/ipc/results'
import {
  type ClientMessage,
  decodeMeterFrame,
  type MeterLayoutMessage,
  REMOTE_WS_PATH,
  type RemoteWelcome,
  type ServerMessage,
} from '../../../shared/ipc/tabletProtocol'
import { Emitter } from '../../../shared/utils/Emitter'
import { hostNoun } from '../state/tabletMode'
import type { TextStorage } from '../utils/textStorage'
import { LinkWatch } from './LinkWatch'
import { MessageLane } from './MessageLane'
import { TabletProfile } from './TabletProfile'
import { tabletApi } from './tabletApi'
import { tabletStorage } from './tabletStorage'

/** A tablet that keeps a token is paired. */
const TOKEN_KEY = 'corvane.remote.token'
const UNPAIR_TIMEOUT_MS = 2000

/** What became of an attempt to connect or to pair. */
export type ConnectOutcome =
  | { state: 'ready'; welcome: RemoteWelcome }
  /** The link is open, and waits for the tablet to ask. */
  | { state: 'needsPairing' }
  /** The reason is written for whoever holds the tablet. */
  | { state: 'denied'; reason: string }
  | { state: 'unreachable' }

interface RemoteClientDeps {
  /** The computer's socket; that of the server that this page came from when absent. */
  url?: string
  WebSocketImpl?: typeof WebSocket
  storage?: TextStorage
  /** The computer no longer answers a tablet that it had let in. The reason is its own, if it gave one. */
  onLost?(reason?: string): void
  /** The link has ended before the answer: what was asked for may have been done or not. */
  onUnanswered?(channel: string, args: readonly unknown[]): void
  /** The computer owes this tablet an answer, or has spoken again. */
  onQuiet?(isQuiet: boolean): void
  /** The network was away for a moment: what a hand does since its press no longer counts. */
  onLate?(hasPulled: boolean): void
}

/** How far the link has come, with whoever waits for its next step. */
type Stage =
  | { at: 'rest' }
  | { at: 'door'; answer(outcome: ConnectOutcome): void; showCode?(code: string): void }
  | { at: 'work' }
  | { at: 'exit'; leave(): void }

interface Call {
  channel: string
  args: readonly unknown[]
  /** The number of the first call that it follows from, or its own. */
  first: number
  answer(result: IpcResult<unknown>): void
}

/** Stands in for the bridge on a tablet: the same page API, over one socket to the computer. */
export class RemoteClient {
  readonly api: CorvaneApi
  readonly #url: string
  readonly #WebSocket: typeof WebSocket
  readonly #storage: TextStorage
  readonly #onLost: (reason?: string) => void
  readonly #onUnanswered: (channel: string, args: readonly unknown[]) => void
  readonly #onQuiet: (isQuiet: boolean) => void
  readonly #onLate: (hasPulled: boolean) => void
  readonly #events = new Map<string, Emitter<unknown>>()
  readonly #meters = new Emitter<MeterPortMessage>()
  readonly #calls = new Map<number, Call>()
  #socket: WebSocket | undefined
  /** Aborted when the link ends. */
  #link = new AbortController()
  #stage: Stage = { at: 'rest' }
  #lastCall = 0
  #watch: LinkWatch | undefined
  #meterLayout: MeterLayoutMessage | undefined
  /** What is asked for now follows from the answer to this call: a scene that was agreed to before the network went, for one. */
  #after: number | undefined

  constructor({
    url = addressOfComputer(),
    WebSocketImpl = WebSocket,
    storage = tabletStorage,
    onLost = () => {},
    onUnanswered = () => {},
    onQuiet = () => {},
    onLate = () => {},
  }: RemoteClientDeps = {}) {
    this.#url = url
    this.#WebSocket = WebSocketImpl
    this.#storage = storage
    this.#onLost = onLost
    this.#onUnanswered = onUnanswered
    this.#onQuiet = onQuiet
    this.#onLate = onLate
    this.api = tabletApi(
      {
        invoke: (channel, args) => this.#call(channel, args),
        send: (ch, args) => this.#say({ t: 'send', ch, args: givenArgs(args) }),
        on: (channel, listener) => this.#listen(channel, listener),
        connectMeters: (listener) => this.#connectMeters(listener),
        watchMeters: (on) => this.#say({ t: 'watch', on }),
      },
      new TabletProfile(storage),
    )
  }

  /** Ready when the computer knows this tablet; else it has to pair. */
  async connect(): Promise<ConnectOutcome> {
    this.close()
    let socket: WebSocket
    try {
      socket = new this.#WebSocket(this.#url)
    } catch {
      return { state: 'unreachable' }
    }
    this.#socket = socket
    socket.binaryType = 'arraybuffer'
    this.#link = new AbortController()
    const { signal } = this.#link
    this.#watch = new LinkWatch({
      ask: () => void this.#call(IPC_CHANNELS.listProfiles, []),
      openSocket: () => new this.#WebSocket(this.#url),
      onQuiet: this.#onQuiet,
      onLost: () => this.#end(),
      signal,
    })
    const ends = { take: (message: ServerMessage) => this.#take(message), onLost: () => this.#end(), signal }
    // Profiles may be large: of those that change meanwhile only the latest is fetched.
    const lanes = { common: new MessageLane({ ...ends, fetchesAhead: true }), apart: new MessageLane(ends) }
    socket.onmessage = ({ data }) => this.#receive(data, lanes)
    socket.onclose = () => this.#end()
    return new Promise((answer) => {
      this.#stage = { at: 'door', answer }
      socket.onopen = () => {
        const token = this.#storage.read(TOKEN_KEY)
        if (token === undefined) answer({ state: 'needsPairing' })
        else this.#say({ t: 'hello', token })
      }
    })
  }

  /** Done when somebody at the computer has answered, who compares the code. */
  async pair(deviceName: string, onCode: (code: string) => void): Promise<ConnectOutcome> {
    // The computer hangs up on a tablet that says nothing for a while.
    if (!this.#isOpen) {
      const outcome = await this.connect()
      if (outcome.state !== 'needsPairing') return outcome
    }
    return new Promise((answer) => {
      this.#stage = { at: 'door', answer, showCode: onCode }
      this.#say({ t: 'pair', deviceName })
    })
  }

  /** Forgets this tablet, here and on the computer. Done when the page can go without losing the request. */
  async unpair(): Promise<void> {
    this.#storage.remove(TOKEN_KEY)
    if (!this.#isOpen) return
    await new Promise<void>((resolve) => {
      const timeout = setTimeout(resolve, UNPAIR_TIMEOUT_MS)
      this.#stage = {
        at: 'exit',
        leave() {
          clearTimeout(timeout)
          resolve()
        },
      }
      this.#say({ t: 'unpair' })
    })
    this.close()
  }

  /** Ends the link without a word to `onLost`. */
  close(): void {
    const stage = this.#hangUp()
    if (stage.at === 'door') stage.answer({ state: 'unreachable' })
  }

  get #isOpen(): boolean {
    return this.#socket?.readyState === this.#WebSocket.OPEN
  }

  /** Nothing waits for a link that is down: an old fader move must not arrive later. */
  #say(message: ClientMessage): void {
    if (this.#isOpen) this.#socket?.send(JSON.stringify(message))
  }

  /** Without a time limit: the computer answers every call, and the end of the link those that are left. */
  async #call(channel: string, args: readonly unknown[]): Promise<IpcResult<unknown>> {
    if (!this.#isOpen || this.#stage.at !== 'work') {
      // A yes first looks at the console again: what it agreed to is asked for only once the link is given up.
      this.#onUnanswered(channel, args)
      return fail('NOT_CONNECTED', `Not connected to Corvane on the ${hostNoun()}`)
    }
    const id = ++this.#lastCall
    return new Promise((answer) => {
      const after = this.#after
      this.#calls.set(id, { channel, args, first: after ?? id, answer })
      const packs = PACKINGS.has(channel)
      this.#say({
        t: 'call',
        id,
        ch: channel,
        args: givenArgs(args),
        ...(packs && { packs }),
        ...(after !== undefined && { after }),
      })
    })
  }

  #receive(data: string | ArrayBuffer, lanes: Record<'common' | 'apart', MessageLane>): void {
    this.#watch?.heard()
    if (typeof data !== 'string') {
      const frame = decodeMeterFrame(data)
      if (frame) this.#meters.emit(frame)
      return
    }
    const message = readMessage(data)
    if (message?.t === 'fetch') lanes[message.apart ? 'apart' : 'common'].put(message)
    else if (message?.t === 'res' || message?.t === 'ev') lanes.common.put(message)
    // Why the computer ends the link must not wait behind what it no longer hands out.
    else if (message) this.#take(message)
  }

  #take(message: ServerMessage): void {
    switch (message.t) {
      case 'ready':
        this.#enter(message)
        break
      case 'pairing':
        if (this.#stage.at === 'door') this.#stage.showCode?.(message.code)
        break
      case 'paired':
        this.#storage.write(TOKEN_KEY, message.token)
        this.#enter(message)
        break
      case 'denied':
        if (message.forget) this.#storage.remove(TOKEN_KEY)
        this.#end(message.reason)
        break
      case 'res': {
        const call = this.#calls.get(message.id)
        if (!call) break
        this.#goOnFrom(call)
        call.answer(answerOf(message))
        this.#calls.delete(message.id)
        break
      }
      case 'ev':
        this.#events.get(message.ch)?.emit(message.p)
        break
      case 'late':
        this.#onLate(message.pulled === true)
        break
      case 'meter':
        this.#meterLayout = message.msg
        this.#meters.emit(message.msg)
    }
  }

  /** Until whoever waits for the answer has taken the next step. */
  #goOnFrom({ first }: Call): void {
    this.#after = first
    setTimeout(() => {
      this.#after = undefined
    })
  }

  #enter({ deviceId, deviceName, macName, host }: RemoteWelcome): void {
    if (this.#stage.at !== 'door') return
    const { answer } = this.#stage
    this.#stage = { at: 'work' }
    void this.#watch?.start()
    answer({ state: 'ready', welcome: { deviceId, deviceName, macName, ...(host && { host }) } })
  }

  /** The computer has ended the link, with a reason or without a word. */
  #end(reason?: string): void {
    const stage = this.#hangUp()
    if (stage.at === 'door') stage.answer(reason === undefined ? { state: 'unreachable' } : { state: 'denied', reason })
    if (stage.at === 'work') this.#onLost(reason)
    if (stage.at === 'exit') stage.leave()
  }

  /** What the socket says from now on is heard by nobody: a late close must not answer the next attempt. */
  #hangUp(): Stage {
    this.#link.abort()
    if (this.#socket) {
      this.#socket.onopen = null
      this.#socket.onmessage = null
      this.#socket.onclose = null
      this.#socket.close()
      this.#socket = undefined
    }
    for (const { channel, args, answer } of this.#calls.values()) {
      this.#onUnanswered(channel, args)
      answer(fail('NOT_CONNECTED', `Lost contact with Corvane on the ${hostNoun()}`))
    }
    this.#calls.clear()
    const stage = this.#stage
    this.#stage = { at: 'rest' }
    return stage
  }

  #listen(channel: string, listener: (payload: unknown) => void): Unsubscribe {
    const emitter = this.#events.get(channel) ?? new Emitter<unknown>()
    this.#events.set(channel, emitter)
    return emitter.on(listener)
  }

  /** The computer streams meters only while somebody here watches. */
  #connectMeters(listener: MeterListener): Unsubscribe {
    const stop = this.#meters.on(listener)
    if (this.#meterLayout) listener(this.#meterLayout)
    if (this.#meters.size === 1) this.#say({ t: 'meters', on: true })
    return () => {
      stop()
      if (this.#meters.size === 0) this.#say({ t: 'meters', on: false })
    }
  }
}

const addressOfComputer = () => `${location.protocol === 'https:' ? 'wss' : 'ws'}://${location.host}${REMOTE_WS_PATH}`

function readMessage(text: string): ServerMessage | undefined {
  try {
    return JSON.parse(text) ?? undefined
  } catch {
    return undefined
  }
}

function answerOf({ r, packed }: Extract<ServerMessage, { t: 'res' }>): IpcResult<unknown> {
  const packing = packed !== undefined && PACKINGS.get(packed)
  return r.ok && packing ? ok(packing.unpack(r.value)) : r
}

/** JSON would turn an argument left out into a null, which the computer refuses. */
const givenArgs = (args: readonly unknown[]) => args.slice(0, args.findLastIndex((arg) => arg !== undefined) + 1)
