import { useTheme } from '@mui/material/styles'
import { memo, useMemo } from 'react'
import { METER_INK } from '../../theme/ink'
import { DragHandle } from '../bound/DragHandle'
import type { ParamDrag } from '../bound/useParamDrag'
import { curvePoints, levelLines, type TransferPlot, transferPlot } from './transferPlot'

/** A point of the curve that sets a parameter when it is dragged. */
export interface CurveHandle {
  label: string
  inDb: number
  outDb: number
  /** Sideways it gives an input level, upwards an output level. */
  axis: 'x' | 'y'
  value: number
  min: number
  max: number
  valueText: string
  drag: ParamDrag
  onDb: (db: number) => void
}

interface TransferCurveProps {
  /** Give the same function until a setting changes: the curve is worked out anew for another one. */
  transfer: (inDb: number) => number
  threshold: number
  /** Whether the processor is switched in. */
  active: boolean
  /** Shown while it is out: what is dragged then isn't heard. */
  offText?: string
  /** Shown while it is in: what is heard beside the curve. */
  onText?: string | undefined
  minDb?: number
  size?: number
  handles?: readonly CurveHandle[]
  'aria-label': string
}

const NO_HANDLES: readonly CurveHandle[] = []

/** What a gate or a compressor makes of each level. */
export function TransferCurve(props: TransferCurveProps) {
  const { transfer, threshold, active, minDb = -80, size = 180, handles = NO_HANDLES } = props
  const text = active ? props.onText : props.offText
  const { palette, wing } = useTheme()
  const plot = useMemo(() => transferPlot(size, minDb), [size, minDb])
  const points = useMemo(() => curvePoints(plot, transfer, threshold), [plot, transfer, threshold])
  return (
    <svg
      width={size}
      height={size}
      role={handles.length > 0 ? 'group' : 'img'}
      aria-label={props['aria-label']}
      style={{ flexShrink: 0, overflow: 'visible' }}
    >
      {/* A rounded corner of the drawing itself would cut the handles at its edge in Safari. */}
      <rect width={size} height={size} rx={6} fill={wing.meter.background} />
      <Grid plot={plot} />
      <polyline
        points={points}
        fill="none"
        stroke={active ? palette.primary.main : METER_INK}
        strokeOpacity={active ? 1 : 0.6}
        strokeWidth={Math.max(2.5, size / 110)}
        strokeLinejoin="round"
      />
      <Threshold plot={plot} db={threshold} />
      {text && (
        <text
          x={plot.left + 8}
          // Under the threshold's label.
          y={plot.top + 2 * plot.fontPx + 8}
          fill={palette.warning.main}
          {...outline(wing.meter.background)}
          style={{ fontSize: 13, fontWeight: 700 }}
        >
          {text}
        </text>
      )}
      {handles.map((handle) => (
        <Handle key={handle.drag.param} plot={plot} {...handle} />
      ))}
    </svg>
  )
}

function Handle({ plot, inDb, outDb, onDb, ...handle }: CurveHandle & { plot: TransferPlot }) {
  const { palette } = useTheme()
  return (
    <DragHandle
      {...handle}
      cx={plot.x(plot.onPlot(inDb))}
      cy={plot.y(plot.onPlot(outDb))}
      origin={{ x: plot.x(inDb), y: plot.y(outDb) }}
      isOnSlope={handle.axis === 'x'}
      radius={Math.max(5, plot.size / 40)}
      color={palette.primary.main}
      background={palette.background.paper}
      onDrag={({ x, y }) => onDb(handle.axis === 'x' ? plot.dbAtX(x) : plot.dbAtY(y))}
    />
  )
}

const Grid = memo(({ plot }: { plot: TransferPlot }) => {
  const { left, top, side, size, fontPx, minDb, x, y } = plot
  return (
    <g stroke={METER_INK} style={{ font: `${fontPx}px var(--cv-mono)` }}>
      {levelLines(plot).map((db) => {
        const isLabelled = db % 20 === 0
        return (
          <g key={db} strokeOpacity={isLabelled ? 0.25 : 0.11}>
            <line x1={x(db)} x2={x(db)} y1={top} y2={top + side} />
            <line x1={left} x2={left + side} y1={y(db)} y2={y(db)} />
            {isLabelled && (
              <text x={left - 4} y={Math.max(y(db) + fontPx / 3, fontPx)} textAnchor="end" {...PRINT}>
                {db}
              </text>
            )}
          </g>
        )
      })}
      <line x1={x(minDb)} y1={y(minDb)} x2={x(0)} y2={y(0)} strokeOpacity={0.4} strokeDasharray="3 3" />
      <text x={left + side / 2} y={size - fontPx / 3} textAnchor="middle" {...PRINT}>
        input dB
      </text>
    </g>
  )
})

/** Keeps letters legible where a line runs through them. */
const outline = (background: string) => ({ stroke: background, strokeWidth: 4, paintOrder: 'stroke' })

const PRINT = { fill: METER_INK, stroke: 'none' }

function Threshold({ plot, db }: { plot: TransferPlot; db: number }) {
  const { wing } = useTheme()
  const { left, top, side, fontPx, minDb } = plot
  const x = plot.x(plot.onPlot(db))
  const color = wing.meter.gainReduction
  // The label is up to eight letters wide, and would be cut off at the right edge.
  const isNearEdge = x + 4 > left + side - Math.max(60, 5 * fontPx)
  return (
    <>
      <line x1={x} x2={x} y1={top} y2={top + side} stroke={color} strokeOpacity={0.8} strokeDasharray="4 3" />
      {db > minDb && db <= 0 && (
        <text
          x={isNearEdge ? x - 4 : x + 4}
          y={top + fontPx + 2}
          textAnchor={isNearEdge ? 'end' : 'start'}
          fill={color}
          {...outline(wing.meter.background)}
          style={{ font: `${fontPx}px var(--cv-mono)` }}
        >
          {db.toFixed(1)} dB
        </text>
      )}
    </>
  )
}
