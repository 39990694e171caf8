// @ts-check
/** The browser is slow with longer ones. */
const LONG_TEXT = 32_000

/** Gathers texts for a page: a burst goes as one list, and a long list in parts. */
export class Outbox {
  /** @type {string[]} */
  #texts = []
  #size = 0
  #deliver

  /** @param {(part: string, isLast: boolean) => void} deliver */
  constructor(deliver) {
    this.#deliver = deliver
  }

  /** @param {string} text */
  add(text) {
    this.#texts.push(text)
    this.#size += text.length
    if (this.#size > LONG_TEXT) this.#flush()
    else if (this.#texts.length === 1) queueMicrotask(() => this.#flush())
  }

  clear() {
    this.#texts = []
    this.#size = 0
  }

  #flush() {
    if (this.#texts.length === 0) return
    const list = `[${this.#texts.join()}]`
    this.clear()
    for (let at = 0; at < list.length; at += LONG_TEXT) {
      this.#deliver(list.slice(at, at + LONG_TEXT), at + LONG_TEXT >= list.length)
    }
  }
}
