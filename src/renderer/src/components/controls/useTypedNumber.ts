import { type KeyboardEvent, useRef } from 'react'

/** Keys that follow each other so closely are one number. */
const NUMBER_MS = 1500

/** For controls that a 0 resets. Tells whether a key is part of a longer number: whoever types -20 doesn't mean its 0. */
export function useTypedNumber() {
  const typedAt = useRef(Number.NEGATIVE_INFINITY)
  return ({ key, timeStamp }: KeyboardEvent): boolean => {
    const isGoingOn = timeStamp - typedAt.current < NUMBER_MS
    const isPart = /^[1-9.,-]$/.test(key) || (isGoingOn && /^(?:0|Backspace)$/.test(key))
    if (isPart) typedAt.current = timeStamp
    return isPart
  }
}
