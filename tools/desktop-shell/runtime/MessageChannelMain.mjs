// @ts-check
import { offered } from './offered.mjs'

/**
 * What a port talks to: the port at the other end in this process, or one that a page holds.
 * @typedef {{ deliver: (message: unknown) => void, end: () => void }} OtherEnd
 */

/** One end of a channel. What arrives waits until `start`. */
export class MessagePortMain extends offered('MessagePortMain', ['message', 'close']) {
  /** @type {OtherEnd | undefined} */
  #other
  /** @type {unknown[]} */
  #waiting = []
  #started = false

  /** @param {MessagePortMain} one @param {MessagePortMain} two */
  static join(one, two) {
    one.#other = two.#end()
    two.#other = one.#end()
  }

  /** @param {unknown} message */
  postMessage(message) {
    this.#other?.deliver(message)
  }

  start() {
    this.#started = true
    queueMicrotask(() => this.#handOver())
  }

  close() {
    const other = this.#other
    this.#other = undefined
    other?.end()
  }

  /** This end now belongs to a page: the page gets what has been sent so far, and all that follows. @param {RemotePort} remote */
  moveTo(remote) {
    const other = this.#other
    this.#other = undefined
    for (const message of this.#waiting.splice(0)) remote.deliver(message)
    if (other instanceof LocalEnd) other.talkTo(remote)
    else remote.end()
  }

  #end() {
    return new LocalEnd(
      (message) => this.#receive(message),
      (other) => {
        this.#other = other
      },
      () => {
        if (!this.#other) return
        this.#other = undefined
        setImmediate(() => this.emit('close'))
      },
    )
  }

  /** @param {unknown} message */
  #receive(message) {
    this.#waiting.push(message)
    if (this.#started) queueMicrotask(() => this.#handOver())
  }

  #handOver() {
    for (const message of this.#waiting.splice(0)) this.emit('message', { data: message, ports: [] })
  }
}

/** The side of a port that its other end sees. */
class LocalEnd {
  /** @param {(message: unknown) => void} receive @param {(other: OtherEnd) => void} talkTo @param {() => void} end */
  constructor(receive, talkTo, end) {
    this.receive = receive
    this.talkToOther = talkTo
    this.end = end
  }

  /** @param {unknown} message */
  deliver(message) {
    this.receive(structuredClone(message))
  }

  /** @param {RemotePort} remote */
  talkTo(remote) {
    this.talkToOther(remote)
    remote.home = this
  }
}

let lastId = 0

/** A port that a page holds, as this process sees it. */
export class RemotePort {
  id = ++lastId
  /** @type {LocalEnd | undefined} */
  home
  #post

  /** @param {(kind: string, id: number, message?: unknown) => void} post */
  constructor(post) {
    this.#post = post
  }

  /** @param {unknown} message */
  deliver(message) {
    this.#post('portMessage', this.id, message)
  }

  end() {
    this.home = undefined
    this.#post('portClose', this.id)
  }

  /** The page has sent something. @param {unknown} message */
  receive(message) {
    this.home?.receive(message)
  }

  /** The page has closed it, or has gone. */
  gone() {
    this.home?.end()
    this.home = undefined
  }
}

export class MessageChannelMain {
  port1 = new MessagePortMain()
  port2 = new MessagePortMain()

  constructor() {
    MessagePortMain.join(this.port1, this.port2)
  }
}
