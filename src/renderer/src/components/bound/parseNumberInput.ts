import { FADER_MIN_DB } from '../../../../shared/domain/params'

const UNIT = /\s*(hz|db|ms|%|q)$/

/**
 * The number that an engineer means by "2,5 kHz", "1k2" or "-inf"; NaN for a text that is none. In a field with a unit of its
 * own another one makes it none: "10 ms" must not become 10 metres.
 */
export function parseNumberInput(text: string, unit = ''): number {
  const own = unit.toLowerCase()
  // The pages write a minus of their own, which is copied from them.
  const plain = text.trim().toLowerCase().replaceAll(',', '.').replaceAll('−', '-')
  const typed = own && plain.endsWith(own) ? plain.slice(0, -own.length).trim() : plain.replace(UNIT, '')
  if (own && UNIT.exec(plain)?.[1] && !plain.endsWith(own)) return Number.NaN
  if (/^-(inf|∞|oo)$/.test(typed)) return FADER_MIN_DB

  const [, whole, rest] = /^(-?\d+)k(\d+)$/.exec(typed) ?? []
  if (whole) return Number(`${whole}.${rest}e3`)
  const [, thousands] = /^(-?\d*\.?\d+)\s*k$/.exec(typed) ?? []
  if (thousands) return Number(`${thousands}e3`)
  return /^[+-]?\d*\.?\d+$/.test(typed) ? Number(typed) : Number.NaN
}
