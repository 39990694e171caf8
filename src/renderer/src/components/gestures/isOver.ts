/** Whether a place on the screen, in px, lies on an element. A finger's events go on to where it came down. */
export function isOver(element: Element, x: number, y: number): boolean {
  const { left, top, right, bottom } = element.getBoundingClientRect()
  return x >= left && x <= right && y >= top && y <= bottom
}
