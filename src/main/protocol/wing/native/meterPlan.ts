import type { ConsoleTopology } from '../../../../shared/domain/console'
import { type StripId, type StripKind, stripIndexOf, stripKindOf } from '../../../../shared/domain/entities'
import {
  METER_FLOOR_DB,
  type MeterLayout,
  type MeterSlot,
  RTA_BANDS,
  RTA_FLOOR_DB,
} from '../../../../shared/domain/meters'
import { stripsOf, WING_HAS_GATE } from '../topology'

/** What a meter request is made of. */
export const METER_TOKEN = { clientPort: 0xd3, reportId: 0xd4, collectionStart: 0xdc, collectionEnd: 0xde } as const
/** The collection's type bytes; DCAs have no meters. */
export const METER_TYPE: Readonly<Partial<Record<StripKind, number>>> = {
  ch: 0xa0,
  aux: 0xa1,
  bus: 0xa2,
  main: 0xa3,
  mtx: 0xa4,
}
export const METER_RTA_TYPE = 0xaa

/** The words that a report holds for each strip: levels in 1/256 dB, gain reductions in 1/256 of full scale. */
export const STRIP_WORD = {
  inputL: 0,
  inputR: 1,
  outputL: 2,
  outputR: 3,
  gateKey: 4,
  gateGain: 5,
  dynKey: 6,
  dynGain: 7,
} as const
export const WORDS_PER_STRIP = 8
export const GR_FULL_SCALE_DB = { gate: 60, dyn: 20 } as const

/** Aux strips have a compressor, but no gain word. */
const HAS_DYN_METER: ReadonlySet<StripKind> = new Set(['ch', 'bus', 'main', 'mtx'])

export function buildWingMeterLayout(topology: ConsoleTopology, version = 1): MeterLayout {
  const metered = stripsOf(topology, 'ch', 'aux', 'bus', 'main', 'mtx')
  return { version, slots: metered.flatMap(slotsOf), rtaBands: RTA_BANDS }
}

function slotsOf(strip: StripId): MeterSlot[] {
  const kind = stripKindOf(strip)
  const slots: MeterSlot[] = [
    { strip, signal: 'level', channel: 0 },
    { strip, signal: 'level', channel: 1 },
  ]
  if (WING_HAS_GATE.has(kind)) slots.push({ strip, signal: 'gateGr', channel: 0 })
  if (HAS_DYN_METER.has(kind)) slots.push({ strip, signal: 'dynGr', channel: 0 })
  return slots
}

/** How to ask for a layout's meters, and how to read what comes back. */
export interface MeterPlan {
  readonly wordCount: number
  requestPayload(udpPort: number, reportId: number): number[]
  /** Keeps the console sending: it stops a report that nobody renews. */
  renewPayload(reportId: number): number[]
  /** A new frame in the order of the layout. */
  decode(words: ArrayLike<number>): Float32Array
}

export function buildMeterPlan({ slots, rtaBands = 0 }: MeterLayout): MeterPlan {
  const strips = [...new Set(slots.map(({ strip }) => strip))].filter((strip) => METER_TYPE[stripKindOf(strip)])
  const blocks = new Map(strips.map((strip, position) => [strip, position * WORDS_PER_STRIP]))
  const rtaStart = strips.length * WORDS_PER_STRIP
  const readings = slots.map((slot) => readingOf(slot, blocks.get(slot.strip)))
  const collection = [...collectionOf(strips), ...(rtaBands > 0 ? [METER_RTA_TYPE] : [])]
  const renewPayload = (reportId: number) => [METER_TOKEN.reportId, ...u32be(reportId)]

  return {
    wordCount: rtaStart + rtaBands,
    renewPayload,
    requestPayload: (udpPort, reportId) => [
      METER_TOKEN.clientPort,
      ...u16be(udpPort),
      ...renewPayload(reportId),
      METER_TOKEN.collectionStart,
      ...collection,
      METER_TOKEN.collectionEnd,
    ],
    decode(words) {
      const frame = new Float32Array(readings.length + rtaBands)
      let at = 0
      for (const { word, fullScaleDb } of readings) {
        frame[at++] =
          fullScaleDb === undefined ? levelDb(words[word], METER_FLOOR_DB) : reductionDb(words[word], fullScaleDb)
      }
      for (let band = 0; band < rtaBands; band++) frame[at++] = levelDb(words[rtaStart + band], RTA_FLOOR_DB)
      return frame
    },
  }
}

interface Reading {
  /** -1 reads nothing. */
  word: number
  /** Absent for a level. */
  fullScaleDb?: number
}

function readingOf({ signal, channel }: MeterSlot, block: number | undefined): Reading {
  if (block === undefined) return { word: -1 }
  switch (signal) {
    case 'level':
      return { word: block + (channel === 0 ? STRIP_WORD.outputL : STRIP_WORD.outputR) }
    case 'gateGr':
      return { word: block + STRIP_WORD.gateGain, fullScaleDb: GR_FULL_SCALE_DB.gate }
    case 'dynGr':
      return { word: block + STRIP_WORD.dynGain, fullScaleDb: GR_FULL_SCALE_DB.dyn }
  }
}

const levelDb = (word: number | undefined, floorDb: number) =>
  word === undefined ? floorDb : Math.max(word / 256, floorDb)

const reductionDb = (word: number | undefined, fullScaleDb: number) => (Math.abs(word ?? 0) / 256) * fullScaleDb

/** Strips of one kind in a row share a type byte. */
function collectionOf(strips: readonly StripId[]): number[] {
  const bytes: number[] = []
  let current: number | undefined
  for (const strip of strips) {
    const type = METER_TYPE[stripKindOf(strip)]
    if (type !== undefined && type !== current) bytes.push(type)
    current = type
    bytes.push(stripIndexOf(strip) - 1)
  }
  return bytes
}

export interface MeterPacket {
  reportId: number
  words: Int16Array
}

/** Undefined for a datagram that is too short to be a report. */
export function parseMeterPacket(bytes: Uint8Array): MeterPacket | undefined {
  if (bytes.length < 4) return undefined
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  const words = new Int16Array((bytes.length - 4) >> 1)
  for (let i = 0; i < words.length; i++) words[i] = view.getInt16(4 + 2 * i)
  return { reportId: view.getUint32(0), words }
}

export const u16be = (n: number): number[] => [(n >>> 8) & 0xff, n & 0xff]
export const u32be = (n: number): number[] => [...u16be(n >>> 16), ...u16be(n)]
