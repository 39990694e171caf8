import { FADER_MIN_DB } from '../../../../shared/domain/params'

/** The number that an engineer means by "2,5 kHz", "1k2" or "-inf"; NaN for a text that is none. */
export function parseNumberInput(text: string): number {
  const typed = text
    .trim()
    .toLowerCase()
    .replaceAll(',', '.')
    .replace(/\s*(hz|db|ms|%|q)$/, '')
  if (/^-(inf|∞|oo)$/.test(typed)) return FADER_MIN_DB

  const [, whole, rest] = /^(-?\d+)k(\d+)$/.exec(typed) ?? []
  if (whole) return Number(`${whole}.${rest}e3`)
  const [, thousands] = /^(-?\d*\.?\d+)\s*k$/.exec(typed) ?? []
  if (thousands) return Number(`${thousands}e3`)
  return /^[+-]?\d*\.?\d+$/.test(typed) ? Number(typed) : Number.NaN
}
