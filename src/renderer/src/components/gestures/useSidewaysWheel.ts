import type { RefCallback } from 'react'
import { useWheel } from './useWheel'

/** Lets an ordinary mouse wheel scroll a row of strips sideways. */
export function useSidewaysWheel<T extends Element>(): RefCallback<T> {
  return useWheel((event) => {
    // A knob in the row may have taken this turn for itself.
    if (event.defaultPrevented || Math.abs(event.deltaY) <= Math.abs(event.deltaX)) return
    event.preventDefault()
    ;(event.currentTarget as Element).scrollLeft += event.deltaY
  })
}
