import { METER_FLOOR_DB } from '../../../../shared/domain/meters'

/** Bars rise at once, so that no peak is missed, and fall slowly enough to be read. */
const METER_RELEASE_DB_PER_S = 26

/** The marks beside level meters, from the top, in dB. */
export const METER_TICKS = [0, -6, -12, -20, -30, -40, -60] as const

/** Where a level stands on a meter, from 0 to 1. The top 20 dB, in which one works, take the upper half. */
export function dbToMeterPos(db: number): number {
  if (!(db > METER_FLOOR_DB)) return 0
  if (db >= 0) return 1
  return db >= -20 ? 0.5 + (db + 20) / 40 : ((db - METER_FLOOR_DB) / 70) * 0.5
}

/** What a bar shows `seconds` after it showed `shown`, with `value` coming in. */
export const released = (shown: number, value: number, seconds: number, dbPerSecond = METER_RELEASE_DB_PER_S): number =>
  Math.max(value, shown - dbPerSecond * seconds)
