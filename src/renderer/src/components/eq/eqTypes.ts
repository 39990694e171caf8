import type { EqBand } from '../../../../shared/domain/params'
import type { EqFilterType, EqSlopeKind } from './eqMath'

export const EQ_FILTER_LABELS: Record<EqFilterType, string> = {
  peak: 'Bell',
  lowShelf: 'Low shelf',
  highShelf: 'High shelf',
  highPass: 'Low cut',
  lowPass: 'High cut',
}

const SHAPE_LABELS = new Map([
  ['PEQ', 'Bell'],
  ['SHV', 'Shelf'],
  ['CUT', 'Cut'],
])

const CUT_FAMILIES: Record<string, { kind: EqSlopeKind; name: string } | undefined> = {
  BW: { kind: 'butterworth', name: 'Butterworth' },
  BS: { kind: 'bessel', name: 'Bessel' },
  LR: { kind: 'linkwitzRiley', name: 'Linkwitz-Riley' },
}

/** How a band is drawn. Only the outer two can be more than bells; `consoleType` is the console's own word. */
export function eqFilterTypeFor(band: EqBand, consoleType: string | undefined): EqFilterType {
  if (band !== 'low' && band !== 'high') return 'peak'
  const type = consoleType?.toUpperCase() ?? ''
  if (/PEQ|BELL|PEAK|PARA/.test(type)) return 'peak'
  const isCut = /CUT|HPF|LPF|^(HP|LP|LC|HC)|^(BW|BS|LR)\d/.test(type)
  if (band === 'low') return isCut ? 'highPass' : 'lowShelf'
  return isCut ? 'lowPass' : 'highShelf'
}

/** The steepness in a type such as "BW24", in dB an octave. */
export const eqTypeSlopeDb = (consoleType: string | undefined): number | undefined => steepCut(consoleType)?.slopeDb

export const eqTypeSlopeKind = (consoleType: string | undefined): EqSlopeKind | undefined => steepCut(consoleType)?.kind

/** The console's word as an engineer reads it; a word that we don't know stays as it is. */
export function eqTypeLabel(consoleType: string): string {
  const cut = steepCut(consoleType)
  if (cut) return `${cut.name} ${cut.slopeDb} dB cut`
  return SHAPE_LABELS.get(consoleType.toUpperCase()) ?? consoleType
}

function steepCut(consoleType = '') {
  const [, letters = '', digits] = /^([A-Z]{2})(\d+)$/.exec(consoleType.toUpperCase()) ?? []
  const family = CUT_FAMILIES[letters]
  return family && { ...family, slopeDb: Number(digits) }
}
