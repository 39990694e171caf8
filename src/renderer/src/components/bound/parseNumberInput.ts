import { FADER_MIN_DB, type ParamRange } from '../../../../shared/domain/params'

const UNIT = /\s*(hz|db|ms|%|q)$/

/**
 * The number that an engineer means by "2,5 kHz", "1k2" or "-inf"; NaN for a text that is none. In a field with a unit of its
 * own another one makes it none: "10 ms" must not become 10 metres.
 */
export function parseNumberInput(text: string, unit = '', range?: Pick<ParamRange, 'min' | 'max'>): number {
  const typed = numberIn(text, unit)
  if (unit !== 'Hz' || !range || typed <= 0 || typed * 1000 > range.max) return typed
  // "2.5" for a cut at 2.5 kHz would else become one at 20 Hz, and so would "20,000".
  return typed < range.min || /[.,]000(?!\d)/.test(text) ? typed * 1000 : typed
}

function numberIn(text: string, unit: string): number {
  const own = unit === 'ratio' ? ':1' : unit.toLowerCase()
  // A minus that is copied from a page or a text may be any of the dashes, and a Japanese keyboard's digits are wide ones.
  const plain = text
    .normalize('NFKC')
    .trim()
    .toLowerCase()
    .replaceAll(',', '.')
    .replace(/^[-\u2010-\u2015\u2212]\s*/, '-')
  const typed = own && plain.endsWith(own) ? plain.slice(0, -own.length).trim() : plain.replace(UNIT, '')
  if (own && UNIT.exec(plain)?.[1] && !plain.endsWith(own)) return Number.NaN
  if (/^-(inf|∞|oo)$/.test(typed)) return FADER_MIN_DB

  const [, whole, rest] = /^(-?\d+)k(\d+)$/.exec(typed) ?? []
  if (whole) return Number(`${whole}.${rest}e3`)
  const [, thousands] = /^(-?\d*\.?\d+)\s*k$/.exec(typed) ?? []
  if (thousands) return Number(`${thousands}e3`)
  return /^[+-]?\d*\.?\d+$/.test(typed) ? Number(typed) : Number.NaN
}
