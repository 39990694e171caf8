import { FADER_MAX_DB, FADER_MIN_DB } from '../../../../shared/domain/params'
import { clamp, faderPosToDb, SILENT_DB } from '../../../../shared/utils/faderLaw'

/** The level at a position of the cap. */
export const capDb = (position: number): number => tenths(faderPosToDb(position))

/** The level that a key sets from `db`; undefined for keys that are none of the fader's. */
export function keyedDb(key: string, db: number, fine: boolean): number | undefined {
  const wanted = keyTarget(key, db, fine ? 0.1 : 1)
  if (wanted === undefined) return undefined
  // The first step out of silence lands just above it, not on the next of fifty silent levels.
  const woken = db <= SILENT_DB && wanted > db ? Math.max(wanted, SILENT_DB + 1) : wanted
  return tenths(clamp(woken, FADER_MIN_DB, FADER_MAX_DB))
}

function keyTarget(key: string, db: number, step: number): number | undefined {
  switch (key) {
    case 'ArrowUp':
    case 'ArrowRight':
      return db + step
    case 'ArrowDown':
    case 'ArrowLeft':
      return db - step
    case 'PageUp':
      return db + 6
    case 'PageDown':
      return db - 6
    case 'Home':
      return FADER_MAX_DB
    case 'End':
      return FADER_MIN_DB
    case '0':
      return 0
    default:
      return undefined
  }
}

/** Adding 0 turns -0 into 0. */
const tenths = (db: number): number => Math.round(db * 10) / 10 + 0
