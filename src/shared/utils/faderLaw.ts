import { FADER_MAX_DB, FADER_MIN_DB } from '../domain/params'

/** The console's taper: straight segments between these points. Position 0 itself is minus infinity. */
const TAPER = [
  { pos: 0, db: -90 },
  { pos: 0.0625, db: -60 },
  { pos: 0.25, db: -30 },
  { pos: 0.5, db: -10 },
  { pos: 1, db: FADER_MAX_DB },
] as const

/** Up to here the taper is silent, and the console shows minus infinity. */
export const SILENT_DB = TAPER[0].db

/** A level in dB as a fader position from 0 to 1. */
export function dbToFaderPos(db: number): number {
  if (!Number.isFinite(db) || db <= SILENT_DB) return 0
  return db >= FADER_MAX_DB ? 1 : interpolate(db, 'db', 'pos')
}

/** A fader position from 0 to 1 as a level in dB. */
export function faderPosToDb(pos: number): number {
  if (Number.isNaN(pos) || pos <= 0) return FADER_MIN_DB
  return pos >= 1 ? FADER_MAX_DB : interpolate(pos, 'pos', 'db')
}

function interpolate(value: number, from: 'pos' | 'db', to: 'pos' | 'db'): number {
  let low: (typeof TAPER)[number] = TAPER[0]
  for (const high of TAPER) {
    if (value <= high[from]) {
      return low[to] + ((value - low[from]) / (high[from] - low[from])) * (high[to] - low[to])
    }
    low = high
  }
  return low[to]
}

export function formatDb(db: number, digits = 1): string {
  if (!(db > SILENT_DB)) return '-∞'
  return `${db > 0 ? '+' : ''}${db.toFixed(digits)}`
}

/** A frequency as a position from 0 to 1 on a logarithmic scale. */
export const freqToPos = (hz: number, min = 20, max = 20_000): number =>
  Math.log(clamp(hz, min, max) / min) / Math.log(max / min)

export const posToFreq = (pos: number, min = 20, max = 20_000): number => min * (max / min) ** clamp(pos, 0, 1)

export function formatFreq(hz: number): string {
  if (hz < 1000) return String(Math.round(hz))
  return `${(hz / 1000).toFixed(hz < 10_000 ? 2 : 1)}k`
}

export const clamp = (v: number, min: number, max: number): number => Math.max(min, Math.min(max, v))
