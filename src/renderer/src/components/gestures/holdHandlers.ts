import type { KeyboardEvent, PointerEvent } from 'react'

export interface Hold {
  press(): void
  release(): void
}

/** For a button that acts for as long as the hand is on it. */
export function holdHandlers({ press, release }: Hold) {
  const onKey = (act: () => void) => (event: KeyboardEvent) => {
    if (event.key !== ' ' && event.key !== 'Enter') return
    event.preventDefault()
    if (!event.repeat) act()
  }
  return {
    onPointerDown: ({ button }: PointerEvent) => button === 0 && press(),
    onPointerUp: release,
    onPointerLeave: release,
    onPointerCancel: release,
    onKeyDown: onKey(press),
    onKeyUp: onKey(release),
    onBlur: release,
  }
}
