/** Who presses a button twice slips between the two, and is often too slow for what a browser takes for a double click. */
const TWICE = { withinMs: 800, withinPx: 24 }
/**
 * Who presses a MUTE that shows behind an open menu only closes the menu. The microphone whistles on, and his next press is
 * meant, unless it is the second half of a quick double click.
 */
const TWICE_BESIDE = { withinMs: 300, withinPx: 8 }
/** The backdrop of a menu or dialog has a role, but is none. */
const CONTROLS = 'button, a, input, label, [role]:not([role=presentation])'
/** The second click would undo the first, or do again what costs a show to do twice. */
const ONCE = '[aria-expanded], [data-once]'

interface Click {
  x: number
  y: number
  at: number
  control: Element | undefined
  looks: string
}

/** So long a hand goes on to where it has seen something. */
const AIMED_MS = 800
const PRESSED = 'button, a, input, [role=slider]'
let moved: { at: number; places: ReadonlyMap<Element, DOMRect> } | undefined

/**
 * To be called before the page moves without anybody's doing: a press that is on its way would hit what lay beside its goal,
 * and send the talkback into another ear.
 */
export function noteWhereAllLies(): void {
  const controls = [...document.querySelectorAll(PRESSED)]
  const places = new Map(controls.map((control) => [control, control.getBoundingClientRect()]))
  moved = { at: performance.now(), places }
}

function isMisled({ clientX: x, clientY: y, timeStamp, target }: PointerEvent): boolean {
  if (!moved || timeStamp - moved.at > AIMED_MS) return false
  const wasThere = ({ left, right, top, bottom }: DOMRect) => x >= left && x <= right && y >= top && y <= bottom
  // On another page nobody aims at what the last one had there.
  const aimedAt = [...moved.places]
    .filter(([control, place]) => control.isConnected && wasThere(place))
    .map(([control]) => control)
  const control = (target as Element).closest(PRESSED)
  return control !== null && aimedAt.length > 0 && !aimedAt.includes(control)
}

/**
 * Many people double-click everything. When the first click opens or closes a dialog or a page, the second one would hit
 * whatever now lies there: close the dialog again, answer its question, or mute a channel behind it.
 */
export function keepDoubleClicksTogether(page: Document): void {
  let last: Click | undefined
  let isStray = false

  const controlAt = (x: number, y: number) => page.elementFromPoint(x, y)?.closest(CONTROLS) ?? undefined

  /** Where the last click was, something else lies by now. */
  function isTooLate({ clientX: x, clientY: y, timeStamp }: PointerEvent): boolean {
    if (!last) return false
    const { withinMs, withinPx } = last.control ? TWICE : TWICE_BESIDE
    if (timeStamp - last.at > withinMs || Math.hypot(x - last.x, y - last.y) > withinPx) return false
    const there = controlAt(last.x, last.y)
    return there !== last.control && looksOf(there) !== last.looks
  }

  // A talkback opens before the mouse's own events come, which a finger's tap brings when it lifts.
  page.addEventListener(
    'pointerdown',
    (press) => {
      isStray = isTooLate(press) || isMisled(press)
      if (isStray) press.stopImmediatePropagation()
    },
    { capture: true },
  )
  // Who has typed since, such as a PIN, or scrolled, has seen what came in its place. But a finger that rides a fader isn't the
  // hand that taps.
  for (const name of ['input', 'wheel', 'touchmove'] as const) {
    page.addEventListener(
      name,
      ({ target }) => {
        const isOnFader = name === 'touchmove' && target instanceof Element && target.closest('[role=slider]')
        if (isOnFader) return
        last = undefined
        moved = undefined
      },
      { capture: true, passive: true },
    )
  }
  page.addEventListener(
    'mousedown',
    (press) => {
      const control = controlAt(press.clientX, press.clientY)
      isStray ||= press.detail > 1 && control === last?.control && control?.matches(ONCE) === true
      if (isStray) swallow(press)
    },
    { capture: true },
  )
  for (const name of ['click', 'dblclick'] as const) {
    page.addEventListener(
      name,
      (click) => {
        const { detail, clientX: x, clientY: y, timeStamp: at } = click
        // Enter's and Space's have none.
        if (detail === 0) return
        const control = controlAt(x, y)
        // Whoever goes on pressing means what lies there now: only the first press on it is stray.
        last = { x, y, at, control, looks: looksOf(control) }
        if (isStray) swallow(click)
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
function looksOf(control: Element | undefined): string {
  if (!control) return ''
  const { x, y } = control.getBoundingClientRect()
  return `${control.ariaLabel ?? control.textContent} at ${Math.round(x)}, ${Math.round(y)}`
}
