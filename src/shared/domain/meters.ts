import { type StripId, stripKindOf } from './entities'

export type MeterSignal = 'level' | 'gateGr' | 'dynGr'

export interface MeterSlot {
  strip: StripId
  signal: MeterSignal
  /** 0 is left or mono, 1 is right. */
  channel: 0 | 1
}

export interface MeterLayout {
  version: number
  /** Index i of a frame holds slot i. */
  slots: readonly MeterSlot[]
  /** Analyser bands behind the slots in every frame. */
  rtaBands?: number
}

export interface MeterFrame {
  /** A frame of another version than the layout at hand cannot be read: skip it. */
  layoutVersion: number
  /** Rises by one with every frame, so that a stall shows. */
  seq: number
  /** Levels in dBFS, gain reductions in dB from 0 up, then the analyser bands in dB. */
  values: Float32Array
}

/** DCAs carry no signal of their own. */
export const METERED_KINDS = ['ch', 'aux', 'bus', 'main', 'mtx'] as const

export const isMetered = (strip: StripId): boolean => stripKindOf(strip) !== 'dca'

/** What minus infinity is written as. */
export const METER_FLOOR_DB = -90
export const RTA_FLOOR_DB = -90
export const RTA_BANDS = 120
export const METER_TARGET_FPS = 30
export const METER_MIN_FPS = 10
export const METER_MAX_FPS = 60

export const meterSlotKey = ({ strip, signal, channel }: MeterSlot): string => `${strip}:${signal}:${channel}`

/** Centre frequency of an analyser band: 12 bands an octave from 20 Hz. */
export const rtaBandHz = (band: number): number => 20 * 2 ** (band / 12)
