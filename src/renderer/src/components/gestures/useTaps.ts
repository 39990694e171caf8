import { type PointerEvent, useRef } from 'react'
import { UNSTEADY_PX } from './readMovement'

const TAP_MAX_MS = 250
const DOUBLE_TAP_MS = 300
/** A mouse moves the control at once: two small corrections in a row must not reset it. */
const UNSTEADY_MOUSE_PX = 2

export interface Press {
  x: number
  y: number
  at: number
}

export const pressOf = ({ clientX: x, clientY: y, timeStamp: at }: PointerEvent): Press => ({ x, y, at })

/** Tells double taps on a control from drags, and from grabbing it again right after a tap or a move. */
export function useTaps() {
  const tappedAt = useRef(Number.NEGATIVE_INFINITY)
  return {
    /**
     * Ask at each release, and not at the press: whoever grabs a fader a second time to pull it down must not find it at
     * 0 dB.
     */
    isSecond(release: PointerEvent, press: Press): boolean {
      const isTap = isTapped(release, press)
      const isSecond = isTap && press.at - tappedAt.current < DOUBLE_TAP_MS
      tappedAt.current = isTap && !isSecond ? release.timeStamp : Number.NEGATIVE_INFINITY
      return isSecond
    },
  }
}

function isTapped({ type, pointerType, timeStamp, clientX, clientY }: PointerEvent, { x, y, at }: Press): boolean {
  // A tablet takes a finger away when it sees a gesture of its own in several: the next grab would reset the fader.
  const wasTakenAway = type === 'pointercancel' || type === 'lostpointercapture'
  const unsteadyPx = pointerType === 'mouse' ? UNSTEADY_MOUSE_PX : UNSTEADY_PX
  return !wasTakenAway && timeStamp - at < TAP_MAX_MS && Math.hypot(clientX - x, clientY - y) < unsteadyPx
}
