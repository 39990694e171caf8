import { type PointerEvent, type RefCallback, useCallback, useRef, useState } from 'react'
import { pageScrolls } from './pageScrolls'
import { type Axis, alongPx, axisOf, REST_MS, readMovement, type Travel, type Way } from './readMovement'

interface HeldPointerActions<Grip> {
  /** Takes hold and gives what to remember of it; undefined refuses the press. */
  press(event: PointerEvent): Grip | undefined
  /** For what is pulled: moves count once they are a pull. Without it every move does. */
  travel?: Travel
  /** A finger needn't rest on it first where its page has nothing more to show. */
  atOnce?: boolean
  /** So long a finger rests on it first where its page scrolls. */
  restMs?: number
  /** The press has become a pull, which goes this way. False refuses it. */
  pull?(event: PointerEvent, grip: Grip, axis: Axis): boolean
  move(event: PointerEvent, grip: Grip): void
  /** Also for a press that has never become a pull. */
  release(event: PointerEvent, grip: Grip): void
}

interface Hold<Grip> {
  pointerId: number
  pointerType: string
  grip: Grip
  x: number
  y: number
  at: number
  /** While it may still become a pull: how far it had moved at the last event. */
  moved: Way
  isPull: boolean
}

/**
 * One pointer at a time holds the control, and stays with it wherever it goes. Other fingers on the same control are
 * ignored; other controls follow theirs. A finger that scrolls the page, or goes across the travel, changes nothing.
 */
export function useHeldPointer<Grip extends object>(actions: HeldPointerActions<Grip>) {
  const { travel, atOnce = false, restMs = REST_MS, press, pull, move, release } = actions
  const hold = useRef<Hold<Grip>>(undefined)
  const [held, setHeld] = useState(false)

  // The style alone doesn't keep every page still: older Safaris don't heed it inside drawings. React's listener can't.
  const ref = useCallback<RefCallback<Element>>(
    (control) => {
      const keepPage = (event: Event) => {
        const { isPull, at = event.timeStamp } = hold.current ?? {}
        // Safari asks at the first move alone whether the page may scroll, which is before the finger has moved far enough.
        if ((isPull || event.timeStamp - at >= restMs) && event.cancelable) event.preventDefault()
      }
      control?.addEventListener('touchmove', keepPage, { passive: false })
      return () => control?.removeEventListener('touchmove', keepPage)
    },
    [restMs],
  )

  const end = (event: PointerEvent) => {
    if (!hold.current) return
    const { grip } = hold.current
    hold.current = undefined
    setHeld(false)
    release(event, grip)
  }
  const letGo = (event: PointerEvent) => {
    if (event.pointerId === hold.current?.pointerId) end(event)
  }

  return {
    held,
    handlers: {
      ref,
      onPointerDown(event: PointerEvent) {
        // The only finger on the screen, or a mouse that is pressed anew: the browser has kept the last release to itself.
        if (event.isPrimary && event.pointerType === hold.current?.pointerType) end(event)
        if (hold.current || event.button > 0) return
        const grip = press(event)
        if (!grip) return
        const { pointerId, pointerType, clientX: x, clientY: y, timeStamp: at } = event
        hold.current = {
          pointerId,
          pointerType,
          grip,
          x,
          y,
          at,
          moved: { x: 0, y: 0 },
          isPull: !travel,
        }
        setHeld(true)
        capture(event.currentTarget, pointerId)
      },
      onPointerMove(event: PointerEvent) {
        const now = hold.current
        if (event.pointerId !== now?.pointerId) return
        if (!now.isPull && travel) {
          const meaning = meaningOf(event, now, { travel, atOnce, restMs })
          if (!meaning) return
          if (meaning === 'swipe' || pull?.(event, now.grip, meaning) === false) return end(event)
          now.isPull = true
        }
        move(event, now.grip)
      },
      onPointerUp: letGo,
      onPointerCancel: letGo,
      // Follows every release; on its own it comes when something else takes the pointer over.
      onLostPointerCapture: letGo,
    },
  }
}

/** A Mac tells smaller movements too: one that only trembles in a click must not make it a pull. */
const MOUSE_STEP_PX = 0.3

function meaningOf(
  event: PointerEvent,
  hold: Hold<unknown>,
  { travel, atOnce, restMs }: { travel: Travel; atOnce: boolean; restMs: number },
) {
  const before = hold.moved
  const moved = { x: event.clientX - hold.x, y: event.clientY - hold.y }
  hold.moved = moved
  // A mouse scrolls by its wheel.
  if (event.pointerType === 'mouse') return alongPx(moved, travel) >= MOUSE_STEP_PX ? axisOf(moved, travel) : undefined
  const { currentTarget, timeStamp } = event
  const movement = { ...moved, before, ms: timeStamp - hold.at }
  return readMovement(movement, travel, (axis) => pageScrolls(currentTarget, axis, { atOnce }), restMs)
}

/** The controls that are held, by their pointers. */
const captured = new Map<number, Element>()

/** Whatever the pointer does goes to this control, until it lifts or is taken away. */
export function capture(taker: Element, pointerId: number): void {
  // One that has been let go would keep its whole page in the tablet's memory, long after that is gone.
  for (const [id, control] of captured) if (!control.hasPointerCapture(id)) captured.delete(id)
  try {
    taker.setPointerCapture(pointerId)
    captured.set(pointerId, taker)
  } catch {
    // The finger has left already; its release is on the way.
  }
}

/** Whether a hand holds a control in there. */
export const isHeldIn = (area: Element): boolean =>
  [...captured].some(([pointerId, control]) => area.contains(control) && control.hasPointerCapture(pointerId))

/** Between two controls that fingers of one hand are on. */
const HAND_PX = 90

/** Whether the hand that touches a control may be holding one beside it: its other fingers brush what is near. */
export function isHeldBeside(control: Element): boolean {
  const here = control.getBoundingClientRect()
  return [...captured].some(([pointerId, other]) => {
    if (other === control || !other.hasPointerCapture(pointerId)) return false
    const { left, right, top, bottom } = other.getBoundingClientRect()
    const aside = Math.max(left - here.right, here.left - right)
    const apart = Math.max(top - here.bottom, here.top - bottom)
    return Math.max(aside, apart) < HAND_PX
  })
}

/** Takes every control out of the hands that are on it. They have to take hold anew. False when there was none. */
export const takeControlsAway = (): boolean => [...captured.keys()].filter(takeControlAway).length > 0

/** Takes the control that this pointer holds out of its hand. False when there was none. */
export function takeControlAway(pointerId: number): boolean {
  const control = captured.get(pointerId)
  captured.delete(pointerId)
  if (!control?.hasPointerCapture(pointerId)) return false
  control.releasePointerCapture(pointerId)
  // The browser tells it with the next move only, and of a finger that hasn't moved yet never: a talkback would stay open.
  control.dispatchEvent(new PointerEvent('lostpointercapture', { pointerId, bubbles: true }))
  return true
}
