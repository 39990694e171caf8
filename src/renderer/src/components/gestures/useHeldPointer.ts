import { type PointerEvent, useRef, useState } from 'react'

interface HeldPointerActions<Grip> {
  /** Takes hold and gives what to remember of it; undefined refuses the press. */
  press(event: PointerEvent): Grip | undefined
  move(event: PointerEvent, grip: Grip): void
  release(event: PointerEvent, grip: Grip): void
}

/**
 * One pointer at a time holds the control, and stays with it wherever it goes. Other fingers on the same control are
 * ignored; other controls follow theirs.
 */
export function useHeldPointer<Grip extends object>({ press, move, release }: HeldPointerActions<Grip>) {
  const hold = useRef<{ pointerId: number; pointerType: string; grip: Grip }>(undefined)
  const [held, setHeld] = useState(false)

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
      onPointerDown(event: PointerEvent) {
        // The only finger on the screen, or a mouse that is pressed anew: the browser has kept the last release to itself.
        if (event.isPrimary && event.pointerType === hold.current?.pointerType) end(event)
        if (hold.current || event.button !== 0) return
        const grip = press(event)
        if (!grip) return
        hold.current = { pointerId: event.pointerId, pointerType: event.pointerType, grip }
        setHeld(true)
        capture(event)
      },
      onPointerMove(event: PointerEvent) {
        if (event.pointerId === hold.current?.pointerId) move(event, hold.current.grip)
      },
      onPointerUp: letGo,
      onPointerCancel: letGo,
      // Follows every release; on its own it comes when something else takes the pointer over.
      onLostPointerCapture: letGo,
    },
  }
}

/** The controls that are held, by their pointers. */
const captured = new Map<number, Element>()

function capture({ currentTarget, pointerId }: PointerEvent): void {
  try {
    currentTarget.setPointerCapture(pointerId)
    captured.set(pointerId, currentTarget)
  } catch {
    // The finger has left already; its release is on the way.
  }
}

/** Takes every control out of the hands that are on it. They have to take hold anew. */
export function takeControlsAway(): void {
  for (const [pointerId, control] of captured) {
    if (control.hasPointerCapture(pointerId)) control.releasePointerCapture(pointerId)
  }
  captured.clear()
}
