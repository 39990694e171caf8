import type { MouseEvent } from 'react'

/**
 * For an open list. Near the window's edge it opens under the pointer, and the press that has opened it would choose what
 * lies there when it is let go late: a singer's channel would get another input.
 */
export const openingPress = { onMouseUpCapture: (event: MouseEvent) => event.stopPropagation() }
