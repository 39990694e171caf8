import type { PointerEvent } from 'react'
import { beginPull, continuePull, type Pull, pulledPosition } from './pull'
import { useHeldPointer } from './useHeldPointer'
import { useTaps } from './useTaps'

interface TravelOptions {
  disabled: boolean
  /** Where the control stands now, from 0 to 1. */
  position: number
  /** The pointer's place along the travel, growing in the direction in which the value does. */
  alongPx(event: PointerEvent): number
  /** Asked at every move, since a control may change its size under the finger. */
  travelPx(control: Element): number
  /** How far the control moves for the pointer's movement; 1 is all the way. */
  ratio(event: PointerEvent): number
  onMove(position: number): void
  /** False refuses the drag. */
  onGestureStart: (() => unknown) | undefined
  onGestureEnd: (() => void) | undefined
  onDoubleTap: (() => void) | undefined
  /** A press that was refused can still be the first of a double tap. */
  refusedPressIsTap?: boolean
}

interface Grip {
  pull: Pull
  pressedPx: number
  pressedAt: number
}

/** Moves a control along its travel by a pointer, and tells double taps from drags. */
export function useTravel(options: TravelOptions) {
  const { disabled, position, alongPx, travelPx, ratio, onMove, onGestureStart, onGestureEnd, onDoubleTap } = options
  const taps = useTaps()

  return useHeldPointer<Grip>({
    press(event) {
      if (disabled) return undefined
      if (taps.isSecond(event) && onDoubleTap) {
        onDoubleTap()
        return undefined
      }
      if (onGestureStart?.() === false) {
        if (options.refusedPressIsTap) taps.released(event, event.timeStamp, 0)
        return undefined
      }
      const px = alongPx(event)
      return { pull: beginPull(position, px, ratio(event)), pressedPx: px, pressedAt: event.timeStamp }
    },

    move(event, grip) {
      const px = alongPx(event)
      // A finger trembles sideways too. That is no move, and must not round the level that the console holds.
      if (disabled || px === grip.pull.px) return
      const lengthPx = travelPx(event.currentTarget)
      grip.pull = continuePull(grip.pull, px, ratio(event), lengthPx)
      onMove(pulledPosition(grip.pull, lengthPx))
    },

    release(event, { pressedPx, pressedAt }) {
      taps.released(event, pressedAt, Math.abs(alongPx(event) - pressedPx))
      onGestureEnd?.()
    },
  })
}
