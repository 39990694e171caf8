import type { KeyboardEvent } from 'react'

/** Letters that follow each other so closely are one name to an open list. */
const NAME_MS = 500

let typedAt = Number.NEGATIVE_INFINITY
let isInName = false

/**
 * For an open list, in which a name is found by typing it. A space in the name is a letter: it would choose "Cue 1" from
 * whoever types "cue 12".
 */
export const typedNames = {
  onKeyDownCapture({ key, timeStamp }: KeyboardEvent) {
    if (key.length !== 1) return
    // Until the next space: quick fingers press the letter after it before they have left it.
    if (key === ' ') isInName = timeStamp - typedAt < NAME_MS
    if (key !== ' ' || isInName) typedAt = timeStamp
  },
  onKeyUpCapture(event: KeyboardEvent) {
    if (event.key === ' ' && isInName) event.preventDefault()
  },
}
