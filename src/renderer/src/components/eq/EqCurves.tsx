/*
 * Draws the response of an equaliser as SVG paths. One set of frequencies, renewed when the plot's
 * width changes, serves both the sum of the bands and the selected band, and each line is also
 * closed into a filled area. The selected band comes first, so the sum lies on top.
 */
import { useTheme } from '@mui/material/styles'
import { memo, useId, useMemo } from 'react'
import type { EqGraphBand } from './eqBand'
import { eqResponseCurve } from './eqMath'
import { areaPath, curvePath, type EqPlot, plotFrequencies } from './eqPlot'

interface EqCurvesProps {
  plot: EqPlot
  bands: readonly EqGraphBand[]
  selected: EqGraphBand | undefined
}

/** What the selected band does, and what all bands do together. */
export const EqCurves = memo(({ plot, bands, selected }: EqCurvesProps) => {
  const { primary } = useTheme().palette
  // Each graph needs its own id, or several on a page would share one clip path.
  const clip = useId()
  const freqs = useMemo(() => plotFrequencies(plot.width), [plot.width])
  const lineOf = (specs: readonly EqGraphBand[]) => curvePath(plot, freqs, eqResponseCurve(specs, freqs))
  const sum = lineOf(bands)
  // A selected band that is not active gets no curve of its own.
  const own = selected?.active ? lineOf([selected]) : undefined
  // With no active band the sum is still drawn, but fainter.
  const isHeard = bands.some(({ active }) => active)
  return (
    <g fill="none" strokeLinejoin="round" clipPath={`url(#${clip})`}>
      <clipPath id={clip}>
        <rect x={plot.left} y={plot.top} width={plot.width} height={plot.height} />
      </clipPath>
      {own && (
        <>
          <path d={areaPath(plot, own)} fill={selected?.color} fillOpacity={0.18} />
          <path d={own} stroke={selected?.color} strokeOpacity={0.6} />
        </>
      )}
      <path d={areaPath(plot, sum)} fill={primary.main} fillOpacity={isHeard ? 0.12 : 0.04} />
      <path d={sum} stroke={primary.main} strokeWidth={2.5} strokeOpacity={isHeard ? 1 : 0.4} />
    </g>
  )
})
