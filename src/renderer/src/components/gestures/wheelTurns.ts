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

/** The last turn that moved a control. */
let moved: { control: EventTarget | null; timeStamp: number; clientX: number; clientY: number } | undefined

/**
 * Whether a turn of the wheel, under a pointer that stands still, belongs to something else than the control that it has
 * come to: the page that scrolls with it, or a control whose place this one has taken, as the next fader bank does.
 * Whoever goes on turning must not change the sound there.
 */
export function beganElsewhere(turn: WheelEvent): boolean {
  if (scrollsOn(turn)) return true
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
