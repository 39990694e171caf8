import type { MouseEvent } from 'react'

/**
 * For an open list. Near the window's edge it opens under the pointer: letting go late, or the second half of a double
 * click, would choose what lies there, and a singer's channel another input.
 */
export const openingPress = {
  onMouseUpCapture: (event: MouseEvent) => event.stopPropagation(),
  onClickCapture(event: MouseEvent) {
    if (event.detail > 1) event.stopPropagation()
  },
}
