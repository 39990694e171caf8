/*
 * Turns a plain number into the short text for its kind of value, and drops decimals where a
 * larger number can do without them.
 */
import { formatFreq } from '../../../../shared/utils/faderLaw'

const signed = (value: number) => `${value > 0 ? '+' : ''}${value.toFixed(1)}`
const shorterFromTen = (value: number) => value.toFixed(value < 10 ? 1 : 0)

/** Values as controls show them and as a screen reader says them. */
export const fmt = {
  db: (db) => `${signed(db)} dB`,
  dbShort: signed,
  // 2.5 gives "2.5 ms", 12.4 gives "12 ms" and 1500 gives "1.50 s".
  ms: (ms) => (ms >= 1000 ? `${(ms / 1000).toFixed(2)} s` : `${shorterFromTen(ms)} ms`),
  hz: (hz) => `${formatFreq(hz)} Hz`,
  ratio: (ratio) => `${shorterFromTen(ratio)}:1`,
  pct: (percent) => `${Math.round(percent)}%`,
  pan(pan) {
    // Rounded before a side is picked, so -0.4 reads C and not L0.
    if (Math.round(pan) === 0) return 'C'
    return `${pan < 0 ? 'L' : 'R'}${Math.round(Math.abs(pan))}`
  },
  q: (q) => q.toFixed(2),
  int: (value) => String(Math.round(value)),
  num: (value) => value.toFixed(Math.abs(value) >= 100 ? 0 : 1),
} satisfies Record<string, (value: number) => string>
