import type { PointerEvent } from 'react'
import { isOwn, type OwnPlaces } from './ownPlaces'
import { beginPull, continuePull, type Pull, pulledPosition } from './pull'
import type { Axis, Way } from './readMovement'
import { useHeldPointer } from './useHeldPointer'
import { type Press, pressOf, useTaps } from './useTaps'

interface TravelOptions {
  disabled: boolean
  /** The way the control moves: to the right, or up. A finger that turns it chooses as it begins. */
  axis: Axis | 'turn'
  /** A finger needn't rest on it first where its page has nothing more to show. */
  atOnce?: boolean
  /** So long a finger rests on it first where its page scrolls. */
  restMs?: number
  /** Where the control stands now, from 0 to 1. */
  position: number
  /** Asked at every move, since a control may change its size under the finger. */
  travelPx(control: Element): number
  /** How far the control moves for the pointer's movement; 1 is all the way. */
  ratio(event: PointerEvent): number
  /** Gives where the control stands then: values come in steps. */
  onMove(position: number): number
  onPress?: (() => void) | undefined
  /** False refuses the drag. */
  onGestureStart: (() => unknown) | undefined
  onGestureEnd: (() => void) | undefined
  onDoubleTap: ((event: PointerEvent) => void) | undefined
}

interface Grip {
  press: Press
  axis: Axis
  pull?: Pull
  put: OwnPlaces
}

/** Moves a control along its travel by a pointer, and tells double taps from drags. */
export function useTravel(options: TravelOptions) {
  const { disabled, axis, position, travelPx, ratio, onMove, onGestureStart, onGestureEnd, onDoubleTap } = options
  const taps = useTaps(axis)

  return useHeldPointer<Grip>({
    travel: axis,
    atOnce: options.atOnce ?? false,
    ...(options.restMs !== undefined && { restMs: options.restMs }),
    press(event) {
      if (disabled) return undefined
      options.onPress?.()
      return { press: pressOf(event), axis: axis === 'x' ? 'x' : 'y', put: [] }
    },

    pull(event, grip, way) {
      if (onGestureStart?.() === false) return false
      if (axis === 'turn' && event.pointerType !== 'mouse') grip.axis = way
      grip.pull = beginPull(position, placePx(grip.press, grip.axis), ratio(event))
      grip.put.push({ position, at: event.timeStamp })
      return true
    },

    move(event, grip) {
      const px = placePx(pressOf(event), grip.axis)
      // A finger trembles sideways too. That is no move, and must not round the level that the console holds.
      if (disabled || !grip.pull || px === grip.pull.px) return
      const lengthPx = travelPx(event.currentTarget)
      if (!isOwn(grip.put, position, event.timeStamp)) grip.pull = beginPull(position, grip.pull.px, ratio(event))
      grip.pull = continuePull(grip.pull, px, ratio(event), lengthPx)
      grip.put.push({ position: onMove(pulledPosition(grip.pull, lengthPx)), at: event.timeStamp })
    },

    release(event, { press, pull }) {
      const isFine = ratio(event) < 1
      if (taps.isSecond(event, press, pull !== undefined, isFine)) onDoubleTap?.(event)
      if (pull) onGestureEnd?.()
    },
  })
}

/** Grows in the direction in which the value does. */
const placePx = ({ x, y }: Way, axis: Axis): number => (axis === 'x' ? x : -y)
