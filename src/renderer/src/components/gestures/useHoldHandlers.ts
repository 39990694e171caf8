import type { KeyboardEvent } from 'react'
import { useHeldPointer } from './useHeldPointer'

export interface Hold {
  press(): void
  release(): void
}

/**
 * For a button that acts for as long as a hand is on it. The pointer that presses also releases, wherever it is then. Keys
 * hold as long as the button has the focus.
 */
export function useHoldHandlers(hold: Hold | undefined) {
  const { handlers } = useHeldPointer({
    press() {
      hold?.press()
      return {}
    },
    move: () => undefined,
    release: () => hold?.release(),
  })
  const onKey = (act: (() => void) | undefined) => (event: KeyboardEvent) => {
    if (event.key !== ' ' && event.key !== 'Enter') return
    event.preventDefault()
    if (!event.repeat) act?.()
  }
  return {
    ...handlers,
    onKeyDown: onKey(hold?.press),
    onKeyUp: onKey(hold?.release),
    onBlur: () => hold?.release(),
  }
}
