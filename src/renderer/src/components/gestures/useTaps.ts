import { type PointerEvent, useRef } from 'react'
import { alongPx, type Travel, UNSTEADY_PX } from './readMovement'
import { isHeldBeside } from './useHeldPointer'

const TAP_MAX_MS = 250
const DOUBLE_TAP_MS = 300
/** From press to press. No finger taps twice sooner on purpose; one that trembles touches the glass 8 to 12 times a second. */
const TREMBLE_MS = 120
/** Between two taps of one finger. The next finger lies farther away. */
const SAME_FINGER_PX = 30
/**
 * From here on a finger's movement along the travel is a correction, though it may be too small to move anything: two of
 * them in a row must not reset the control. A thick finger rolls a little as it taps; in fine mode smaller movements are
 * meant too.
 */
const CORRECTION_PX = { coarse: 4, fine: 2 }
/** A tap is shorter: whoever rests so long and moves a little wants a bit less, and not 0 dB. */
const CORRECTION_MS = 120

/** Many a hand moves the mouse a little in a double click. Nobody looks and corrects a level twice so soon. */
const DOUBLE_CLICK = { px: 2, ms: 250 }

export interface Press {
  x: number
  y: number
  at: number
}

export const pressOf = ({ clientX: x, clientY: y, timeStamp: at }: PointerEvent): Press => ({ x, y, at })

/** Tells double taps on a control from drags, and from grabbing it again right after a tap or a move. */
export function useTaps(travel: Travel) {
  const tapped = useRef<Press & { until: number; hasPulled: boolean }>(undefined)
  return {
    /**
     * Ask at each release, and not at the press: whoever grabs a fader a second time to pull it down must not find it at
     * 0 dB. A press that has pulled the control is no tap, however short the way, but for the tremor of a double click.
     */
    isSecond(release: PointerEvent, press: Press, hasPulled: boolean, isFine = false): boolean {
      const correctionPx = CORRECTION_PX[isFine ? 'fine' : 'coarse']
      const isMouse = release.pointerType === 'mouse'
      const px = Math.hypot(release.clientX - press.x, release.clientY - press.y)
      const isStill = !hasPulled || (isMouse && px < DOUBLE_CLICK.px)
      const isTap = isStill && isTapped(release, press, travel, correctionPx)
      const first = tapped.current
      const isSecond =
        isTap &&
        first !== undefined &&
        press.at - first.until < DOUBLE_TAP_MS &&
        (isMouse ? !(hasPulled || first.hasPulled) || isDoubleClick(first, press) : isSameFinger(first, press))
      tapped.current = isTap && !isSecond ? { ...press, until: release.timeStamp, hasPulled } : undefined
      return isSecond
    },
  }
}

const isDoubleClick = (first: Press, second: Press) => second.at - first.at <= DOUBLE_CLICK.ms

/** A hand that only brushes a fader must not open its microphone. */
const isSameFinger = (first: Press, second: Press) =>
  second.at - first.at >= TREMBLE_MS && Math.hypot(second.x - first.x, second.y - first.y) <= SAME_FINGER_PX

function isTapped(
  { type, timeStamp, clientX, clientY, currentTarget }: PointerEvent,
  { x, y, at }: Press,
  travel: Travel,
  correctionPx: number,
): boolean {
  // A tablet takes a finger away when it sees a gesture of its own in several: the next grab would reset the fader.
  if (type !== 'pointerup' || timeStamp - at >= TAP_MAX_MS || isHeldBeside(currentTarget)) return false
  const moved = { x: clientX - x, y: clientY - y }
  const isCorrection = timeStamp - at >= CORRECTION_MS && alongPx(moved, travel) >= CORRECTION_PX.fine
  return !isCorrection && alongPx(moved, travel) < correctionPx && Math.hypot(moved.x, moved.y) < UNSTEADY_PX
}
