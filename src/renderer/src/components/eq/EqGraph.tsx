/*
 * Lays out an interactive equaliser graph: an optional underlay, the grid and curves, a handle for
 * each band and a read-out of the selected one. The measured width gives the plot, and the plot
 * gives the places of the handles; both go to the drawing and to the gestures, so that they agree
 * on where a band lies. Edits leave through the actions in the props, and new bands come back the
 * same way.
 */
import { styled } from '@mui/material/styles'
import { useForkRef } from '@mui/material/utils'
import { type ReactNode, useMemo, useState } from 'react'
import { formatDb, formatFreq } from '../../../../shared/utils/faderLaw'
import { METER_INK } from '../../theme/ink'
import { type ElementSize, useElementSize } from '../gestures/useElementSize'
import { EqCurves } from './EqCurves'
import { EqGrid } from './EqGrid'
import { EqHandle } from './EqHandle'
import type { EqGraphActions, EqGraphBand } from './eqBand'
import { hasGain } from './eqEdits'
import type { EqHand } from './eqHand'
import { EQ_GAIN_RANGE_DB } from './eqMath'
import { eqPlot } from './eqPlot'
import { type HandlePlace, handlePlaces } from './handlePlaces'
import { usePinch } from './usePinch'

export interface EqGraphProps extends EqGraphActions {
  bands: readonly EqGraphBand[]
  height?: number | undefined
  disabled?: boolean | undefined
  selectedId?: string | undefined
  qRange?: readonly [min: number, max: number] | undefined
  /** What the scale shows above and below 0, in dB. */
  gainRange?: number | undefined
  /** Why nobody hears what is drawn. */
  notice?: string | undefined
  /** Lies behind the curve and fills the plot, whose axis runs from 20 Hz to 20 kHz. */
  underlay?: ((plot: ElementSize) => ReactNode) | undefined
  'aria-label'?: string | undefined
}

/**
 * A constant outside the component, so the default range is the same array in each render.
 */
const Q_RANGE = [0.44, 10] as const
const WIDTH_UNTIL_MEASURED = 640

/** The parametric EQ as one curve with a handle for each band. It keeps no values of its own. */
export function EqGraph(props: EqGraphProps) {
  const { bands, height = 280, disabled = false, selectedId, underlay } = props
  const { qRange = Q_RANGE, gainRange = EQ_GAIN_RANGE_DB, 'aria-label': label = 'Equaliser graph' } = props
  const [box, { width }] = useElementSize<HTMLDivElement>()
  // The width is 0 before the first measurement, and the stand-by width gives the first render a
  // usable plot.
  const plot = useMemo(() => eqPlot(width || WIDTH_UNTIL_MEASURED, height, gainRange), [width, height, gainRange])
  const limits = { gainRange, qRange }
  // The places are matched to the bands by index when the handles are rendered, so both lists must
  // keep the same order and length.
  const places = handlePlaces(bands, plot)
  // An id that no band has selects nothing: no own curve and no read-out.
  const selected = bands.find(({ id }) => id === selectedId)

  // One map for the life of the component, shared by the handles and the pinch. It is changed in
  // place, which renders nothing by itself; a new map in each render would lose what the gestures
  // have put there.
  const [hands] = useState(() => new Map<string, EqHand>())
  // The pinch's ref is taken out of its props because the frame also needs the one that measures
  // it; useForkRef serves both.
  const { ref, ...pinching } = usePinch({ bands, places, limits, disabled, hands, actions: props })

  return (
    <Frame {...pinching} ref={useForkRef(ref, box)} role="group" aria-label={label} style={{ height }}>
      {underlay && (
        <Underlay style={{ left: plot.left, top: plot.top, width: plot.width, height: plot.height }}>
          {underlay({ width: plot.width, height: plot.height })}
        </Underlay>
      )}
      <Drawing aria-hidden>
        <EqGrid plot={plot} gainRange={gainRange} />
        <EqCurves plot={plot} bands={bands} selected={selected} />
      </Drawing>
      {bands.map((band, at) => (
        <EqHandle
          key={band.id}
          band={band}
          plot={plot}
          place={places[at] as HandlePlace}
          limits={limits}
          selected={band === selected}
          disabled={disabled}
          hands={hands}
          actions={props}
        />
      ))}
      {props.notice && <Notice style={{ left: plot.left + 6 }}>{props.notice}</Notice>}
      {selected && (
        <Readout style={{ right: `calc(100% - ${plot.left + plot.width - 6}px)` }}>{readoutText(selected)}</Readout>
      )}
    </Frame>
  )
}

/**
 * Parts that don't apply become false and are filtered out, so a band without gain and with a
 * fixed Q shows just its name and frequency.
 */
const readoutText = (band: EqGraphBand): string =>
  [
    band.name,
    `${formatFreq(band.freq)} Hz`,
    hasGain(band) && `${formatDb(band.gain)} dB`,
    !band.fixedQ && `Q ${band.q.toFixed(2)}`,
  ]
    .filter(Boolean)
    .join('  ')

/**
 * The browser keeps panning by touch but not pinch zoom, which leaves that gesture to usePinch.
 */
const Frame = styled('div')(({ theme }) => ({
  position: 'relative',
  // The handles stack among themselves only.
  isolation: 'isolate',
  overflow: 'hidden',
  width: '100%',
  background: theme.wing.meter.background,
  color: METER_INK,
  borderRadius: 6,
  userSelect: 'none',
  touchAction: 'pan-x pan-y',
}))

const Underlay = styled('div')({ position: 'absolute', pointerEvents: 'none' })

/**
 * Lets pointers through, so that touches between the handles reach the frame.
 */
const Drawing = styled('svg')({ position: 'absolute', inset: 0, width: '100%', height: '100%', pointerEvents: 'none' })

const Notice = styled('div')(({ theme }) => ({
  position: 'absolute',
  // The read-out needs the whole line at the top of a phone's graph.
  top: 32,
  color: theme.palette.warning.main,
  fontSize: 13,
  fontWeight: 700,
  pointerEvents: 'none',
}))

/**
 * Placed from the right, so longer text grows to the left and stays within the plot's edge. The
 * pre setting keeps the double spaces between the parts, which would otherwise collapse.
 */
const Readout = styled('div')({
  position: 'absolute',
  top: 12,
  zIndex: 3,
  font: '12px/1.2 var(--cv-mono)',
  whiteSpace: 'pre',
  pointerEvents: 'none',
})
