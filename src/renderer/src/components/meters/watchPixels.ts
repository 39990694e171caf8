import { clamp } from '../../../../shared/utils/faderLaw'

/** Browsers refuse larger canvases, or run out of memory. */
const MAX_PX = 8192

/**
 * The size of a canvas's box in the screen's own pixels, now and whenever it changes. It is the box's and not the
 * canvas's: a canvas as large as its own pixels would grow without end.
 */
export function watchPixels(box: Element, onSize: (width: number, height: number) => void): () => void {
  const observer = new ResizeObserver((entries) => {
    const size = entries.at(-1)?.contentRect
    if (size) onSize(wholePixels(size.width * devicePixelRatio), wholePixels(size.height * devicePixelRatio))
  })
  // Also tells of a window that moves to a screen of another density. Safari can't, and iPads have no second screen.
  const tellsDensity = 'devicePixelContentBoxSize' in ResizeObserverEntry.prototype
  observer.observe(box, { box: tellsDensity ? 'device-pixel-content-box' : 'content-box' })
  return () => observer.disconnect()
}

const wholePixels = (px: number): number => clamp(Math.round(px), 1, MAX_PX)
