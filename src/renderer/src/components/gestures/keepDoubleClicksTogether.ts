/** Of a hand between two clicks. */
const UNSTEADY_PX = 8
const CONTROLS = 'button, a, input, label, [role]'
/** The second click would undo the first, or do again what costs a show to do twice. */
const ONCE = '[aria-expanded], [data-once]'

/**
 * Many people double-click everything. When the first click opens or closes a dialog or a page, the second one would hit
 * whatever now lies there: close the dialog again, answer its question, or mute a channel behind it.
 */
export function keepDoubleClicksTogether(page: Document): void {
  let last: { control: Element | null; looks: string; x: number; y: number } | undefined
  let isStray = false

  page.addEventListener(
    'mousedown',
    (press) => {
      const { target, detail, clientX: x, clientY: y } = press
      const control = target instanceof Element ? target.closest(CONTROLS) : null
      const looks = looksOf(control)
      // On touch screens quick taps count as one double click even when they are on two buttons.
      const before = detail > 1 && last && Math.hypot(x - last.x, y - last.y) <= UNSTEADY_PX ? last : undefined
      isStray =
        before !== undefined && ((control !== before.control && looks !== before.looks) || !!control?.matches(ONCE))
      // Whoever goes on pressing means what lies there now: only the first press on it is stray.
      last = { control, looks, x, y }
      if (isStray) swallow(press)
    },
    { capture: true },
  )
  for (const name of ['click', 'dblclick'] as const) {
    page.addEventListener(
      name,
      (click) => {
        if (isStray && click.detail > 1) swallow(click)
      },
      { capture: true },
    )
  }
}

/**
 * Of a press that it has seen beside its fields, a dialog would take the next click, which may be Enter's, for one that is
 * to close it. And the cursor would leave the field that has just got it.
 */
function swallow(event: MouseEvent): void {
  event.stopImmediatePropagation()
  event.preventDefault()
}

/** A control that was drawn anew in its place is still the same one for the hand. */
function looksOf(control: Element | null): string {
  if (!control) return ''
  const { x, y } = control.getBoundingClientRect()
  return `${control.ariaLabel ?? control.textContent} at ${Math.round(x)}, ${Math.round(y)}`
}
