import { isOver } from './isOver'
import { pageScrolls } from './pageScrolls'

/** Of a finger that rests on a button, in px. */
const UNSTEADY_PX = 15
/** Of one that slides while it presses in a hurry: some browsers make no click from the first on; further is a swipe. */
const SLIDING_PX = { from: 8, to: 40 }
/** Fingers that come down within this time and then slide are one hand that pinches. */
const TOGETHER_MS = 150
/** Buttons that a sliding finger presses too. */
const FORGIVING = '[data-forgiving]'

const CONTROLS = 'button, a, input, [role]'

interface Press {
  target: Element
  x: number
  y: number
  /** Another finger was on the screen meanwhile. */
  accompanied: boolean
}

interface Slide {
  target: Element
  x: number
  y: number
  /** The farthest that it has been from there: one that trembles lifts where it came down, and makes no click either. */
  dx: number
  dy: number
}

/**
 * Browsers make a click only of a finger that is alone on the screen and stays where it came down: with one hand on a
 * fader, no mute, solo or bank key would react to the other, and a microphone that whistles would go on when the finger
 * slipped on its MUTE. Here every finger presses what it taps.
 */
export function everyFingerPresses(page: Document): void {
  const presses = new Map<number, Press>()
  /** What has been tapped, until it is clicked, and what has been clicked since the last press. */
  const due = new Set<EventTarget>()
  const clicked = new Set<EventTarget>()

  const slides = new Map<number, Slide>()
  let cameDownAt = Number.NEGATIVE_INFINITY
  /** What the last finger can have meant: nothing while the page is still being loaded. A mouse needs no such list. */
  let shown: Element[] | undefined = []
  /** What it came down on: those of them that lie there, also the ones that are off, and words. */
  let touched: Element[] = []
  // The neighbour comes under a finger that holds a button.
  matchMedia('(orientation: portrait)').addEventListener('change', () => {
    shown = []
  })

  const on = <
    Name extends 'pointerdown' | 'pointerup' | 'pointercancel' | 'touchstart' | 'touchmove' | 'touchend' | 'click',
  >(
    name: Name,
    handle: (event: DocumentEventMap[Name]) => void,
  ) => page.addEventListener(name, handle, { capture: true })

  /**
   * A tablet that wakes loads its page under the finger: whatever appeared there would be pressed, such as a MUTE. And a
   * browser gives a tap beside a button to that button: whoever points at "MUTE GROUP" to read it, or at a SOLO that is
   * not his, would open the microphone by the MUTE next to it.
   */
  const isMeant = (target: Element): boolean => {
    const control = target.closest(CONTROLS)
    if (!shown || !control) return true
    const isTouched = touched.some((each) => control.contains(each)) || touched.every((each) => each.contains(control))
    return isTouched && shown.includes(control)
  }

  on('pointerdown', ({ pointerType, pointerId, isPrimary, target, clientX: x, clientY: y }) => {
    clicked.clear()
    shown = pointerType === 'touch' ? [...page.querySelectorAll(CONTROLS)] : undefined
    const words = page.elementFromPoint(x, y)
    // Not what a notice covers, which may go while the finger rests on it.
    const isOnTop = (control: Element) => control.contains(words) || words?.contains(control)
    touched = shown?.filter((control) => isOver(control, x, y) && isOnTop(control)) ?? []
    // A tap on a label is one on what it names.
    if (words?.textContent && !words.closest('label')) touched.push(words)
    if (pointerType !== 'touch' || !(target instanceof Element)) return
    // The first finger on the screen: whatever else was noted has left it.
    if (isPrimary) presses.clear()
    presses.set(pointerId, { target: isMeant(target) ? pressedAt(target) : page.body, x, y, accompanied: false })
    if (presses.size > 1) for (const press of presses.values()) press.accompanied = true
  })

  on('pointercancel', ({ pointerId }) => void presses.delete(pointerId))

  on('pointerup', ({ pointerId, clientX, clientY }) => {
    const press = presses.get(pointerId)
    presses.delete(pointerId)
    if (!press?.accompanied || Math.hypot(clientX - press.x, clientY - press.y) > UNSTEADY_PX) return
    click(press.target, clientX, clientY)
  })

  // Not as a pointer: the browser takes that away as soon as the page might scroll, also where it can't.
  on('touchstart', ({ changedTouches, touches, timeStamp }) => {
    const isPinch = touches.length > 1 && (changedTouches.length > 1 || timeStamp - cameDownAt < TOGETHER_MS)
    cameDownAt = timeStamp
    // Who wants to see a page larger mutes nothing on it.
    if (isPinch) return slides.clear()
    for (const { identifier, target, clientX: x, clientY: y } of changedTouches) {
      slides.delete(identifier)
      const button = target instanceof Element && isMeant(target) && target.closest(FORGIVING)
      if (button) slides.set(identifier, { target: button, x, y, dx: 0, dy: 0 })
    }
  })

  on('touchmove', ({ changedTouches }) => {
    for (const { identifier, clientX, clientY } of changedTouches) {
      const slide = slides.get(identifier)
      if (slide) follow(slide, clientX - slide.x, clientY - slide.y)
    }
  })

  on('touchend', ({ changedTouches }) => {
    for (const { identifier, clientX, clientY } of changedTouches) {
      const slide = slides.get(identifier)
      slides.delete(identifier)
      if (!slide) continue
      follow(slide, clientX - slide.x, clientY - slide.y)
      if (hasSlidOn(slide, clientX, clientY)) click(slide.target, clientX, clientY)
    }
  })

  function click(target: Element, clientX: number, clientY: number) {
    due.add(target)
    // After all that the release itself does, as a click of the browser's comes.
    setTimeout(() => {
      if (!due.delete(target)) return
      clicked.add(target)
      // Without a detail it would pass for the keyboard's, which nobody refuses as too late.
      const place = { clientX, clientY, detail: 1 }
      target.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, composed: true, ...place }))
    })
  }

  // A browser that makes these clicks itself must not press twice: a mute would go on and off again.
  on('click', (click) => {
    const { isTrusted, detail, target } = click
    const isByPointer = isTrusted && detail > 0
    if (!isByPointer || !(target instanceof Element)) return
    const pressed = pressedAt(target)
    if (isMeant(target) && (due.delete(pressed) || !clicked.delete(pressed))) return
    click.stopImmediatePropagation()
    click.preventDefault()
  })
}

/** Whatever is written on a forgiving button, it is one and the same where the finger came down and where it lifts. */
const pressedAt = (target: Element): Element => target.closest(FORGIVING) ?? target

function follow(slide: Slide, dx: number, dy: number): void {
  if (Math.hypot(dx, dy) > Math.hypot(slide.dx, slide.dy)) Object.assign(slide, { dx, dy })
}

function hasSlidOn({ target, x, y, dx, dy }: Slide, toX: number, toY: number): boolean {
  const far = Math.hypot(dx, dy)
  if (far <= SLIDING_PX.from || far > SLIDING_PX.to || !isOver(target, toX, toY)) return false
  // Nobody swipes to and fro.
  if (Math.hypot(toX - x, toY - y) <= UNSTEADY_PX) return true
  // Also where the page is at its end: a short swipe would mute the strip that it began on.
  return !pageScrolls(target, Math.abs(dx) > Math.abs(dy) ? 'x' : 'y', { atOnce: true })
}
