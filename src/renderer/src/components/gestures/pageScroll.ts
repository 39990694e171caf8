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

/**
 * Whether a turn of the wheel still belongs to the scrolling before it. The page brings controls under a pointer that
 * stands still, and whoever scrolls must not change the sound with them.
 */
export function scrollsOn({ timeStamp }: WheelEvent): boolean {
  if (timeStamp - scrolledAt >= REST_MS) return false
  scrolledAt = timeStamp
  return true
}
