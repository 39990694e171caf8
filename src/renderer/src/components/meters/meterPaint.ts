import type { StripId } from '../../../../shared/domain/entities'
import { METER_FLOOR_DB, type MeterSignal } from '../../../../shared/domain/meters'
import type { ThemeDefinition } from '../../../../shared/schemas/theme'
import { readMeter } from '../../state/meterStore'
import { dbToMeterPos, released } from './meterScale'
import type { Paint } from './PaintedCanvas'

export type MeterColors = ThemeDefinition['meter']

/** From here up, a channel is about to clip or does. */
export const CLIP_DB = -0.5

interface MeterPaintSetup {
  strip: StripId
  isStereo: boolean
  /** Upright meters grow upwards, others to the right. */
  isUpright: boolean
  colors: MeterColors
}

/** Level in coloured zones, with a mark at the latest peak. */
export function levelPaint(setup: MeterPaintSetup & { peakHold: boolean }): Paint {
  const { strip, isUpright, peakHold, colors } = setup
  const zones = [
    { color: colors.low, to: dbToMeterPos(colors.midThresholdDb) },
    { color: colors.mid, to: dbToMeterPos(colors.highThresholdDb) },
    { color: colors.high, to: dbToMeterPos(CLIP_DB) },
    { color: colors.clip, to: 1 },
  ]
  const channels = channelsOf(setup, () => ({
    db: METER_FLOOR_DB,
    peakDb: METER_FLOOR_DB,
    peakAt: 0,
    barPx: 0,
    /** The peak mark; 0 for none. */
    markPx: 0,
    markColor: colors.high,
  }))

  return (pen, { now, seconds, isBlank }) => {
    const lengthPx = isUpright ? pen.canvas.height : pen.canvas.width
    let isMoving = false
    let hasChanged = isBlank
    for (const channel of channels) {
      const { barPx, markPx, markColor } = channel
      channel.db = released(channel.db, readMeter(strip, 'level', channel.index), seconds)
      if (channel.db >= channel.peakDb || now - channel.peakAt > colors.peakHoldMs) {
        channel.peakDb = channel.db
        channel.peakAt = now
      }
      channel.barPx = Math.round(dbToMeterPos(channel.db) * lengthPx)
      channel.markPx = peakHold ? Math.round(dbToMeterPos(channel.peakDb) * lengthPx) : 0
      channel.markColor = channel.peakDb >= CLIP_DB ? colors.clip : colors.high
      // The colour too: on a short meter, clipping may not move the mark by a pixel.
      if (barPx !== channel.barPx || markPx !== channel.markPx || markColor !== channel.markColor) hasChanged = true
      if (channel.db > METER_FLOOR_DB || (peakHold && channel.peakDb > METER_FLOOR_DB)) isMoving = true
    }
    if (!hasChanged) return isMoving

    wipe(pen, colors.background)
    for (const { index, barPx, markPx, markColor } of channels) {
      const [start, end] = laneOf(pen, setup, index)
      const insetPx = setup.isStereo ? 1 : 0
      const lane = [start + insetPx, end - insetPx] as const
      let from = 0
      for (const { color, to } of zones) {
        const end = Math.round(to * lengthPx)
        fillAlong(pen, isUpright, lane, from, Math.min(end, barPx), color)
        from = end
      }
      const markEnd = Math.min(markPx + 1, lengthPx)
      if (markPx > 0) fillAlong(pen, isUpright, lane, markEnd - 2, markEnd, markColor)
    }
    return isMoving
  }
}

/** Gain reduction pulls down from the top, or back from the right end. `fullDb` fills the meter. */
export function reductionPaint(setup: MeterPaintSetup & { signal: MeterSignal; fullDb: number }): Paint {
  const { strip, signal, isUpright, fullDb, colors } = setup
  const channels = channelsOf(setup, () => ({ db: 0, barPx: 0 }))

  return (pen, { seconds, isBlank }) => {
    const lengthPx = isUpright ? pen.canvas.height : pen.canvas.width
    let isMoving = false
    let hasChanged = isBlank
    for (const channel of channels) {
      const { barPx } = channel
      // A frame that holds nothing yet reads as silence, which is no reduction.
      channel.db = released(channel.db, Math.max(0, readMeter(strip, signal, channel.index)), seconds)
      channel.barPx = Math.round(Math.min(1, channel.db / fullDb) * lengthPx)
      if (barPx !== channel.barPx) hasChanged = true
      if (channel.db > 0) isMoving = true
    }
    if (!hasChanged) return isMoving

    wipe(pen, colors.background)
    for (const { index, barPx } of channels) {
      fillAlong(pen, isUpright, laneOf(pen, setup, index), lengthPx - barPx, lengthPx, colors.gainReduction)
    }
    return isMoving
  }
}

/** A theme's background may be translucent: painted over the old picture, it would leave a trail. */
export function wipe(pen: CanvasRenderingContext2D, background: string): void {
  const { width, height } = pen.canvas
  pen.clearRect(0, 0, width, height)
  pen.fillStyle = background
  pen.fillRect(0, 0, width, height)
}

function channelsOf<T>({ isStereo }: MeterPaintSetup, start: () => T): (T & { index: 0 | 1 })[] {
  const left = { ...start(), index: 0 } as const
  return isStereo ? [left, { ...start(), index: 1 }] : [left]
}

/** Where a channel lies across the meter, in pixels. */
function laneOf(pen: CanvasRenderingContext2D, setup: MeterPaintSetup, index: 0 | 1): readonly [number, number] {
  const breadthPx = setup.isUpright ? pen.canvas.width : pen.canvas.height
  if (!setup.isStereo) return [0, breadthPx]
  const middle = Math.round(breadthPx / 2)
  return index === 0 ? [0, middle] : [middle, breadthPx]
}

/** Fills a part of the meter's length, counted from its foot. */
function fillAlong(
  pen: CanvasRenderingContext2D,
  isUpright: boolean,
  [start, end]: readonly [number, number],
  from: number,
  to: number,
  color: string,
): void {
  if (to <= from) return
  pen.fillStyle = color
  if (isUpright) pen.fillRect(start, pen.canvas.height - to, end - start, to - from)
  else pen.fillRect(from, start, to - from, end - start)
}
