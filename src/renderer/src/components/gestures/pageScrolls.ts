import type { Axis } from './readMovement'

const AXES = {
  x: { overflow: 'overflowX', pan: 'pan-x', content: 'scrollWidth', room: 'clientWidth' },
  y: { overflow: 'overflowY', pan: 'pan-y', content: 'scrollHeight', room: 'clientHeight' },
} as const

/**
 * Whether a finger that goes that way over a control could as well mean to scroll what the control lies on. Who swipes
 * to see whether there is more further down can't know that all of it is in sight: that counts too, but for what answers
 * at once.
 */
export function pageScrolls(control: Element, axis: Axis, { atOnce }: { atOnce: boolean }): boolean {
  const { overflow, pan, content, room } = AXES[axis]
  const onlyNow = atOnce || axis === 'x'
  for (let place: Element | null = control; place; place = place.parentElement) {
    const style = getComputedStyle(place)
    const isScroller = /auto|scroll/.test(style[overflow])
    if (isScroller && !onlyNow) return true
    if ((isScroller || place === document.scrollingElement) && place[content] > place[room]) return true
    // Strips that scroll sideways keep what lies behind them from scrolling up and down.
    if (!/auto|manipulation/.test(style.touchAction) && !style.touchAction.includes(pan)) return false
  }
  return false
}
