/*
 * Shows the knob with plain and hardware looks over linear and logarithmic ranges, and a scrolling
 * row of knobs. Each knob is wrapped so that its value lives in state and returns through
 * onChange. The row is 300 px wide, holds twelve knobs and takes its ref from useSidewaysWheel, so
 * the wheel can be tried both on a knob and on the row around it.
 */
import Box from '@mui/material/Box'
import { type ReactNode, useState } from 'react'
import { Knob, type KnobProps } from '../../../src/renderer/src/components/controls/Knob'
import { useSidewaysWheel } from '../../../src/renderer/src/components/gestures/useSidewaysWheel'
import type { ParamRange } from '../../../src/shared/domain/params'
import { formatFreq } from '../../../src/shared/utils/faderLaw'

/**
 * Symmetric around 0, which lets the bipolar knobs rest in the middle.
 */
const PAN: ParamRange = { min: -100, max: 100, step: 1, scale: 'linear' }
const GAIN: ParamRange = { min: -3, max: 60, step: 0.5, scale: 'linear' }
/**
 * A logarithmic range needs a minimum above zero, since the logarithm of 0 is not finite.
 */
const FREQ: ParamRange = { min: 20, max: 20_000, step: 1, scale: 'log' }
/**
 * Each label is about 3.16 times the one before, so they are evenly spaced on a logarithmic scale.
 * The fourth of the seven, '630', falls in the middle, as the square root of 20 × 20,000 is about
 * 632.
 */
const HERTZ = ['20', '63', '200', '630', '2k', '6k3', '20k']

/** Keeps its own value, as the console would. */
function LiveKnob({ value: first, ...props }: Omit<KnobProps, 'onChange'>) {
  // The value prop sets the start and is not followed afterwards.
  const [value, setValue] = useState(first)
  return <Knob {...props} value={value} onChange={setValue} />
}

const Row = ({ children }: { children: ReactNode }) => (
  <Box sx={{ display: 'flex', gap: 1, alignItems: 'flex-start', p: 1, background: 'var(--cv-strip-bg)' }}>
    {children}
  </Box>
)

/**
 * Compares the rounded value with 0, so -0.4 reads 'C' and not 'L0'. The sign becomes the letter:
 * -30 gives 'L30' and 100 gives 'R100'.
 */
const panText = (pan: number) => (Math.round(pan) === 0 ? 'C' : `${pan < 0 ? 'L' : 'R'}${Math.abs(Math.round(pan))}`)

/** More strips than the row has room for, as on the mixer. */
const KnobsInARow = () => (
  <div ref={useSidewaysWheel()} data-testid="row" style={{ display: 'flex', width: 300, overflowX: 'auto' }}>
    {Array.from({ length: 12 }, (_, i) => `Pan ${i + 1}`).map((label) => (
      <div key={label} style={{ height: 200 }}>
        <LiveKnob label={label} value={0} range={PAN} bipolar />
      </div>
    ))}
  </div>
)

export const stories = {
  // Covers the middle, both ends and values between. The three Gain knobs stand at the minimum of
  // -3, at 32.5 and at the maximum of 60.
  Plain: () => (
    <Row>
      <LiveKnob label="Pan" value={0} range={PAN} defaultValue={0} bipolar size={40} format={panText} />
      <LiveKnob label="Pan" value={-30} range={PAN} defaultValue={0} bipolar size={40} format={panText} />
      <LiveKnob label="Pan" value={100} range={PAN} defaultValue={0} bipolar format={panText} />
      <LiveKnob label="Gain" value={-3} range={GAIN} />
      <LiveKnob label="Gain" value={32.5} range={GAIN} />
      <LiveKnob label="Gain" value={60} range={GAIN} />
      <LiveKnob label="Frequency" value={1000} range={FREQ} format={(hz) => `${formatFreq(hz)} Hz`} />
      <LiveKnob label="Threshold" value={20} range={GAIN} disabled />
      <LiveKnob label="Send to the monitor" value={20} range={GAIN} />
      <LiveKnob label="Level" value={20} range={GAIN} size={96} />
    </Row>
  ),
  // The scales differ in length on purpose of comparison: seven labels, three and a single one.
  // Tone stands at 28.5, halfway between -3 and 60.
  Hardware: () => (
    <Row>
      <LiveKnob label="Gain" value={10} range={GAIN} hardware={{ cap: '#b3392f' }} />
      <LiveKnob label="Drive" value={60} range={GAIN} hardware={{ cap: '#3a6ea5' }} disabled />
      <LiveKnob label="Frequency" value={1000} range={FREQ} hardware={{ cap: '#8a8f96', scale: HERTZ }} />
      <LiveKnob label="Mix" value={-3} range={GAIN} size={64} hardware={{ cap: '#1f2328', scale: ['0', '5', '10'] }} />
      <LiveKnob label="Tone" value={28.5} range={GAIN} size={80} hardware={{ cap: '#d8c48a', scale: ['0'] }} />
    </Row>
  ),
  KnobsInARow,
}
