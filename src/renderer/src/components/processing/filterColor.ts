import type { StripFilter } from '../eq/stripFilters'

const BAND_COLORS = ['#ff6b6b', '#ffa94d', '#ffd43b', '#69db7c', '#38d9a9', '#4dabf7', '#9775fa', '#f783ac'] as const
const CUT_COLOR = '#adb5bd'

/** Marks a filter wherever it is shown. The bands of a strip spread over all colours, however many there are. */
export function filterColor({ id }: StripFilter, filters: readonly StripFilter[]): string {
  const bands = filters.filter(({ gain }) => gain)
  const place = bands.findIndex((band) => band.id === id)
  if (place < 0) return CUT_COLOR
  return BAND_COLORS[Math.round((place / Math.max(1, bands.length - 1)) * (BAND_COLORS.length - 1))] ?? CUT_COLOR
}
