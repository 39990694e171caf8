/*
 * Measures an element as it is attached and again whenever a ResizeObserver reports, and keeps the
 * rounded size in React state.
 */
import { type RefCallback, useCallback, useState } from 'react'

export interface ElementSize {
  width: number
  height: number
}

/** The size of the element that takes the reference, in whole pixels; 0 × 0 until there is one. */
export function useElementSize<T extends Element>(): [ref: RefCallback<T>, size: ElementSize] {
  const [size, setSize] = useState<ElementSize>({ width: 0, height: 0 })
  const ref = useCallback((element: T | null) => {
    if (!element) return undefined
    const measure = () => {
      const box = element.getBoundingClientRect()
      const next = { width: Math.round(box.width), height: Math.round(box.height) }
      // The same object lets React skip the update when rounding hides the change, as from 100.2
      // to 100.4.
      setSize((shown) => (shown.width === next.width && shown.height === next.height ? shown : next))
    }
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(element)
    // React runs this when the element goes; the last size stays in state.
    return () => observer.disconnect()
  }, [])
  return [ref, size]
}
