/*
 * Draws a reverb's envelope and early reflections over time, with handles for pre-delay and decay,
 * and below it the band of frequencies that passes. `reverbShape` works in seconds and supplies
 * everything that is drawn, while the handles write single parameters in the units those are read
 * in. Both time handles share one held axis, so it stays put while either is dragged. The band
 * strip has a logarithmic frequency axis of its own, which is fixed and needs no holding.
 */
import { useMemo } from 'react'
import { clamp } from '../../../../../shared/utils/faderLaw'
import { formatFxValue } from '../../panel/formatFxValue'
import { TOKENS } from '../shapes/fxValues'
import { reverbShape } from '../shapes/reverb'
import { anchorAt, BASE, Drawing, fmtHz, GraphicPanel, LEFT, PLOT_HEIGHT, PLOT_WIDTH, TOP, useColours } from './frame'
import { Grip } from './Grip'
import { PlotClip } from './PlotClip'
import { envelopePath, fmtTime, TimeAxis, useTimeAxis } from './TimeAxis'
import { type DrawnEffect, type FxDrag, useFxDrag } from './useFxDrag'

const LABELS: Readonly<Record<string, string>> = {
  GATED: 'Gated reverb envelope',
  REVERSE: 'Reverse reverb envelope',
}
/** What happens after the decay time. */
const END_MARKS: Readonly<Record<string, string>> = { GATED: 'gate', REVERSE: 'build' }

/** How a reverb rises and fades, and what it lets through. */
export function ReverbGraphic(effect: DrawnEffect) {
  const { code, values } = effect
  const shape = useMemo(() => reverbShape(code, values), [code, values])
  const { preDelay, decay, envelope, reflections, band } = shape
  const colours = useColours()
  const { scale, x, raw, at, hold } = useTimeAxis(shape.duration)
  // This handle counts in milliseconds while the axis counts in seconds, hence the factors of 1000
  // at the handle: 40 ms is drawn at 0.04 s.
  const preDelayDrag = useFxDrag(effect, TOKENS.preDelay, 'ms')
  const decayDrag = useFxDrag(effect, TOKENS.decay, 's')
  const low = useFxDrag(effect, TOKENS.lowCut, 'Hz')
  const high = useFxDrag(effect, TOKENS.highCut, 'Hz')

  const label = LABELS[code] ?? 'Reverb decay'
  const decayText = `${decay.toFixed(2)} s`
  // The decay is counted from the end of the pre-delay: 0.04 s and 2 s put the mark at 2.04 s. Its
  // handle takes the pre-delay off again before it sets a value.
  const end = x(preDelay + decay)
  return (
    <GraphicPanel
      label={label}
      caption={`pre-delay ${fmtTime(preDelay)} · decay ${decayText}`}
      interactive={Boolean(preDelayDrag || decayDrag || low || high)}
    >
      <Drawing name={preDelayDrag || decayDrag ? `${label} graph` : undefined}>
        <TimeAxis duration={scale} />
        <PlotClip>
          <path d={envelopePath(envelope, scale, true)} fill={colours.fill} />
          <path d={envelopePath(envelope, scale, false)} fill="none" stroke={colours.line} strokeWidth={2} />
          {reflections.map(([seconds, height]) => {
            // A reflection later than a held axis is drawn at its right edge. The times serve as
            // React keys, so no two reflections may share one.
            const place = x(seconds)
            const top = BASE - height * PLOT_HEIGHT
            return (
              <line key={seconds} x1={place} x2={place} y1={BASE} y2={top} stroke={colours.accent} strokeWidth={2} />
            )
          })}
        </PlotClip>
        {preDelay > 0 && (
          <>
            <line x1={x(0)} x2={x(preDelay)} y1={TOP + 6} y2={TOP + 6} stroke={colours.text} />
            <text x={x(preDelay) + (preDelayDrag ? 12 : 4)} y={TOP + 9}>
              pre-delay
            </text>
          </>
        )}
        <line x1={end} x2={end} y1={TOP} y2={BASE} stroke={colours.text} strokeDasharray="4 3" />
        <text x={end - 4} y={BASE - 6} textAnchor="end">
          {END_MARKS[code] ?? '−60 dB'}
        </text>
        <text x={LEFT - 10} y={TOP + 9} textAnchor="end">
          level
        </text>
        {preDelayDrag && (
          <Grip
            drag={preDelayDrag}
            name="Pre-delay handle"
            axis="x"
            at={{ x: x(preDelay), y: TOP + 6 }}
            origin={{ x: raw(preDelayDrag.value / 1000), y: TOP + 6 }}
            valueText={fmtTime(preDelay)}
            valueAt={(point) => at(point.x) * 1000}
            onHold={hold}
          />
        )}
        {decayDrag && (
          <Grip
            drag={decayDrag}
            name="Decay handle"
            axis="x"
            at={{ x: end, y: TOP + PLOT_HEIGHT / 2 }}
            origin={{ x: raw(preDelay + decayDrag.value), y: TOP + PLOT_HEIGHT / 2 }}
            valueText={decayText}
            valueAt={(point) => at(point.x) - preDelay}
            onHold={hold}
          />
        )}
      </Drawing>
      {band && <BandStrip band={band} low={low} high={high} />}
    </GraphicPanel>
  )
}

const DECADES = 3
/**
 * The inverse of `xOfHz`. Equal distances are equal ratios: the left edge is 20 Hz, the middle,
 * 336, is 20 × 10^1.5 ≈ 632 Hz, and the right edge is 20 kHz.
 */
const hzAt = (x: number) => 20 * 10 ** ((DECADES * (x - LEFT)) / PLOT_WIDTH)
/**
 * The floor of 1 Hz keeps the logarithm finite at 0. Anything below 20 Hz still falls left of the
 * plot, which is why what is drawn goes through `xOnStrip`.
 */
const xOfHz = (hz: number) => LEFT + (Math.log10(Math.max(1, hz) / 20) / DECADES) * PLOT_WIDTH
const xOnStrip = (hz: number) => xOfHz(clamp(hz, 20, 20_000))

const MARKS = [20, 100, 1000, 10_000, 20_000]

interface BandStripProps {
  band: readonly [low: number, high: number]
  low: FxDrag | undefined
  high: FxDrag | undefined
}

/** The frequencies that get through. */
function BandStrip({ band: [low, high], ...drags }: BandStripProps) {
  const { grid, fill, line } = useColours()
  // Each edge is drawn from the shape's frequency, but its handle starts from the parameter's own
  // value. An edge without a drag gets no handle.
  const edges = [
    { name: 'Low cut handle', hz: low, drag: drags.low },
    { name: 'High cut handle', hz: high, drag: drags.high },
  ]
  // The bar is at least 2 units wide, so it stays visible when the two cuts meet or cross.
  const start = xOnStrip(low)
  return (
    <Drawing height={34} name={drags.low || drags.high ? 'Pass band' : undefined}>
      <rect x={LEFT} y={6} width={PLOT_WIDTH} height={12} rx={3} fill={grid} />
      <rect x={start} y={6} width={Math.max(2, xOnStrip(high) - start)} height={12} fill={fill} stroke={line} />
      {MARKS.map((hz, i) => (
        <text key={hz} x={xOfHz(hz)} y={31} textAnchor={anchorAt(i, MARKS.length)} style={SMALL}>
          {fmtHz(hz)}
        </text>
      ))}
      <text x={LEFT - 6} y={16} textAnchor="end" style={SMALL}>
        Band
      </text>
      {edges.map(
        ({ name, hz, drag }) =>
          drag && (
            <Grip
              key={name}
              drag={drag}
              name={name}
              axis="x"
              radius={5}
              at={{ x: xOnStrip(hz), y: 12 }}
              origin={{ x: xOfHz(drag.value), y: 12 }}
              valueText={formatFxValue(drag.value, drag.spec)}
              valueAt={(point) => hzAt(point.x)}
            />
          ),
      )}
    </Drawing>
  )
}

/**
 * Passed as a style because the panel's stylesheet sets a font size for all text, which would win
 * over a plain SVG attribute.
 */
const SMALL = { fontSize: 9 }
