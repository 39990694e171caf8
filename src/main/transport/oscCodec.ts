/** One typed argument; the type is its OSC letter. */
export type OscArg =
  | { readonly type: 'i'; readonly value: number }
  | { readonly type: 'f'; readonly value: number }
  | { readonly type: 's'; readonly value: string }
  | { readonly type: 'b'; readonly value: Uint8Array }

export interface OscMessage {
  readonly address: string
  readonly args: readonly OscArg[]
}

/** Rounds halves upward, like the whole numbers of packed writes: both roads put the same number on the wire. */
export const osci = (n: number): OscArg => ({ type: 'i', value: Math.round(n) })
export const oscf = (n: number): OscArg => ({ type: 'f', value: n })
export const oscs = (text: string): OscArg => ({ type: 's', value: text })

export function firstText(args: readonly OscArg[]): string | undefined {
  for (const arg of args) if (arg.type === 's') return arg.value
  return undefined
}

export const textsOf = (args: readonly OscArg[]): string[] =>
  args.flatMap((arg) => (arg.type === 's' ? [arg.value] : []))

/** The bytes of one message; throws for what OSC can't carry. */
export function encodeOsc({ address, args }: OscMessage): Buffer {
  let size = textSize(address) + padded(args.length + 2)
  for (const arg of args) size += argSize(arg)

  const bytes = Buffer.allocUnsafe(size)
  let at = writeText(bytes, address, 0)
  bytes[at++] = COMMA
  for (const arg of args) bytes[at++] = arg.type.charCodeAt(0)
  at = pad(bytes, at)
  for (const arg of args) at = writeArg(bytes, arg, at)
  return bytes
}

/** The messages of one datagram, those of a bundle in their order; throws when it isn't OSC. */
export function decodeOsc(datagram: Uint8Array): OscMessage[] {
  const bytes = Buffer.isBuffer(datagram)
    ? datagram
    : Buffer.from(datagram.buffer, datagram.byteOffset, datagram.byteLength)
  if (bytes[0] === SLASH) return [readMessage(bytes, 0, bytes.length)]
  const messages: OscMessage[] = []
  readBundle(bytes, 0, bytes.length, messages)
  return messages
}

/** One line for the traffic log: `/ch/1/mute i:1`. */
export function describeOsc({ address, args }: OscMessage): string {
  return [
    address,
    ...args.map((arg) => (arg.type === 'b' ? `b[${arg.value.length}]` : `${arg.type}:${JSON.stringify(arg.value)}`)),
  ].join(' ')
}

const SLASH = 0x2f
const COMMA = 0x2c
const HASH = 0x23
const BUNDLE_HEADER = 16 // "#bundle", NUL, and the time tag that nobody here needs

/** Every part of a message takes a multiple of four bytes. */
const padded = (length: number) => (length + 3) & ~3

function byteLength(text: string): number {
  for (let i = 0; i < text.length; i++) if (text.charCodeAt(i) > 0x7f) return Buffer.byteLength(text)
  return text.length
}

const textSize = (text: string) => padded(byteLength(text) + 1)

function argSize(arg: OscArg): number {
  switch (arg.type) {
    case 'i':
    case 'f':
      return 4
    case 's':
      return textSize(arg.value)
    case 'b':
      return 4 + padded(arg.value.length)
  }
}

function pad(bytes: Buffer, from: number): number {
  let at = from
  do bytes[at++] = 0
  while (at & 3)
  return at
}

function writeText(bytes: Buffer, text: string, from: number): number {
  // Addresses are short and plain: a loop beats the call into native code.
  for (let i = 0; i < text.length; i++) {
    const code = text.charCodeAt(i)
    if (code > 0x7f) return pad(bytes, from + bytes.write(text, from))
    bytes[from + i] = code
  }
  return pad(bytes, from + text.length)
}

function writeArg(bytes: Buffer, arg: OscArg, at: number): number {
  switch (arg.type) {
    case 'i':
      if (!Number.isInteger(arg.value)) throw new RangeError(`${arg.value} is no whole number`)
      return bytes.writeInt32BE(arg.value, at)
    case 'f':
      return bytes.writeFloatBE(arg.value, at)
    case 's':
      return writeText(bytes, arg.value, at)
    case 'b': {
      const start = bytes.writeInt32BE(arg.value.length, at)
      const end = start + arg.value.length
      bytes.set(arg.value, start)
      bytes.fill(0, end, padded(end))
      return padded(end)
    }
  }
}

function readBundle(bytes: Buffer, start: number, end: number, messages: OscMessage[]): void {
  if (bytes.toString('latin1', start, start + 8) !== '#bundle\0' || start + BUNDLE_HEADER > end)
    throw new Error('Not an OSC packet')
  let at = start + BUNDLE_HEADER
  while (at < end) {
    const from = at + 4
    const to = from + bytes.readInt32BE(at)
    if (to < from || to > end) throw new Error('An OSC bundle ends early')
    if (bytes[from] === SLASH) messages.push(readMessage(bytes, from, to))
    else if (bytes[from] === HASH) readBundle(bytes, from, to, messages)
    at = to
  }
}

function readMessage(bytes: Buffer, start: number, end: number): OscMessage {
  const addressEnd = textEnd(bytes, start, end)
  const address = readText(bytes, start, addressEnd)
  const args: OscArg[] = []
  const tagsStart = start + padded(addressEnd + 1 - start)
  if (tagsStart >= end || bytes[tagsStart] !== COMMA) return { address, args } // some senders leave the types out

  const tagsEnd = textEnd(bytes, tagsStart, end)
  let at = tagsStart + padded(tagsEnd + 1 - tagsStart)
  let lastEnd = at
  for (let i = tagsStart + 1; i < tagsEnd; i++) {
    const tag = String.fromCharCode(bytes[i] as number)
    const size = argLength(bytes, tag, at, end)
    if (at + size > end) throw new Error('An OSC message ends early')
    const arg = readArg(bytes, tag, at, size)
    if (arg) args.push(arg)
    lastEnd = at + size
    at += padded(size)
  }
  if (at < end && args.at(-1)?.type === 's') args.push(...furtherLines(bytes, lastEnd, end))
  return { address, args }
}

/** The console joins the lines of a long text by NUL, where a text ends for everybody else: each counts as one. */
const furtherLines = (bytes: Buffer, start: number, end: number): OscArg[] =>
  bytes
    .toString('utf8', start, end)
    .split('\0')
    .flatMap((line) => (line ? oscs(line) : []))

function argLength(bytes: Buffer, tag: string, at: number, end: number): number {
  switch (tag) {
    case 'i':
    case 'f':
    case 'c':
    case 'r':
    case 'm':
      return 4
    case 's':
    case 'S':
      return textEnd(bytes, at, end) + 1 - at
    case 'b':
      // As unsigned, a negative length is one that doesn't fit.
      return at + 4 > end ? 4 : 4 + bytes.readUInt32BE(at)
    case 'h':
    case 'd':
    case 't':
      return 8
    case 'T':
    case 'F':
    case 'N':
    case 'I':
    case '[':
    case ']':
      return 0
    default:
      throw new Error(`An OSC argument of unknown type ${JSON.stringify(tag)}`)
  }
}

/** Undefined for the types that mean nothing to a console parameter. */
function readArg(bytes: Buffer, tag: string, at: number, size: number): OscArg | undefined {
  switch (tag) {
    case 'f':
      return { type: 'f', value: bytes.readFloatBE(at) }
    case 's':
      return { type: 's', value: readText(bytes, at, at + size - 1) }
    case 'i':
      return { type: 'i', value: bytes.readInt32BE(at) }
    case 'd':
      return { type: 'f', value: bytes.readDoubleBE(at) }
    case 'h': // a BigInt could not be written as JSON
      return { type: 'i', value: Number(bytes.readBigInt64BE(at)) }
    case 'T':
    case 'F':
      return { type: 'i', value: tag === 'T' ? 1 : 0 }
    case 'b':
      return { type: 'b', value: bytes.subarray(at + 4, at + size) }
    default:
      return undefined
  }
}

function textEnd(bytes: Buffer, start: number, end: number): number {
  for (let at = start; at < end; at++) if (bytes[at] === 0) return at
  throw new Error('An OSC text ends early')
}

function readText(bytes: Buffer, start: number, end: number): string {
  for (let at = start; at < end; at++) if ((bytes[at] as number) > 0x7f) return bytes.toString('utf8', start, end)
  return bytes.toString('latin1', start, end)
}
