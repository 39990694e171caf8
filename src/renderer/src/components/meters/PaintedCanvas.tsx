import { styled } from '@mui/material/styles'
import { type CanvasHTMLAttributes, useCallback } from 'react'
import { registerMeterDrawer, repaintWhenRestored, wakeMeters } from './meterLoop'
import { watchPixels } from './watchPixels'

interface PaintFrame {
  /** The frame's time, in ms. */
  now: number
  /** Since the frame before. Short even after a long rest, so that nothing jumps. */
  seconds: number
  /** Nothing is on the canvas: paint even what has not changed. */
  isBlank: boolean
}

/** Brings a canvas up to date. True while its picture moves on without new values. */
export type Paint = (pen: CanvasRenderingContext2D, frame: PaintFrame) => boolean

interface PaintedCanvasProps extends CanvasHTMLAttributes<HTMLCanvasElement> {
  /** Another function starts afresh: keep it from one rendering to the next. */
  paint: Paint
}

const LONGEST_STEP_S = 0.1

/** A canvas that fills its positioned parent and is painted in the window's one meter loop. */
export function PaintedCanvas({ paint, ...rest }: PaintedCanvasProps) {
  const ref = useCallback(
    (canvas: HTMLCanvasElement | null) => (canvas ? keepPainted(canvas, paint) : undefined),
    [paint],
  )
  return <Canvas {...rest} ref={ref} />
}

function keepPainted(canvas: HTMLCanvasElement, paint: Paint): (() => void) | undefined {
  const pen = canvas.getContext('2d')
  const box = canvas.parentElement
  if (!pen || !box) return undefined
  const frame: PaintFrame = { now: 0, seconds: 0, isBlank: true }
  let width = 0
  let height = 0

  const unwatch = watchPixels(box, (boxWidth, boxHeight) => {
    width = boxWidth
    height = boxHeight
    wakeMeters()
  })
  const unregister = registerMeterDrawer((now) => {
    if (width === 0) return false
    // A new size wipes the canvas. Set here, right before painting, it never shows blank.
    if (canvas.width !== width || canvas.height !== height) {
      canvas.width = width
      canvas.height = height
      frame.isBlank = true
    }
    frame.seconds = Math.min((now - frame.now) / 1000, LONGEST_STEP_S)
    frame.now = now
    const isMoving = paint(pen, frame)
    frame.isBlank = false
    return isMoving
  })
  const unwatchContext = repaintWhenRestored(canvas, () => {
    frame.isBlank = true
  })
  return () => {
    unwatch()
    unregister()
    unwatchContext()
  }
}

const Canvas = styled('canvas')({ position: 'absolute', inset: 0, width: '100%', height: '100%', display: 'block' })
