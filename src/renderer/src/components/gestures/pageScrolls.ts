import type { Travel } from './readMovement'

const AXES = {
  x: { overflow: 'overflowX', pan: 'pan-x', content: 'scrollWidth', room: 'clientWidth' },
  y: { overflow: 'overflowY', pan: 'pan-y', content: 'scrollHeight', room: 'clientHeight' },
} as const

/** Whether a finger that goes along a control's travel could as well mean to scroll what the control lies on. */
export const pageScrolls = (control: Element, travel: Travel): boolean =>
  travel === 'both' ? scrolls(control, 'x') || scrolls(control, 'y') : scrolls(control, travel)

function scrolls(control: Element, axis: 'x' | 'y'): boolean {
  const { overflow, pan, content, room } = AXES[axis]
  for (let place: Element | null = control; place; place = place.parentElement) {
    const style = getComputedStyle(place)
    const isScroller = place === document.scrollingElement || /auto|scroll/.test(style[overflow])
    if (isScroller && place[content] > place[room]) return true
    // Strips that scroll sideways keep what lies behind them from scrolling up and down.
    if (!/auto|manipulation/.test(style.touchAction) && !style.touchAction.includes(pan)) return false
  }
  return false
}
