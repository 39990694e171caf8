interface Stamp {
  key: readonly unknown[]
  picture: HTMLCanvasElement
}

interface Place {
  x: number
  y: number
  width: number
  height: number
}

/** Enough for all colours of a console's strips, held and not. */
const MOST = 60
let stamps: readonly Stamp[] = []

/** Puts a picture in its place that many canvases share, and that is drawn once. The key names all that it depends on. */
export function stamp(
  pen: CanvasRenderingContext2D,
  { x, y, width, height }: Place,
  parts: readonly unknown[],
  draw: (pen: CanvasRenderingContext2D) => void,
): void {
  const key = [width, height, devicePixelRatio, ...parts]
  let found = stamps.find((each) => each.key.length === key.length && each.key.every((part, at) => part === key[at]))
  if (!found) {
    found = { key, picture: picture(width, height, draw) }
    stamps = [found, ...stamps.slice(0, MOST - 1)]
  }
  const { width: across, height: down } = found.picture
  pen.drawImage(found.picture, x, y, across / devicePixelRatio, down / devicePixelRatio)
}

function picture(width: number, height: number, draw: (pen: CanvasRenderingContext2D) => void): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.width = Math.ceil(width * devicePixelRatio)
  canvas.height = Math.ceil(height * devicePixelRatio)
  // In memory: it is read far more often than drawn.
  const pen = canvas.getContext('2d', { willReadFrequently: true })
  pen?.scale(devicePixelRatio, devicePixelRatio)
  if (pen) draw(pen)
  return canvas
}
