import type { KeyboardEvent } from 'react'

/**
 * A browser presses a button again and again while Enter is held: a mute would flutter, and the key that opened a
 * question would answer it as well.
 */
export function ignoreHeldEnter(event: KeyboardEvent): void {
  if (event.repeat && event.key === 'Enter') event.preventDefault()
}
