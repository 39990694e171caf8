import { vi } from 'vitest'
import { DARK_THEME } from '../../../../../shared/defaults/themes'
import type { MeterSlot } from '../../../../../shared/domain/meters'
import { meterStore } from '../../../state/meterStore'
import type { Paint } from '../PaintedCanvas'
import { pixelPen } from './pixelPen'

/** The thresholds of the dark theme, with colours that say what they are. */
export const NAMED_COLORS = {
  ...DARK_THEME.meter,
  background: 'empty',
  low: 'low',
  mid: 'mid',
  high: 'high',
  clip: 'clip',
  gainReduction: 'reduced',
}

let seq = 0

/** A screen that draws one meter 50 times a second, while frames with these slots come in. Needs fake timers. */
export function meterScreen(paint: Paint, width: number, height: number, slots: MeterSlot[], rtaBands = 0) {
  const version = ++seq
  const canvas = pixelPen(width, height)
  meterStore.getState().setLayout({ version, slots, rtaBands }, true)
  let isBlank = true
  let isMoving = true
  return {
    ...canvas,
    /** Shows these values for some time, and tells whether the picture still moves at its end. */
    show(values: number[] | 'no frames', ms: number): boolean {
      for (let drawn = 0; drawn < ms; drawn += 20) {
        vi.advanceTimersByTime(20)
        if (values !== 'no frames') meterStore.getState().setFrame(version, ++seq, Float32Array.from(values))
        isMoving = paint(canvas.pen, { now: performance.now(), seconds: 0.02, isBlank })
        isBlank = false
      }
      return isMoving
    },
  }
}
