import { type RefCallback, useCallback, useEffectEvent } from 'react'

/**
 * Turns of the wheel over an element, in a way that lets the listener keep the page from scrolling with it. React's own
 * `onWheel` can't: the page would slide on, and the next turn would meet the neighbouring control.
 */
export function useWheel<T extends Element>(onWheel: (event: WheelEvent) => void): RefCallback<T> {
  const turn = useEffectEvent(onWheel)
  return useCallback((element: T | null) => {
    const listener = (event: Event) => turn(event as WheelEvent)
    element?.addEventListener('wheel', listener, { passive: false })
    return () => element?.removeEventListener('wheel', listener)
  }, [])
}
