import { styled, useTheme } from '@mui/material/styles'
import { useMemo } from 'react'
import type { StripId } from '../../../../shared/domain/entities'
import { METER_FLOOR_DB, type MeterSignal } from '../../../../shared/domain/meters'
import { readMeter } from '../../state/meterStore'
import { levelPaint, reductionPaint } from './meterPaint'
import { type Paint, PaintedCanvas } from './PaintedCanvas'

interface MeterProps {
  strip: StripId
  signal?: MeterSignal | undefined
  /** Two channels side by side. */
  stereo?: boolean | undefined
  orientation?: 'vertical' | 'horizontal' | undefined
  /** Pixels, or any CSS length. */
  width?: number | string | undefined
  height?: number | string | undefined
  /** Marks the latest peak of a level. */
  peakHold?: boolean | undefined
  /** The gain reduction, in dB, that fills the meter. */
  grRange?: number | undefined
  'aria-label'?: string | undefined
}

/** A strip's level or gain reduction as it sounds now. It draws itself: no new value ever reaches the page. */
export function Meter(props: MeterProps) {
  const { strip, signal = 'level', stereo = false, orientation = 'vertical', width = 10, height = '100%' } = props
  const { peakHold = true, grRange = 24 } = props
  const { meter: colors } = useTheme().wing

  const paint = useMemo(() => {
    const setup = { strip, isStereo: stereo, isUpright: orientation === 'vertical', colors }
    const draw =
      signal === 'level' ? levelPaint({ ...setup, peakHold }) : reductionPaint({ ...setup, signal, fullDb: grRange })
    const channels = stereo ? ([0, 1] as const) : ([0] as const)
    return telling(draw, () => Math.max(...channels.map((channel) => readMeter(strip, signal, channel))))
  }, [strip, signal, stereo, orientation, peakHold, grRange, colors])
  const [min, max] = signal === 'level' ? [METER_FLOOR_DB, 0] : [0, grRange]

  return (
    <Frame style={{ width, height }}>
      <PaintedCanvas
        paint={paint}
        role="meter"
        aria-label={props['aria-label'] ?? `${strip} ${signal}`}
        aria-valuemin={min}
        aria-valuemax={max}
        aria-valuenow={min}
      />
    </Frame>
  )
}

const TELL_EVERY_MS = 1000

/** Screen readers take a meter without a value for broken. They get one a second, and the last when it comes to rest. */
function telling(paint: Paint, readDb: () => number): Paint {
  let toldAt = Number.NEGATIVE_INFINITY
  let wasMoving = false
  return (pen, frame) => {
    const isMoving = paint(pen, frame)
    if (frame.now - toldAt >= TELL_EVERY_MS || (wasMoving && !isMoving)) {
      pen.canvas.setAttribute('aria-valuenow', readDb().toFixed())
      toldAt = frame.now
    }
    wasMoving = isMoving
    return isMoving
  }
}

const Frame = styled('div')({
  // A press on the meter goes to what lies under it.
  pointerEvents: 'none',
  position: 'relative',
  flexShrink: 0,
})
