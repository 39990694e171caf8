import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { useStore } from 'zustand'
import { type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { meterSlotKey } from '../../../../shared/domain/meters'
import { clamp } from '../../../../shared/utils/faderLaw'
import { meterStore } from '../../state/meterStore'
import { useElementSize } from '../gestures/useElementSize'
import { Meter } from '../meters/Meter'

interface GrMeterProps {
  strip: StripId
  signal: 'gateGr' | 'dynGr'
  /** The reduction that fills the meter, in dB. */
  fullDb: number
}

interface CurveAreaProps extends GrMeterProps {
  /** Draws the curve in a square of this side; none where the model has no curve. */
  curve: ((size: number) => ReactNode) | undefined
}

const METER_ROOM_PX = 60

/** A processor's curve, as large as its place allows, beside its gain reduction. */
export function CurveArea({ curve, ...meter }: CurveAreaProps) {
  const [ref, { width }] = useElementSize<HTMLDivElement>()
  const size = clamp(width - METER_ROOM_PX, 180, 480)
  return (
    <Area ref={ref} data-empty={!curve}>
      {curve?.(size)}
      <GrMeter {...meter} height={curve ? size - 44 : 156} />
    </Area>
  )
}

function GrMeter({ strip, signal, fullDb, height }: GrMeterProps & { height: number }) {
  // The console meters no dynamics of its aux strips.
  const isMissing = useStore(
    meterStore,
    ({ layout, index }) => layout.slots.length > 0 && !index.has(meterSlotKey({ strip, signal, channel: 0 })),
  )
  if (isMissing) return null
  return (
    <Column>
      <b>GR</b>
      <Meter
        strip={strip}
        signal={signal}
        width={16}
        height={height}
        grRange={fullDb}
        aria-label={`${stripDefaultLabel(strip)} ${signal === 'gateGr' ? 'gate' : 'compressor'} gain reduction`}
      />
      <small>{fullDb} dB</small>
    </Column>
  )
}

const Area = styled('div')({
  flex: '1 1 320px',
  minWidth: 250,
  display: 'flex',
  justifyContent: 'center',
  alignItems: 'flex-start',
  gap: 12,
  // A front panel gets the room that the curve would take.
  '&[data-empty=true]': { flex: '0 0 60px', minWidth: 60 },
})

const Column = styled('div')(({ theme }) => ({
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'center',
  gap: 4,
  color: theme.palette.text.secondary,
  '& b': { fontSize: 11, lineHeight: '16px' },
  '& small': { font: '10px/16px var(--cv-mono)', whiteSpace: 'nowrap' },
}))
