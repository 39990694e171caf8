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

    /**
     * A short press that hardly moved can be the first of two. One that was taken away can't: a tablet does so when it
     * sees a gesture of its own in several fingers, and the next grab would reset the fader.
     */
    released(event: PointerEvent, pressedAt: number, movedPx: number): void {
      const isShort = event.timeStamp - pressedAt < TAP_MAX_MS && movedPx < TAP_SLOP_PX
      const wasTakenAway = event.type === 'pointercancel' || event.type === 'lostpointercapture'
      if (isShort && !wasTakenAway) tappedAt.current = event.timeStamp
    },
  }
}
