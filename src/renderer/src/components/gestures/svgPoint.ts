/**
 * Turns a pointer's client coordinates into a drawing's units through its inverted screen matrix.
 */
export interface Point {
  x: number
  y: number
}

/** Where a pointer is, in the drawing's own units. */
export function svgPoint(svg: SVGSVGElement | null, pointer: { clientX: number; clientY: number }): Point {
  const { clientX: x, clientY: y } = pointer
  const toScreen = svg?.getScreenCTM()
  if (toScreen) {
    const point = new DOMPoint(x, y).matrixTransform(toScreen.inverse())
    return { x: point.x, y: point.y }
  }
  // Without a matrix, pixels count from the box's corner, or from the viewport's without a
  // drawing.
  const box = svg?.getBoundingClientRect()
  return { x: x - (box?.left ?? 0), y: y - (box?.top ?? 0) }
}
