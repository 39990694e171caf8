/**
 * The framing of the console's native protocol: one byte stream carries 14 channels. DF switches the
 * channel, and is protected where it occurs in data.
 */
export const NRP_ESCAPE = 0xdf
/** After an escape: that escape was a data byte. */
export const NRP_ESCAPED_LITERAL = 0xde
/** After an escape: this plus n selects channel n. */
export const NRP_CHANNEL_BASE = 0xd0
export const NRP_NUM_CHANNELS = 14

export const NRP_CHANNEL = { audioEngine: 1, meters: 3 } as const

/** Belongs to one connection; `reset` it for the next. */
export class NrpEncoder {
  #channel: number | undefined

  encode(channel: number, data: ArrayLike<number>): Uint8Array {
    if (!Number.isInteger(channel) || channel < 0 || channel >= NRP_NUM_CHANNELS)
      throw new RangeError(`Invalid NRP channel ${channel}`)

    const out: number[] = []
    if (channel !== this.#channel) out.push(NRP_ESCAPE, NRP_CHANNEL_BASE + channel)
    this.#channel = channel

    let afterEscape = false
    for (const byte of Array.from(data)) {
      if (afterEscape && byte >= NRP_CHANNEL_BASE && byte <= NRP_ESCAPED_LITERAL) out.push(NRP_ESCAPED_LITERAL)
      out.push(byte)
      afterEscape = byte === NRP_ESCAPE
    }
    // Unguarded, it would combine with whatever the stream carries next.
    if (afterEscape) out.push(NRP_ESCAPED_LITERAL)
    return Uint8Array.from(out)
  }

  reset(): void {
    this.#channel = undefined
  }
}

export type NrpListener = (channel: number, bytes: Uint8Array) => void

/** Splits a stream that may be cut anywhere; the pieces of one channel continue each other. */
export class NrpDecoder {
  readonly #onData: NrpListener
  #channel: number | undefined
  #escaping = false

  constructor(onData: NrpListener) {
    this.#onData = onData
  }

  push(chunk: Uint8Array): void {
    let run: number[] = []
    const handOver = () => {
      if (run.length > 0 && this.#channel !== undefined) this.#onData(this.#channel, Uint8Array.from(run))
      run = []
    }
    for (const byte of chunk) {
      const escaped = this.#escaping
      this.#escaping = byte === NRP_ESCAPE
      if (!escaped) {
        if (!this.#escaping) run.push(byte)
      } else if (this.#escaping || byte === NRP_ESCAPED_LITERAL) {
        run.push(NRP_ESCAPE)
      } else if (byte >= NRP_CHANNEL_BASE && byte < NRP_CHANNEL_BASE + NRP_NUM_CHANNELS) {
        handOver()
        this.#channel = byte - NRP_CHANNEL_BASE
      } else {
        run.push(NRP_ESCAPE, byte)
      }
    }
    handOver()
  }

  reset(): void {
    this.#channel = undefined
    this.#escaping = false
  }
}
