import { type RefObject, useLayoutEffect, useRef } from 'react'

/**
 * For controls that are handed on, from one strip or mix to the next: the keyboard leaves them then. Space on a MUTE would
 * silence somebody whom nobody has touched.
 */
export function useOwnFocus<T extends HTMLElement>(owner: string): RefObject<T | null> {
  const controls = useRef<T>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: it leaves with the owner
  useLayoutEffect(() => {
    const { activeElement } = document
    if (activeElement instanceof HTMLElement && controls.current?.contains(activeElement)) activeElement.blur()
  }, [owner])
  return controls
}
