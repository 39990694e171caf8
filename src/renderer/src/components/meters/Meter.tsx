import { styled, useTheme } from '@mui/material/styles'
import { useMemo } from 'react'
import type { StripId } from '../../../../shared/domain/entities'
import type { MeterSignal } from '../../../../shared/domain/meters'
import { levelPaint, reductionPaint } from './meterPaint'
import { PaintedCanvas } from './PaintedCanvas'

export interface MeterProps {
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
    return signal === 'level'
      ? levelPaint({ ...setup, peakHold })
      : reductionPaint({ ...setup, signal, fullDb: grRange })
  }, [strip, signal, stereo, orientation, peakHold, grRange, colors])

  return (
    <Frame style={{ width, height }}>
      <PaintedCanvas paint={paint} role="meter" aria-label={props['aria-label'] ?? `${strip} ${signal}`} />
    </Frame>
  )
}

const Frame = styled('div')({ position: 'relative', flexShrink: 0 })
