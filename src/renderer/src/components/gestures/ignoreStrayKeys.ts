import type { KeyboardEvent } from 'react'

/** The button that has the keyboard only because it was clicked, which nothing shows. */
let clicked: Element | undefined

export function noteClickedButtons(page: Document): void {
  page.addEventListener(
    'pointerdown',
    ({ target }) => {
      const button = (target instanceof Element && target.closest('button')) || undefined
      // One that had the keyboard before goes on as it was.
      if (button !== page.activeElement) clicked = button
    },
    { capture: true },
  )
  page.addEventListener('focusin', ({ target }) => {
    if (target !== clicked) clicked = undefined
  })
}

/** They show whether they are on, and a second press turns back the first. */
const SWITCH = '[aria-pressed]:not([data-once])'

/**
 * For a button that acts at once. Who mutes the singers with the mouse, and then starts the break's music with the space bar,
 * would open their microphones again. And a browser presses a button again and again while Enter is held: a mute would
 * flutter, and the key that opened a question would answer it as well.
 */
export function ignoreStrayKeys(event: KeyboardEvent): void {
  const { currentTarget, key, repeat } = event
  const isPress = key === ' ' || key === 'Enter'
  const isUnseen = currentTarget === clicked && currentTarget.matches(SWITCH)
  if (isPress && (isUnseen || (repeat && key === 'Enter'))) event.preventDefault()
}
