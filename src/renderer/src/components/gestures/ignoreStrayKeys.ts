import type { KeyboardEvent } from 'react'
import { notify } from '../../services/notices'

/** What has the keyboard since a click, without a ring that shows it. */
let unseen: EventTarget | null = null

export function noteUnseenFocus(page: Document): void {
  page.addEventListener('focusin', ({ target }) => {
    unseen = target instanceof Element && target.matches(':focus-visible') ? null : target
  })
}

/** They show whether they are on, and a second press turns back the first. */
const SWITCH = '[aria-pressed]:not([data-once])'

/**
 * For a button that acts at once. Who mutes the singers with the mouse, and then starts the break's music with the space bar,
 * would open their microphones again, or load the next song; GO takes Enter for the next cue all the same. And a browser
 * presses a button again and again while Enter is held: a mute would flutter, and the key that opened a question would answer
 * it as well.
 */
export function ignoreStrayKeys(event: KeyboardEvent): void {
  const { currentTarget, key, repeat } = event
  const isSwitch = currentTarget.matches(SWITCH)
  const isStray = currentTarget === unseen && (key === ' ' || (key === 'Enter' && isSwitch))
  if (isStray || (repeat && key === 'Enter')) event.preventDefault()
  // A mute shows by itself that it has stayed. Of a scene nobody would know why it didn't come.
  if (isStray && !isSwitch && !repeat)
    notify('warning', 'Nothing done: the space bar presses only what the Tab key has reached. Press Enter, or click.')
}
