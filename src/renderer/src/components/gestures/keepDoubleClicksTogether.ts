/** Of a hand between two clicks. */
const UNSTEADY_PX = 8
const CONTROLS = 'button, a, input, label, [role]'
/** The second click would undo the first, or do again what costs a show to do twice. */
const ONCE = '[aria-expanded], [data-once]'
const DIALOG = '[role=dialog], [role=alertdialog]'
/** Who presses everything twice is often too slow for a double click. */
const TWICE_MS = 800

interface Press {
  control: Element | null
  looks: string
  x: number
  y: number
  at: number
  box: DOMRect | undefined
  /** That the control lies in. */
  dialog: Element | null | undefined
}

/**
 * Many people double-click everything. When the first click opens or closes a dialog or a page, the second one would hit
 * whatever now lies there: close the dialog again, answer its question, or mute a channel behind it.
 */
export function keepDoubleClicksTogether(page: Document): void {
  let last: Press | undefined
  let isStray = false

  // A talkback opens before the mouse's own events come, which a finger's tap brings when it lifts.
  page.addEventListener(
    'pointerdown',
    (press) => {
      isStray = last !== undefined && isUncovered(press, last)
      if (isStray) press.stopImmediatePropagation()
    },
    { capture: true },
  )
  // Who has typed since, such as a PIN, has seen what came in the dialog's place.
  page.addEventListener('input', () => {
    if (last) last.dialog = undefined
  })
  page.addEventListener(
    'mousedown',
    (press) => {
      const { detail, clientX: x, clientY: y, timeStamp: at } = press
      const control = controlOf(press)
      const looks = looksOf(control)
      // On touch screens quick taps count as one double click even when they are on two buttons.
      const before = detail > 1 && last && Math.hypot(x - last.x, y - last.y) <= UNSTEADY_PX ? last : undefined
      isStray ||=
        before !== undefined && ((control !== before.control && looks !== before.looks) || !!control?.matches(ONCE))
      // Whoever goes on pressing means what lies there now: only the first press on it is stray.
      const dialog = control?.parentElement?.closest(DIALOG)
      last = { control, looks, x, y, at, box: control?.getBoundingClientRect(), dialog }
      if (isStray) swallow(press)
    },
    { capture: true },
  )
  for (const name of ['click', 'dblclick'] as const) {
    page.addEventListener(
      name,
      (click) => {
        if (isStray && click.detail > 0) swallow(click)
      },
      { capture: true },
    )
  }
}

/** What lies under a button that has just closed its dialog was not to be seen: nobody can mean it so soon. */
function isUncovered(press: PointerEvent, { dialog, box, looks, at }: Press): boolean {
  if (!dialog || !box || dialog.isConnected || press.timeStamp - at > TWICE_MS) return false
  const { clientX: x, clientY: y } = press
  const besidePx = Math.max(box.left - x, x - box.right, box.top - y, y - box.bottom)
  return besidePx <= UNSTEADY_PX && looksOf(controlOf(press)) !== looks
}

const controlOf = ({ target }: Event) => (target instanceof Element ? target.closest(CONTROLS) : null)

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
