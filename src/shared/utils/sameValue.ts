import type { ParamValue } from '../domain/params'

/**
 * Whether the console's value is the configured one. The console sends switches as 0 and 1 and rounds
 * numbers to 32 bits, so that === would miss most of them.
 */
export function sameValue(current: ParamValue | undefined, configured: ParamValue): boolean {
  if (current === configured) return true
  if (typeof current === 'number' && typeof configured === 'number') {
    return Math.abs(current - configured) <= 0.0001 * Math.max(1, Math.abs(configured))
  }
  if (typeof current === 'number' && typeof configured === 'boolean') return (current !== 0) === configured
  if (typeof current === 'boolean' && typeof configured === 'number') return current === (configured !== 0)
  return false
}
