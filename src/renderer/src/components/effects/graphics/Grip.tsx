import { useEffect, useEffectEvent } from 'react'
import { DragHandle } from '../../bound/DragHandle'
import { useParamDrag } from '../../bound/useParamDrag'
import type { Point } from '../../gestures/svgPoint'
import { useColours } from './frame'
import type { FxDrag } from './useFxDrag'

interface GripProps {
  drag: FxDrag
  /** Where the dot stands. */
  at: Point
  /** Where the value is, when that lies off the plot. */
  origin?: Point
  axis: 'x' | 'y'
  name: string
  valueText: string
  radius?: number
  /** The value at a point, on the scale of the drawing; nothing where there is none. */
  valueAt: (point: Point) => number | undefined
  /** The drawing's axis stands still from true to false. */
  onHold?: (held: boolean) => void
}

/** A handle on the drawing of an effect. */
export function Grip({ drag, at, origin, axis, name, valueText, radius, valueAt, onHold }: GripProps) {
  const { line, paper } = useColours()
  const { param, range, raw, from } = drag
  const paramDrag = useParamDrag(param, range)
  // A handle can go while it is held, with its parameter or the right to it.
  const letGo = useEffectEvent(() => onHold?.(false))
  useEffect(() => () => letGo(), [])
  return (
    <DragHandle
      cx={at.x}
      cy={at.y}
      origin={origin}
      axis={axis}
      label={name}
      value={raw}
      min={range.min}
      max={range.max}
      valueText={valueText}
      color={line}
      background={paper}
      radius={radius}
      drag={paramDrag}
      onDrag={(point) => {
        const value = valueAt(point)
        if (value !== undefined) paramDrag.set(from(value))
      }}
      onDragStart={() => onHold?.(true)}
      onDragEnd={() => onHold?.(false)}
    />
  )
}
