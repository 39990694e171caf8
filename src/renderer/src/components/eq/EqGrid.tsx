/*
 * Draws the scales of an EQ graph as SVG: a vertical line for each frequency and a horizontal one
 * for each gain step, placed by the plot's own x and y functions. It is memoised, so React can
 * skip it while plot and gainRange stay identical.
 */
import { memo } from 'react'
import { type EqPlot, gainLines } from './eqPlot'

/**
 * Ascending, because anchorOf takes the first and last index for the edges of the plot.
 */
const FREQUENCIES = [20, 50, 100, 200, 500, 1000, 2000, 5000, 10_000, 20_000]

/** All labels would run into each other. */
const ON_A_PHONE = [20, 100, 1000, 10_000]

/** The scales of the EQ graph. */
export const EqGrid = memo(({ plot, gainRange }: { plot: EqPlot; gainRange: number }) => {
  // The labels lie outside this area, 16 px below it and 5 px to its left, so the plot must leave
  // margins there.
  const { left, top, width, height, x, y } = plot
  return (
    <g fill="currentColor" style={{ font: '10px var(--cv-mono)' }}>
      {FREQUENCIES.map((hz, i) => (
        <g key={hz}>
          <line x1={x(hz)} x2={x(hz)} y1={top} y2={top + height} stroke="currentColor" strokeOpacity={0.2} />
          {(width >= 300 || ON_A_PHONE.includes(hz)) && (
            <text x={x(hz)} y={top + height + 16} textAnchor={anchorOf(i)}>
              {hz < 1000 ? hz : `${hz / 1000}k`}
            </text>
          )}
        </g>
      ))}
      {gainLines(gainRange).map((db) => (
        <g key={db}>
          <line
            x1={left}
            x2={left + width}
            y1={y(db)}
            y2={y(db)}
            stroke="currentColor"
            {...(db === 0 ? { strokeWidth: 1.5, strokeOpacity: 0.55 } : { strokeOpacity: 0.2, strokeDasharray: '2 4' })}
          />
          <text x={left - 5} y={y(db)} textAnchor="end" dominantBaseline="central">
            {db > 0 ? `+${db}` : db}
          </text>
        </g>
      ))}
    </g>
  )
})

/** The outermost labels stay inside the plot. */
function anchorOf(i: number) {
  if (i === 0) return 'start'
  return i === FREQUENCIES.length - 1 ? 'end' : 'middle'
}
