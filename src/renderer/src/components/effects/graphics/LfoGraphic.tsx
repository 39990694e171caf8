/*
 * Draws a modulation wave over time and lets the user drag its speed and depth. `lfoShape` turns
 * the effect's values into points, which are placed on a time axis that can be held still during a
 * drag. The speed handle sits where one cycle ends, so its place is the inverse of the rate: 2 Hz
 * puts it at 0.5 s. The depth handle sits above the first crest and moves up and down.
 */
import { useMemo } from 'react'
import { formatFxValue } from '../../panel/formatFxValue'
import { TOKENS } from '../shapes/fxValues'
import { lfoShape } from '../shapes/modulation'
import { Drawing, GraphicPanel, LEFT, MIDDLE, PLOT_HEIGHT, PLOT_WIDTH, useColours } from './frame'
import { Grip } from './Grip'
import { PlotClip } from './PlotClip'
import { TimeAxis, useTimeAxis } from './TimeAxis'
import { type DrawnEffect, useFxDrag } from './useFxDrag'

const HALF = PLOT_HEIGHT / 2
/** Closer to the start a cycle is too short to be told apart. */
const SHORTEST_CYCLE = 0.005

/** The wave that moves a chorus, a phaser or a panner. */
export function LfoGraphic(effect: DrawnEffect) {
  const { code, values } = effect
  const shape = useMemo(() => lfoShape(code, values), [code, values])
  const { rateHz, depth, duration, wave, points } = shape
  const colours = useColours()
  const { scale, x, raw, at, hold } = useTimeAxis(duration)
  const isRotary = code === 'ROTARY'
  // The hooks have to run in every render, so a rotary gets empty token lists, which leave it
  // without handles, instead of a skipped call.
  const speed = useFxDrag(effect, isRotary ? [] : TOKENS.speed, 'Hz')
  const depthDrag = useFxDrag(effect, isRotary ? [] : TOKENS.depth, 'percent')

  const depthText = `${Math.round(depth * 100)}%`
  const rateText = `${rateHz.toFixed(2)} Hz`
  const hasHandles = Boolean(speed || depthDrag)
  const line = points
    .map(([seconds, value]) => `${raw(seconds).toFixed(1)},${(MIDDLE - value * HALF).toFixed(1)}`)
    .join(' ')
  // While the axis is held, the wave can be shorter than the plot, and the filled area must close
  // where the wave stops. With 2 s on a 4 s axis that is 44 + 0.5 × 584 = 336.
  const end = LEFT + Math.min(1, duration / scale) * PLOT_WIDTH
  // The tolerance keeps the first of several equal crests, which rounding could otherwise pass
  // over for a later one. There must be at least one point, as `reduce` has no start value.
  const peak = useMemo(() => points.reduce((top, point) => (point[1] > top[1] + 1e-9 ? point : top)), [points])
  return (
    <GraphicPanel
      label="Modulation"
      caption={rateHz === 0 ? 'stopped' : `${rateText} ${wave} · depth ${depthText}`}
      interactive={hasHandles}
    >
      <Drawing name={hasHandles ? 'Modulation graph' : undefined}>
        <TimeAxis duration={scale} />
        <line x1={LEFT} x2={LEFT + PLOT_WIDTH} y1={MIDDLE} y2={MIDDLE} stroke={colours.grid} strokeDasharray="4 3" />
        <PlotClip>
          <polygon points={`${line} ${end},${MIDDLE} ${LEFT},${MIDDLE}`} fill={colours.fill} />
          <polyline points={line} fill="none" stroke={colours.line} strokeWidth={2} />
        </PlotClip>
        {speed && rateHz > 0 && (
          <Grip
            drag={speed}
            name="Speed handle"
            axis="x"
            at={{ x: x(1 / rateHz), y: MIDDLE }}
            origin={{ x: raw(1 / rateHz), y: MIDDLE }}
            valueText={rateText}
            valueAt={(point) => (at(point.x) > SHORTEST_CYCLE ? 1 / at(point.x) : undefined)}
            onHold={hold}
          />
        )}
        {depthDrag && (
          <Grip
            drag={depthDrag}
            name="Depth handle"
            axis="y"
            at={{ x: x(peak[0]), y: MIDDLE - depth * HALF }}
            origin={{ x: x(peak[0]), y: MIDDLE - (depthDrag.value / 100) * HALF }}
            valueText={depthDrag.exact ? depthText : formatFxValue(depthDrag.raw, depthDrag.spec)}
            valueAt={(point) => ((MIDDLE - point.y) / HALF) * 100}
          />
        )}
      </Drawing>
    </GraphicPanel>
  )
}
