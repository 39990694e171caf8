/*
 * Plots output against input for a drive stage, over a dashed diagonal that stands for an unbent
 * wave. The drawing has a fixed size: without a `viewBox` it is not stretched by the panel's
 * styles.
 */
import type { FxModelSpec } from '../../../../../shared/fx/records'
import { steps } from '../shapes/fxValues'
import { saturate, saturationDrive } from '../shapes/transfer'
import { GraphicPanel, useColours } from './frame'
import type { DrawnEffect } from './useFxDrag'

const SIDE = 150
/**
 * These margins are for this small square and differ from the plot margins of the same names in
 * `frame`.
 */
const LEFT = 10
const TOP = 6

/** How an amp or a colour bends a wave. */
export function SaturationGraphic({ values, spec }: DrawnEffect & { spec: FxModelSpec | undefined }) {
  const { grid, line } = useColours()
  const drive = saturationDrive(spec, values)
  const points = steps(80).map((part) => {
    // Input and output run from −1 to 1 and are mapped onto the square. An output of 0 gives
    // height 0.5 and y = 6 + 75 = 81, the horizontal centre line.
    const height = (saturate(2 * part - 1, drive) + 1) / 2
    return `${(LEFT + part * SIDE).toFixed(1)},${(TOP + (1 - height) * SIDE).toFixed(1)}`
  })
  const [right, bottom] = [LEFT + SIDE, TOP + SIDE]
  const [x, y] = [LEFT + SIDE / 2, TOP + SIDE / 2]
  return (
    <GraphicPanel label="Drive / saturation" caption={`drive ${Math.round(drive * 100)}% · input → output`}>
      <svg width={170} height={162} aria-hidden fill="none" stroke={grid} style={{ display: 'block' }}>
        <rect x={LEFT} y={TOP} width={SIDE} height={SIDE} />
        <path d={`M${LEFT},${bottom} L${right},${TOP}`} strokeDasharray="4 3" />
        <path d={`M${LEFT},${y} H${right} M${x},${TOP} V${bottom}`} />
        <polyline points={points.join(' ')} stroke={line} strokeWidth={2.5} />
      </svg>
    </GraphicPanel>
  )
}
