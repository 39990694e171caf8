/*
 * Draws the analyser on a PaintedCanvas and, if asked, a text with the band under the pointer. The
 * levels are painted by the meter loop, outside React's rendering; React state holds only the
 * pointer's reading. A move of the pointer changes the look, which reaches the painter through a
 * ref, while a new size, range or drawing option makes a new painter.
 */
import { styled, useTheme } from '@mui/material/styles'
import { type PointerEvent, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { RTA_BANDS, RTA_FLOOR_DB, rtaBandHz } from '../../../../shared/domain/meters'
import { clamp, formatFreq, posToFreq } from '../../../../shared/utils/faderLaw'
import { readRta } from '../../state/meterStore'
import { wakeMeters } from './meterLoop'
import { PaintedCanvas } from './PaintedCanvas'
import { type RtaLook, rtaPaint } from './rtaPaint'

interface RtaDisplayProps {
  width: number
  height: number
  /** The level at the top edge. */
  topDb?: number | undefined
  /** What shows below it. */
  rangeDb?: number | undefined
  peakHold?: boolean | undefined
  grid?: boolean | undefined
  /** Translucent bars and nothing else, to lie under a drawing. */
  overlay?: boolean | undefined
  /** Reads out the band under the pointer. */
  readout?: boolean | undefined
  'aria-label'?: string | undefined
}

interface Reading {
  x: number
  band: number
  db: number
}

/**
 * Room kept for the text at the right edge: in a display 400 wide, a pointer at 390 puts its left
 * side at 280, not 398.
 */
const READOUT_PX = 120

/** The console's analyser, on the same axis from 20 Hz to 20 kHz as the EQ graph. */
export function RtaDisplay(props: RtaDisplayProps) {
  const { width, height, topDb = 0, rangeDb = 60, peakHold = true, grid = true } = props
  const { overlay = false, readout = false, 'aria-label': label = 'Real-time analyser' } = props
  const { palette, wing } = useTheme()
  const [reading, setReading] = useState<Reading>()
  const pointerX = readout ? reading?.x : undefined

  const look = useMemo<RtaLook>(
    () => ({
      colors: {
        bar: palette.primary.main,
        peak: palette.warning.main,
        line: palette.divider,
        text: palette.text.secondary,
        backing: palette.background.paper,
      },
      font: wing.fonts.mono,
      pointerX,
    }),
    [palette, wing, pointerX],
  )
  // The painter fetches the look through this ref. Were the look a dependency of the paint memo,
  // each pointer move would give PaintedCanvas another function and start the canvas afresh.
  const latestLook = useRef(look)
  // Writing the ref renders nothing, so the loop is woken by hand; at rest it would leave the old
  // look on the canvas.
  useLayoutEffect(() => {
    latestLook.current = look
    wakeMeters()
  }, [look])

  const paint = useMemo(
    () => rtaPaint({ width, height, topDb, rangeDb, peakHold, grid, overlay }, () => latestLook.current),
    [width, height, topDb, rangeDb, peakHold, grid, overlay],
  )

  return (
    <Frame data-overlay={overlay} style={{ width, height }}>
      <PaintedCanvas
        paint={paint}
        role="img"
        aria-label={label}
        style={{ pointerEvents: readout ? 'auto' : 'none' }}
        onPointerMove={(event) => setReading(readAt(event))}
        onPointerLeave={() => setReading(undefined)}
      />
      {readout && reading && (
        <Readout style={{ left: Math.min(reading.x + 8, width - READOUT_PX) }}>{readingText(reading)}</Readout>
      )}
    </Frame>
  )
}

function readAt({ currentTarget, clientX }: PointerEvent): Reading {
  const box = currentTarget.getBoundingClientRect()
  const x = clientX - box.left
  // Twelve bands to the octave, counted from 20 Hz: 40 Hz gives band 12. Clamped, so that a
  // position at the edge still names an existing band.
  const band = clamp(Math.round(12 * Math.log2(posToFreq(x / box.width) / 20)), 0, RTA_BANDS - 1)
  return { x, band, db: readRta()[band] ?? RTA_FLOOR_DB }
}

/**
 * A band at the floor, or one without a value, reads as −∞.
 */
const readingText = ({ band, db }: Reading): string =>
  `${formatFreq(rtaBandHz(band))} Hz · ${db > RTA_FLOOR_DB ? `${db.toFixed(1)} dB` : '−∞'}`

const Frame = styled('div')(({ theme }) => ({
  position: 'relative',
  overflow: 'hidden',
  background: 'var(--cv-surface-raised, rgb(0 0 0 / 25%))',
  borderRadius: theme.shape.borderRadius,
  '&[data-overlay=true]': { background: 'none', borderRadius: 0 },
}))

const Readout = styled('div')(({ theme }) => ({
  position: 'absolute',
  top: 6,
  padding: theme.spacing(0.25, 0.75),
  background: theme.palette.background.paper,
  borderRadius: theme.shape.borderRadius,
  font: '12px/1.5 var(--cv-mono)',
  whiteSpace: 'nowrap',
  pointerEvents: 'none',
}))
