import { styled } from '@mui/material/styles'
import type { KeyboardEvent } from 'react'
import { type Point, svgPoint } from '../gestures/svgPoint'
import { useHeldPointer } from '../gestures/useHeldPointer'
import { type Press, pressOf, useTaps } from '../gestures/useTaps'
import type { ParamDrag } from './useParamDrag'

interface DragHandleProps {
  /** Where the dot is drawn, in the drawing's units. */
  cx: number
  cy: number
  /** The way it moves. */
  axis: 'x' | 'y'
  /** It goes up as it goes to the right, and a finger follows it. */
  isOnSlope?: boolean | undefined
  label: string
  value: number
  min: number
  max: number
  valueText: string
  /** Of the ring. */
  color: string
  /** Of the dot inside the ring. */
  background: string
  radius?: number | undefined
  /** Of the place that a finger can hit, where neighbours leave it less room than it wants. */
  hitRadius?: number | undefined
  /** What a double click sets. */
  resetValue?: number | undefined
  drag: ParamDrag
  /** Where the value is, when that lies off the drawing and the dot stands at its edge. */
  origin?: Point | undefined
  /** Gets where the handle has been dragged to, which is never simply where the pointer is. */
  onDrag: (point: Point) => void
  onDragStart?: (() => void) | undefined
  onDragEnd?: (() => void) | undefined
}

interface Grip {
  press: Press
  /** Where the value and the pointer were as this pull began. */
  from?: { value: Point; pointer: Point }
  pointer: Point
}

/** A dot on a drawing that sets a parameter, so that the picture itself can be adjusted. */
export function DragHandle(props: DragHandleProps) {
  const { cx, cy, axis, isOnSlope = false, label, valueText, drag, resetValue, radius = 6, hitRadius } = props
  const isSideways = axis === 'x'
  const here = props.origin ?? { x: cx, y: cy }

  const travel = isOnSlope ? 'slope' : axis
  const taps = useTaps(travel)

  const { handlers } = useHeldPointer<Grip>({
    travel,
    press(event) {
      // The drawing under the handle must not react as well.
      event.preventDefault()
      event.stopPropagation()
      const handle = event.currentTarget as SVGGElement
      handle.focus({ preventScroll: true })
      return { press: pressOf(event), pointer: svgPoint(handle.ownerSVGElement, event) }
    },
    pull(_, grip) {
      if (!drag.start()) return false
      props.onDragStart?.()
      grip.from = { value: here, pointer: grip.pointer }
      return true
    },
    move(event, grip) {
      if (!grip.from) return
      if (!drag.isAt(props.value)) grip.from = { value: here, pointer: grip.pointer }
      const { value, pointer } = grip.from
      const now = svgPoint((event.currentTarget as SVGGElement).ownerSVGElement, event)
      grip.pointer = now
      props.onDrag({ x: value.x + now.x - pointer.x, y: value.y + now.y - pointer.y })
    },
    release(event, { press, from }) {
      if (from) {
        drag.end()
        props.onDragEnd?.()
      }
      // Browsers call two short pulls of a finger a double click as well.
      if (taps.isSecond(event, press, from !== undefined) && resetValue !== undefined) drag.reset(resetValue)
    },
  })

  const onKeyDown = (event: KeyboardEvent) => {
    const [up, down] = isSideways ? ['ArrowRight', 'ArrowLeft'] : ['ArrowUp', 'ArrowDown']
    if (event.key !== up && event.key !== down) return
    event.preventDefault()
    drag.nudge(event.key === up ? 1 : -1, event.shiftKey)
  }

  const directions = isSideways ? 'left or right' : 'up or down'
  return (
    <Handle
      role="slider"
      tabIndex={0}
      aria-label={label}
      aria-orientation={isSideways ? 'horizontal' : 'vertical'}
      aria-valuemin={props.min}
      aria-valuemax={props.max}
      aria-valuenow={props.value}
      aria-valuetext={valueText}
      style={{
        cursor: isSideways ? 'ew-resize' : 'ns-resize',
        // Safari would scroll with a steep pull before it is one.
        ...(isOnSlope && { touchAction: 'none' }),
      }}
      onKeyDown={onKeyDown}
      {...handlers}
    >
      <title>{`${label}: ${valueText}. Drag ${directions}${resetValue === undefined ? '' : '; double-click to reset'}.`}</title>
      {hitRadius === undefined ? (
        // A point drawn with a pen that stays as broad however small a tablet shows the drawing.
        <path
          d={`M${cx} ${cy}h.01`}
          stroke="transparent"
          strokeWidth={TOUCH_PX}
          strokeLinecap="round"
          vectorEffect="non-scaling-stroke"
        />
      ) : (
        <circle cx={cx} cy={cy} r={hitRadius} fill="transparent" />
      )}
      <circle cx={cx} cy={cy} r={radius} fill={props.background} stroke={props.color} strokeWidth={2.5} />
    </Handle>
  )
}

/** How broad the place is that a finger can hit, on the screen. */
const TOUCH_PX = 44

const Handle = styled('g')(({ theme }) => ({
  touchAction: 'pan-x pan-y',
  // Browsers ignore touch-action on inline elements: the page would scroll, and take the handle from the finger.
  display: 'block',
  outline: 'none',
  '&:focus-visible': { filter: `drop-shadow(0 0 4px ${theme.palette.primary.main})` },
}))
