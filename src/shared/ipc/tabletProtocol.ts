import type { MeterPortMessage } from './records'
import type { IpcResult } from './results'

/** Until the engineer picks another. */
export const REMOTE_DEFAULT_PORT = 8223
export const REMOTE_WS_PATH = '/ws'
/** What the companion app looks for on the network. */
export const REMOTE_BONJOUR_TYPE = '_corvane._tcp'
/** Name of the meta tag in a tablet's page that tells what the computer is: "Mac" or "PC". */
export const HOST_META = 'corvane-host'
/** A tablet gets no more than one meter frame in this time, on average. */
export const REMOTE_METER_INTERVAL_MS = 50

/** What a tablet's texts call the computer that runs the application. */
export type HostKind = 'Mac' | 'PC'

export const hostKindOf = (platform: string): HostKind => (platform === 'darwin' ? 'Mac' : 'PC')

/** What a tablet learns of the computer as it connects. */
export interface RemoteWelcome {
  deviceId: string
  deviceName: string
  macName: string
  /** Absent from older computers. */
  host?: HostKind
}

/** From a tablet, as JSON text. Which channels it may use is in `tabletAccess`. */
export type ClientMessage =
  /** The first message of a tablet that is paired. */
  | { t: 'hello'; token: string }
  /** The first message of a new one. */
  | { t: 'pair'; deviceName: string }
  /**
   * Their numbers go up. With `packs` the tablet can read an answer that is packed. What follows from an answer is as old
   * as the call that was answered, or the first of several: `after` is its number.
   */
  | { t: 'call'; id: number; ch: string; args: unknown[]; packs?: boolean; after?: number | undefined }
  /** One way: it gets no answer. */
  | { t: 'send'; ch: string; args: unknown[] }
  | { t: 'meters'; on: boolean }
  /** Whether any of them is in sight. */
  | { t: 'watch'; on: boolean }
  /** The tablet is to be forgotten, which a "denied" confirms. */
  | { t: 'unpair' }

/** To a tablet, as JSON text. Binary messages are meter frames. */
export type ServerMessage =
  | ({ t: 'ready' } & RemoteWelcome)
  /** The tablet shows the four digits, which the engineer at the computer compares. */
  | { t: 'pairing'; code: string }
  /** The only time that the token is told. */
  | ({ t: 'paired'; token: string } & RemoteWelcome)
  /** The last message before the computer closes the socket. With `forget` the tablet has to pair again. */
  | { t: 'denied'; reason: string; forget?: true }
  /** Every call gets one; they may come in another order than the calls. `packed` names the channel whose packing it has. */
  | { t: 'res'; id: number; packed?: string; r: IpcResult<unknown> }
  | { t: 'ev'; ch: string; p: unknown }
  | { t: 'meter'; msg: MeterLayoutMessage }
  /**
   * The network has held up the tablet. What a hand there did meanwhile is lost, so that it has to take hold anew.
   * `pulled` when it has moved something.
   */
  | { t: 'late'; pulled?: true }
  /**
   * Stands for an answer or event that is too large for the socket: the tablet gets it by HTTP from that path, and takes
   * in what is said after it only then. Those apart, which carry the profile, hold up nothing but each other.
   */
  | { t: 'fetch'; path: string; apart?: true }

export type MeterLayoutMessage = Extract<MeterPortMessage, { type: 'layout' }>
export type MeterFrameMessage = Extract<MeterPortMessage, { type: 'frame' }>

const FRAME_HEADER_BYTES = 8

/** Layout version and sequence number, then the values. Every device that runs a browser is little-endian. */
export function encodeMeterFrame(layoutVersion: number, seq: number, values: Float32Array): ArrayBuffer {
  const bytes = new ArrayBuffer(FRAME_HEADER_BYTES + values.byteLength)
  const header = new DataView(bytes)
  header.setUint32(0, layoutVersion, true)
  header.setUint32(4, seq, true)
  new Float32Array(bytes, FRAME_HEADER_BYTES).set(values)
  return bytes
}

/** Nothing for bytes that are no frame. */
export function decodeMeterFrame(bytes: ArrayBuffer): MeterFrameMessage | undefined {
  if (bytes.byteLength < FRAME_HEADER_BYTES || bytes.byteLength % 4 !== 0) return undefined
  const header = new DataView(bytes)
  return {
    type: 'frame',
    layoutVersion: header.getUint32(0, true),
    seq: header.getUint32(4, true),
    values: new Float32Array(bytes.slice(FRAME_HEADER_BYTES)),
  }
}

/** The name to keep for a new tablet, whatever it calls itself. */
export function cleanDeviceName(name: unknown): string {
  if (typeof name !== 'string') return UNNAMED
  const printable = [...name].filter((character) => character >= ' ' && character !== '\x7f').join('')
  return printable.trim().slice(0, DEVICE_NAME_MAX) || UNNAMED
}

/** In UTF-16 units. */
export const DEVICE_NAME_MAX = 40
const UNNAMED = 'Tablet'
