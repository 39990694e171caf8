/*
 * Paints a row of small level bars on one canvas. The function returned keeps level, height and
 * colour of each bar between frames, repaints when one of them looks different or the canvas is
 * blank, and returns whether a bar is still above the floor.
 */
import type { StripId } from '../../../../shared/domain/entities'
import { METER_FLOOR_DB } from '../../../../shared/domain/meters'
import { CLIP_DB, type MeterColors, wipe } from '../../components/meters/meterPaint'
import { dbToMeterPos, released } from '../../components/meters/meterScale'
import type { Paint } from '../../components/meters/PaintedCanvas'
import { readMeter } from '../../state/meterStore'

/** One small bar a strip, as high as its louder side. */
export function miniMeterPaint(strips: readonly StripId[], colors: MeterColors): Paint {
  const bars = strips.map((strip) => ({ strip, db: METER_FLOOR_DB, px: 0, color: colors.low }))

  return (pen, { seconds, isBlank }) => {
    const { width, height } = pen.canvas
    let isMoving = false
    let hasChanged = isBlank
    for (const bar of bars) {
      const { px, color } = bar
      const level = Math.max(readMeter(bar.strip, 'level', 0), readMeter(bar.strip, 'level', 1))
      // Runs for each bar before the early return, so the fall goes on in frames that paint
      // nothing.
      bar.db = released(bar.db, level, seconds)
      const isAudible = bar.db > METER_FLOOR_DB
      // Anything above the floor gets at least one pixel.
      bar.px = isAudible ? Math.max(1, Math.round(dbToMeterPos(bar.db) * height)) : 0
      bar.color = zoneColor(bar.db, colors)
      if (px !== bar.px || color !== bar.color) hasChanged = true
      if (isAudible) isMoving = true
    }
    if (!hasChanged) return isMoving

    wipe(pen, colors.background)
    const slotPx = width / bars.length
    // Slots of 4 px or less have no gap, to leave the bars their width.
    const gapPx = slotPx > 4 ? 1 : 0
    bars.forEach(({ px, color }, i) => {
      if (px === 0) return
      const start = Math.round(i * slotPx)
      pen.fillStyle = color
      // Measured between rounded edges, so rounding doesn't add up: 50 px for three strips start
      // at 0, 17 and 33.
      pen.fillRect(start, height - px, Math.max(1, Math.round((i + 1) * slotPx) - start - gapPx), px)
    })
    return isMoving
  }
}

/**
 * Tested from the top down, and a level right on a threshold gets the higher colour.
 */
function zoneColor(db: number, { low, mid, high, clip, midThresholdDb, highThresholdDb }: MeterColors): string {
  if (db >= CLIP_DB) return clip
  if (db >= highThresholdDb) return high
  return db >= midThresholdDb ? mid : low
}
