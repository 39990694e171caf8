/*
 * Draws the echoes of a delay as upright bars along a time axis, with a handle for the time and
 * one for the feedback. delayTaps turns the values into taps of seconds and level, and useTimeAxis
 * places those seconds on the plot. A drag runs the other way: a Grip turns the pointer's place
 * back into a value, sets the parameter, and tells the axis through hold when it is grabbed and
 * let go.
 */
import { useMemo } from 'react'
import { fxParamSpec } from '../../../../../shared/fx/catalog'
import { clamp } from '../../../../../shared/utils/faderLaw'
import { formatFxValue } from '../../panel/formatFxValue'
import { delayTaps } from '../shapes/delay'
import { fxScaleConversion } from '../shapes/fxScale'
import { TOKENS } from '../shapes/fxValues'
import { BASE, Drawing, GraphicPanel, PLOT_HEIGHT, TOP, useColours } from './frame'
import { Grip } from './Grip'
import { PlotClip } from './PlotClip'
import { envelopePath, fmtTime, TimeAxis, useTimeAxis } from './TimeAxis'
import { type DrawnEffect, useFxDrag } from './useFxDrag'

/** The echoes of a delay, each as loud as it comes back. */
export function DelayGraphic(effect: DrawnEffect) {
  const { code, values } = effect
  const shape = useMemo(() => delayTaps(code, values), [code, values])
  const { time, taps, tail } = shape
  const colours = useColours()
  const { scale, x, raw, at, hold } = useTimeAxis(shape.duration)
  // This handle counts in milliseconds and the axis in seconds, hence the division and
  // multiplication by 1000 where the two meet below.
  const timeDrag = useFxDrag(effect, TOKENS.delayTime, 'ms')
  // The hook has to run on each render, so TAP-DL passes an empty list of candidates instead of
  // skipping the call.
  const feedback = useFxDrag(effect, code === 'TAP-DL' ? [] : TOKENS.feedback, 'percent')

  const knob = knobTime(effect, time)
  const timeText = knob ?? fmtTime(time)
  const hasHandles = Boolean(timeDrag || feedback)
  // Keeps the feedback dot within the plot, while its origin uses the unclamped value. At 100 the
  // dot stands at 0.98 of the plot height and the origin at the full height, so a drag starts from
  // the real value.
  const share = (value: number) => clamp(value / 100, 0, 0.98)
  return (
    <GraphicPanel
      label="Delay echoes"
      caption={`${timeText} · ${taps.length} echo${taps.length === 1 ? '' : 'es'}`}
      interactive={hasHandles}
    >
      <Drawing name={hasHandles ? 'Delay echoes graph' : undefined}>
        <TimeAxis duration={scale} labels={knob === undefined} />
        {tail && (
          <PlotClip>
            <path
              d={envelopePath(
                tail.envelope.map(([t, a]) => [t, 0.6 * a]),
                scale,
                true,
              )}
              fill={colours.fill}
            />
          </PlotClip>
        )}
        <line x1={x(0)} x2={x(0)} y1={BASE} y2={TOP} stroke={colours.strong} strokeWidth={3} />
        <text x={x(0) + 5} y={TOP + 10}>
          dry
        </text>
        {taps
          .filter(([seconds]) => seconds <= scale)
          .map(([seconds, level]) => {
            // y grows downwards, so the level is taken off BASE: a level of 0.5 ends half of
            // PLOT_HEIGHT above it.
            const place = { x: x(seconds), y: BASE - level * PLOT_HEIGHT }
            return (
              <g key={seconds}>
                <line x1={place.x} x2={place.x} y1={BASE} y2={place.y} stroke={colours.line} strokeWidth={3} />
                <circle cx={place.x} cy={place.y} r={3.5} fill={colours.line} />
              </g>
            )
          })}
        {timeDrag && (
          <Grip
            drag={timeDrag}
            name="Delay time handle"
            axis="x"
            at={{ x: x(time), y: BASE - (taps[0]?.[1] ?? 1) * PLOT_HEIGHT }}
            origin={{ x: raw(timeDrag.value / 1000), y: TOP }}
            valueText={timeText}
            valueAt={(point) => at(point.x) * 1000}
            onHold={hold}
          />
        )}
        {feedback && (
          <Grip
            drag={feedback}
            name="Feedback handle"
            axis="y"
            at={{ x: x(2 * time), y: BASE - share(feedback.value) * PLOT_HEIGHT }}
            origin={{ x: x(2 * time), y: BASE - (feedback.value / 100) * PLOT_HEIGHT }}
            valueText={feedback.exact ? `${Math.round(feedback.value)}%` : formatFxValue(feedback.raw, feedback.spec)}
            valueAt={(point) => ((BASE - point.y) / PLOT_HEIGHT) * 100}
            onHold={hold}
          />
        )}
      </Drawing>
    </GraphicPanel>
  )
}

/** The knob's own number where nobody knows how many milliseconds it stands for. */
function knobTime({ code, values }: DrawnEffect, seconds: number): string | undefined {
  // The first candidate that holds a number wins, so the order of the list matters. A value of 0
  // counts as well.
  const token = TOKENS.delayTime.find((candidate) => typeof values[candidate] === 'number')
  const spec = token === undefined ? undefined : fxParamSpec(code, token)
  const conversion = fxScaleConversion(spec, 'ms')
  // With undefined the caller falls back on fmtTime, and the axis keeps its labels.
  if (!conversion || conversion.exact) return undefined
  // The conversion works in milliseconds: 0.25 seconds goes in as 250 and comes out as the knob's
  // number.
  return `time ${formatFxValue(conversion.from(seconds * 1000), spec)}`
}
