/** A wheel that rests this long has finished what it was turned for. */
const REST_MS = 300

let turnedAt = Number.NEGATIVE_INFINITY
let scrolledAt = Number.NEGATIVE_INFINITY

function watchPage(page: Document): void {
  const watch = { capture: true, passive: true }
  const onWheel = ({ timeStamp }: Event) => {
    turnedAt = timeStamp
  }
  const onScroll = ({ timeStamp }: Event) => {
    if (timeStamp - turnedAt < REST_MS) scrolledAt = timeStamp
  }
  page.addEventListener('wheel', onWheel, watch)
  page.addEventListener('scroll', onScroll, watch)
}
if (typeof document !== 'undefined') watchPage(document)

/** As far as one notch of a wheel. */
const NOTCH_PX = 100

/** How far a trackpad has gone since the control moved last. */
let gone = { px: 0, timeStamp: Number.NEGATIVE_INFINITY }

/** The last turn that moved a control. */
let moved: { control: EventTarget | null; timeStamp: number; clientX: number; clientY: number } | undefined

/**
 * Whether a turn of the wheel, under a pointer that stands still, belongs to something else than the control that it has
 * come to: the page that scrolls with it, or a control whose place this one has taken, as the next fader bank does.
 * Whoever goes on turning must not change the sound there.
 */
export function beganElsewhere(turn: WheelEvent): boolean {
  if (scrollsOn(turn) || Math.abs(turn.deltaX) > Math.abs(turn.deltaY)) return true
  if (isOfTrackpad(turn)) {
    if (hasMoreToShow(turn.currentTarget as Element)) return true
    if (!makesNotch(turn)) {
      turn.preventDefault()
      return true
    }
  }
  const { currentTarget, timeStamp, clientX, clientY } = turn
  const goesOn =
    moved && timeStamp - moved.timeStamp < REST_MS && clientX === moved.clientX && clientY === moved.clientY
  const control = goesOn && moved ? moved.control : currentTarget
  moved = { control, timeStamp, clientX, clientY }
  if (control === currentTarget) return false
  // Nor may it scroll what lies behind.
  turn.preventDefault()
  return true
}

function scrollsOn({ timeStamp }: WheelEvent): boolean {
  if (timeStamp - scrolledAt >= REST_MS) return false
  scrolledAt = timeStamp
  return true
}

/**
 * One swipe on a trackpad is dozens of small turns, and goes on by its own weight: whoever wants to see what lies further
 * down would throw the gain under the pointer up by 20 dB. A wheel has notches, which browsers count by 120. A Mac turns
 * them into fractions of a pixel, and counts a trackpad's way in whole ones.
 */
function isOfTrackpad({ deltaY, wheelDeltaY = 0 }: WheelEvent & { wheelDeltaY?: number }): boolean {
  if (navigator.userAgent.includes('Mac')) return Number.isInteger(deltaY)
  return wheelDeltaY % 120 !== 0 || Math.abs(deltaY) < NOTCH_PX / 2
}

function hasMoreToShow(control: Element): boolean {
  for (let place: Element | null = control; place; place = place.parentElement) {
    const { overflowX, overflowY } = getComputedStyle(place)
    const isPage = place === document.scrollingElement
    if ((isPage || isScrolled(overflowY)) && place.scrollHeight > place.clientHeight + 1) return true
    if ((isPage || isScrolled(overflowX)) && place.scrollWidth > place.clientWidth + 1) return true
  }
  return false
}

const isScrolled = (overflow: string) => overflow === 'auto' || overflow === 'scroll'

function makesNotch({ deltaY, timeStamp }: WheelEvent): boolean {
  const px = (timeStamp - gone.timeStamp < REST_MS ? gone.px : 0) + deltaY
  const isNotch = Math.abs(px) >= NOTCH_PX
  gone = { px: isNotch ? 0 : px, timeStamp }
  return isNotch
}
