import type { FxParamSpec, FxUnit } from '../../../../shared/fx/records'
import { fmt } from '../bound/fmt'

const BY_UNIT: Record<FxUnit, (value: number) => string> = {
  dB: fmt.db,
  // Speeds of modulation: 0.4 Hz must not read as 0.
  Hz: (hz) => (hz < 20 ? `${hz.toFixed(2)} Hz` : fmt.hz(hz)),
  ms: fmt.ms,
  s: (seconds) => `${seconds.toFixed(2)} s`,
  '%': fmt.pct,
}

/** A value of an effect or a processor as its control reads. */
export function formatFxValue(value: number, spec?: FxParamSpec): string {
  if (spec?.kind === 'int') return `${Math.round(value)}${spec.unit ? ` ${spec.unit}` : ''}`
  if (spec?.unit) return BY_UNIT[spec.unit](value)
  return `${Number(value.toFixed(Math.abs(value) >= 100 ? 0 : 2))}`
}
