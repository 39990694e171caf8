/*
 * Shows the console's real-time analyser, or a prompt to connect while useHasRta finds none.
 * Source, tap, decay, detector, gain and auto gain are tied to console parameters through
 * RTA_KEYS, so they act on the one analyser the desk has; peak hold is state of this page and only
 * goes down to the display. Whether bands arrive is judged apart from this, from the meter store,
 * and merely adds a warning above the spectrum. The spectrum takes the height that is left, and in
 * small windows the controls move below it.
 */
import Alert from '@mui/material/Alert'
import Box from '@mui/material/Box'
import FormControlLabel from '@mui/material/FormControlLabel'
import Paper from '@mui/material/Paper'
import Switch from '@mui/material/Switch'
import { useTheme } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { type ReactNode, useState } from 'react'
import { useStore } from 'zustand'
import { stripDefaultLabel } from '../../../../shared/domain/entities'
import type { ParamRange } from '../../../../shared/domain/params'
import { ParamChoice } from '../../components/bound/ParamChoice'
import { ParamKnob } from '../../components/bound/ParamKnob'
import { ParamSelect } from '../../components/bound/ParamSelect'
import { ParamToggle } from '../../components/bound/ParamToggle'
import { EmptyPage } from '../../components/frame/EmptyPage'
import { PageHead } from '../../components/frame/PageHead'
import { useElementSize } from '../../components/gestures/useElementSize'
import { RtaDisplay } from '../../components/meters/RtaDisplay'
import { meterStore } from '../../state/meterStore'
import { RTA_KEYS, useHasRta, useRtaSource } from '../../state/rtaSelectors'
import { useBool } from '../../state/selectors'
import { SMALL_WINDOW } from '../../theme/windowSizes'
import { RtaSourcePicker } from './RtaSourcePicker'

/**
 * The keys are the values offered for the tap parameter, and their order here is the order of the
 * list. The texts are for display only, so they can be reworded freely, whereas another key would
 * be another value.
 */
const TAP_LABELS: Readonly<Record<string, string>> = {
  IN: 'Input',
  POST: 'Post fader',
  FILT: 'Post filter',
  PREEQ: 'Pre EQ',
  POSTEQ: 'Post EQ',
  PREFDR: 'Pre fader',
  GATEK: 'Gate key',
  DYNK: 'Comp key',
  DYNXO: 'Comp crossover',
  PRETAP: 'Pre tap',
  SOLO: 'Solo bus',
  'MON.A': 'Monitor A',
  'MON.B': 'Monitor B',
}
/**
 * A tap that isn't listed shows under its raw name instead of as a blank: 'IN' reads "Input", an
 * unknown 'XYZ' stays "XYZ".
 */
const tapLabel = (tap: string) => TAP_LABELS[tap] ?? tap
const TAPS = Object.keys(TAP_LABELS)

/**
 * The value stays as it is and only the label is recased: 'SLOW' gives the value 'SLOW' with the
 * label "Slow".
 */
const capitalised = (value: string) => ({ value, label: value.charAt(0) + value.slice(1).toLowerCase() })
const DECAYS = ['SLOW', 'MED', 'FAST'].map(capitalised)
const DETECTORS = ['PEAK', 'RMS', 'AVG'].map(capitalised)

const GAIN: ParamRange = { min: -5, max: 50, step: 1, scale: 'linear' }

/**
 * Siblings have order 0 by default, so order 1 moves an element behind them. The controls and the
 * caption both carry it and keep their own sequence; the notices don't, so they stay above the
 * spectrum.
 */
const AFTER_SPECTRUM = { [SMALL_WINDOW]: { order: 1 } }

/**
 * The choice is between two components, so the hooks of the analyser never run conditionally. When
 * the analyser goes, its component is unmounted, and peak hold is on again the next time.
 */
export function RtaPage() {
  if (useHasRta()) return <Analyser />
  return (
    <Box sx={{ display: 'flex', flexDirection: 'column', minHeight: '100%', p: 2 }}>
      <PageHead title="RTA" />
      <EmptyPage>Connect to a console to use its real-time analyser.</EmptyPage>
    </Box>
  )
}

function Analyser() {
  const source = useRtaSource()
  // A layout without a band count is taken as 0 bands. Without bands the page warns but still
  // draws the controls and the display.
  const hasBands = useStore(meterStore, ({ supported, layout }) => supported && (layout.rtaBands ?? 0) > 0)
  const [peakHold, setPeakHold] = useState(true)
  const { wing } = useTheme()

  return (
    <Box sx={{ display: 'flex', flexDirection: 'column', gap: 1.5, minHeight: '100%', p: 2 }}>
      <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'baseline', columnGap: 2 }}>
        <PageHead title="RTA" />
        <Typography color="textSecondary" role="status" sx={{ flex: 1 }}>
          {source ? `Analysing ${stripDefaultLabel(source)}` : 'No source'} · 1/12 octave
        </Typography>
        <FormControlLabel
          label="Peak hold"
          control={<Switch checked={peakHold} onChange={(_, on) => setPeakHold(on)} />}
        />
      </Box>

      <Paper
        variant="outlined"
        sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 2, p: 1.5, ...AFTER_SPECTRUM }}
      >
        <RtaSourcePicker />
        <ParamSelect param={RTA_KEYS.tap} label="Tap" options={TAPS} optionLabel={tapLabel} width={170} />
        <Labelled name="Decay">
          <ParamChoice param={RTA_KEYS.decay} options={DECAYS} aria-label="RTA decay" />
        </Labelled>
        <Labelled name="Detector">
          <ParamChoice param={RTA_KEYS.detector} options={DETECTORS} aria-label="RTA detector" />
        </Labelled>
        <ParamKnob param={RTA_KEYS.gain} label="Gain" range={GAIN} size={44} format={(db) => `${Math.round(db)} dB`} />
        <ParamToggle param={RTA_KEYS.auto} activeColor={wing.colors.success} aria-label="RTA auto gain">
          AUTO GAIN
        </ParamToggle>
      </Paper>

      {!hasBands && (
        <Alert severity="warning">This console is not sending RTA data (native metering unavailable).</Alert>
      )}
      <AutoGainNotice />
      <Spectrum peakHold={peakHold} label={`RTA of ${source ? stripDefaultLabel(source) : 'no source'}`} />
      <Typography variant="caption" color="textSecondary" sx={AFTER_SPECTRUM}>
        The console has one RTA: changing the source here also changes what the desk's own RTA screens show.
      </Typography>
    </Box>
  )
}

/**
 * The name is for the eye only and isn't tied to the control, which is why the controls inside
 * bring their own aria-label.
 */
const Labelled = ({ name, children }: { name: string; children: ReactNode }) => (
  <div>
    <Typography variant="caption" color="textSecondary" component="p">
      {name}
    </Typography>
    {children}
  </div>
)

/**
 * A component of its own, so that switching auto gain renders this notice again and not the whole
 * page on its account.
 */
function AutoGainNotice() {
  if (!useBool(RTA_KEYS.auto)) return null
  return (
    <Alert severity="info">
      Auto gain is on: the console lifts quiet signals into view, so levels are relative. With no signal you will see
      the input's own noise (hiss rises towards the treble).
    </Alert>
  )
}

function Spectrum({ peakHold, label }: { peakHold: boolean; label: string }) {
  // The measured size of the area is what the display is drawn at. A width or height of 0 falls
  // back to 640 or 320, each by itself, so the display is never given a size of zero.
  const [area, { width, height }] = useElementSize<HTMLDivElement>()
  return (
    <Box
      ref={area}
      sx={{ flex: 1, minHeight: 240, [SMALL_WINDOW]: { minHeight: 'min(100vh - 150px, 380px)' }, position: 'relative' }}
    >
      {/* Out of the flow: its own size must not keep the area from shrinking. */}
      <Box sx={{ position: 'absolute', inset: 0 }}>
        <RtaDisplay
          width={width || 640}
          height={height || 320}
          rangeDb={90}
          peakHold={peakHold}
          readout
          aria-label={label}
        />
      </Box>
    </Box>
  )
}

export default RtaPage
