import { styled } from '@mui/material/styles'
import { useCallback, useLayoutEffect, useRef } from 'react'
import { watchPixels } from '../meters/watchPixels'

/** Draws the whole picture, in CSS pixels, onto a canvas that is empty. */
export type Draw = (pen: CanvasRenderingContext2D, width: number, height: number) => void

interface DrawnCanvasProps {
  /** A new function redraws the picture: memoize it. */
  draw: Draw
  /** How far the picture reaches beyond its positioned parent, in pixels. */
  bleedPx?: number
  /** How much farther it reaches at its lower end. */
  belowPx?: number
}

/**
 * A picture for what moves all the time. A text or a box that changes makes the browser paint the whole page around it
 * anew; a canvas doesn't.
 */
export function DrawnCanvas({ draw, bleedPx = 0, belowPx = 0 }: DrawnCanvasProps) {
  const latest = useRef(draw)
  const redraw = useRef<() => void>(undefined)
  useLayoutEffect(() => {
    latest.current = draw
    redraw.current?.()
  }, [draw])

  const ref = useCallback((canvas: HTMLCanvasElement | null) => {
    const pen = canvas?.getContext('2d')
    if (!canvas || !pen) return undefined
    const paint = () => {
      const scale = devicePixelRatio
      pen.setTransform(1, 0, 0, 1, 0, 0)
      pen.clearRect(0, 0, canvas.width, canvas.height)
      pen.scale(scale, scale)
      latest.current(pen, canvas.width / scale, canvas.height / scale)
    }
    const unwatch = watchPixels(canvas, (width, height) => {
      canvas.width = width
      canvas.height = height
      redraw.current = paint
      paint()
    })
    canvas.addEventListener('contextrestored', paint)
    return () => {
      unwatch()
      canvas.removeEventListener('contextrestored', paint)
      redraw.current = undefined
    }
  }, [])

  const width = `calc(100% + ${2 * bleedPx}px)`
  const height = `calc(100% + ${2 * bleedPx + belowPx}px)`
  return <Canvas ref={ref} aria-hidden style={{ top: -bleedPx, left: -bleedPx, width, height }} />
}

const Canvas = styled('canvas')({
  position: 'absolute',
  pointerEvents: 'none',
  // Safari would paint what lies around it as well.
  willChange: 'transform',
})
