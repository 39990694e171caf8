/** Of a finger that rests on a button, in px. */
const UNSTEADY_PX = 15

interface Press {
  target: Element
  x: number
  y: number
  /** Another finger was on the screen meanwhile. */
  accompanied: boolean
}

/**
 * Browsers make a click only of a finger that is alone on the screen: with one hand on a fader, no mute, solo or bank key
 * would react to the other. Here every finger presses what it taps.
 */
export function everyFingerPresses(page: Document): void {
  const presses = new Map<number, Press>()
  /** What has been tapped, until it is clicked, and what has been clicked since the last press. */
  const due = new Set<EventTarget>()
  const clicked = new Set<EventTarget>()

  const on = <Name extends 'pointerdown' | 'pointerup' | 'pointercancel' | 'click'>(
    name: Name,
    handle: (event: DocumentEventMap[Name]) => void,
  ) => page.addEventListener(name, handle, { capture: true })

  on('pointerdown', ({ pointerType, pointerId, isPrimary, target, clientX: x, clientY: y }) => {
    clicked.clear()
    if (pointerType !== 'touch' || !(target instanceof Element)) return
    // The first finger on the screen: whatever else was noted has left it.
    if (isPrimary) presses.clear()
    presses.set(pointerId, { target, x, y, accompanied: false })
    if (presses.size > 1) for (const press of presses.values()) press.accompanied = true
  })

  on('pointercancel', ({ pointerId }) => void presses.delete(pointerId))

  on('pointerup', ({ pointerId, clientX, clientY }) => {
    const press = presses.get(pointerId)
    presses.delete(pointerId)
    if (!press?.accompanied || Math.hypot(clientX - press.x, clientY - press.y) > UNSTEADY_PX) return
    const { target } = press
    due.add(target)
    // After all that the release itself does, as a click of the browser's comes.
    setTimeout(() => {
      if (!due.delete(target)) return
      clicked.add(target)
      target.dispatchEvent(
        new MouseEvent('click', { bubbles: true, cancelable: true, composed: true, clientX, clientY }),
      )
    })
  })

  // A browser that makes these clicks itself must not press twice: a mute would go on and off again.
  on('click', (click) => {
    const { isTrusted, detail, target } = click
    const isByPointer = isTrusted && detail > 0
    if (!isByPointer || !target || due.delete(target) || !clicked.delete(target)) return
    click.stopImmediatePropagation()
    click.preventDefault()
  })
}
