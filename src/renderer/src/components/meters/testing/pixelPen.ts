/** A canvas that can be read: it keeps the colour of every pixel as the text that it was filled with. */
export function pixelPen(width: number, height: number) {
  const pixels = Array.from({ length: height }, () => Array<string>(width).fill(''))
  let fills = 0
  const pen = {
    canvas: { width, height },
    fillStyle: '',
    fillRect(x: number, y: number, w: number, h: number) {
      fills++
      for (const row of pixels.slice(Math.max(0, Math.round(y)), Math.round(y + h))) {
        row.fill(pen.fillStyle, Math.max(0, Math.round(x)), Math.round(x + w))
      }
    },
    clearRect() {},
    setTransform() {},
    fillText() {},
    measureText: () => ({ width: 20 }),
  }
  return {
    pen: pen as unknown as CanvasRenderingContext2D,
    /** Colours and how many pixels each takes, from the top of a column. */
    column: (x: number) => runs(pixels.map((row) => row[x])),
    row: (y: number) => runs(pixels[y] ?? []),
    /** How often something was painted since the last question. */
    fills() {
      const count = fills
      fills = 0
      return count
    },
  }
}

function runs(colors: readonly (string | undefined)[]): string {
  const found: { color: string | undefined; px: number }[] = []
  for (const color of colors) {
    const last = found.at(-1)
    if (last && last.color === color) last.px++
    else found.push({ color, px: 1 })
  }
  return found.map(({ color, px }) => `${color} ${px}`).join(', ')
}
