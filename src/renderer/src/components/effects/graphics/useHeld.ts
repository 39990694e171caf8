import { useState } from 'react'

/** An extent that follows the values, but stands still while a handle that changes it is held. */
export function useHeld(live: number): [extent: number, hold: (held: boolean) => void] {
  const [held, setHeld] = useState<number>()
  return [held ?? live, (isHeld) => setHeld(isHeld ? live : undefined)]
}
