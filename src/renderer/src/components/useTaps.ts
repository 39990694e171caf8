import { type PointerEvent, useRef } from 'react'

const TAP_SLOP_PX = 6
const TAP_MAX_MS = 250
const DOUBLE_TAP_MS = 300

/** Tells double taps on a control from drags, and from grabbing it again right after a move. */
export function useTaps() {
  const tappedAt = useRef<number>(undefined)
  return {
    /** Ask at each press: it forgets what came before. */
    isSecond(press: PointerEvent): boolean {
      const isSecond = tappedAt.current !== undefined && press.timeStamp - tappedAt.current < DOUBLE_TAP_MS
      tappedAt.current = undefined
      return isSecond
    },

    /** A short press that hardly moved can be the first of two. */
    released(event: PointerEvent, pressedAt: number, movedPx: number): void {
      const isTap = event.timeStamp - pressedAt < TAP_MAX_MS && movedPx < TAP_SLOP_PX
      if (isTap) tappedAt.current = event.timeStamp
    },
  }
}
