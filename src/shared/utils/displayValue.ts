import type { ParamValue } from '../domain/params'

/** For the engineer, where a table lists settings of any kind. */
export function displayValue(value: ParamValue | undefined): string {
  if (value === undefined) return '—'
  if (typeof value === 'boolean') return value ? 'on' : 'off'
  return String(typeof value === 'number' ? Math.round(value * 100) / 100 : value)
}
