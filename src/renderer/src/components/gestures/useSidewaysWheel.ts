import type { RefCallback } from 'react'
import { useWheel } from './useWheel'

/** Lets an ordinary mouse wheel scroll a row of strips sideways. */
export function useSidewaysWheel<T extends Element>(): RefCallback<T> {
  return useWheel((event) => {
    // A knob in the row may have taken this turn for itself, and with Ctrl it zooms the page.
    if (event.defaultPrevented || event.ctrlKey || Math.abs(event.deltaY) <= Math.abs(event.deltaX)) return
    const row = event.currentTarget as Element
    const before = row.scrollLeft
    row.scrollLeft += event.deltaY
    // At its end the page scrolls: in a low window there is more below.
    if (row.scrollLeft !== before) event.preventDefault()
  })
}
