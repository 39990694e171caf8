import Button from '@mui/material/Button'
import { memo, type PointerEvent, useEffect, useEffectEvent, useMemo, useRef } from 'react'
import { fxId } from '../../../../../shared/domain/entities'
import { fxParamPath, type ParamKey, type ParamRange, paramKey } from '../../../../../shared/domain/params'
import type { FxModelSpec } from '../../../../../shared/fx/records'
import { fxModelKey } from '../../../../../shared/fx/tapTempo'
import { clamp, freqToPos } from '../../../../../shared/utils/faderLaw'
import { consoleService } from '../../../services/consoleService'
import { getParam, useConsoleStore } from '../../../state/consoleStore'
import { useCanWrite } from '../../../state/selectors'
import { DragHandle } from '../../bound/DragHandle'
import { useParamDrag } from '../../bound/useParamDrag'
import { confirm } from '../../controls/confirm'
import { snapToRange } from '../../controls/paramRange'
import { type Point, svgPoint } from '../../gestures/svgPoint'
import { useHeldPointer } from '../../gestures/useHeldPointer'
import { type GeqCurve, geqCurve } from '../shapes/graphicEq'
import {
  anchorAt,
  BASE,
  Drawing,
  fmtHz,
  GraphicPanel,
  LEFT,
  MIDDLE,
  PLOT_HEIGHT,
  PLOT_WIDTH,
  TOP,
  useColours,
} from './frame'
import type { DrawnEffect } from './useFxDrag'

const HALF = PLOT_HEIGHT / 2
/** A press on the plot draws once it has moved this far. */
const SWEEP_START = 4

/** The response through the bands of a graphic EQ: pulled band by band, or drawn with one stroke. */
export function GeqGraphic({ slot, values, spec }: DrawnEffect & { spec: FxModelSpec }) {
  const curve = useMemo(() => geqCurve(spec, values), [spec, values])
  const { bands, range, unit } = curve
  const colours = useColours()
  const places = bands.map(({ token, hz }) => `${token} ${hz}`).join()
  // Only the air band ever moves. What stands still is not drawn again for each step of a stroke.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the places tell all that is used of the curve
  const { keys, xs, hit } = useMemo(() => placed(slot, curve), [slot, places])
  // The right to one band is the right to all.
  const mayWrite = useCanWrite(keys[0] ?? NO_BAND)
  const isEditable = mayWrite && bands.length > 0

  const line = bands
    .map(({ gain }, i) => `${xs[i]?.toFixed(1)},${yOf(clamp(gain, -range, range), range).toFixed(1)}`)
    .join(' ')
  const scale = unit ? `±${range} ${unit}` : 'boost / cut (knob positions)'
  return (
    <GraphicPanel
      label="EQ response"
      caption={
        isEditable
          ? `${scale} · drag a band, or sweep across to draw a curve · double-click a band to flatten it`
          : scale
      }
      interactive={isEditable}
      action={
        isEditable && (
          <FlattenButton model={fxModelKey(slot)} keys={keys} disabled={bands.every(({ gain }) => gain === 0)} />
        )
      }
    >
      <Drawing isWide name={isEditable ? 'EQ response graph' : undefined}>
        {isEditable && <SweepSurface keys={keys} xs={xs} range={range} />}
        <g pointerEvents="none">
          <Scales fMin={curve.fMin} fMax={curve.fMax} range={range} />
          {bands.length > 1 && (
            <>
              <polygon points={`${line} ${xs.at(-1)},${MIDDLE} ${xs[0]},${MIDDLE}`} fill={colours.fill} />
              <polyline points={line} fill="none" stroke={colours.line} strokeWidth={2} />
            </>
          )}
        </g>
        {bands.map((band, i) => (
          <GeqBand
            key={band.token}
            param={keys[i] ?? NO_BAND}
            hz={band.hz}
            gain={band.gain}
            x={xs[i] ?? LEFT}
            range={range}
            unit={unit}
            hit={hit}
          />
        ))}
      </Drawing>
    </GraphicPanel>
  )
}

const NO_BAND: ParamKey = 'fx.0/'

function placed(slot: number, { bands, fMin, fMax }: GeqCurve) {
  const xs = bands.map(({ hz }) => xOfHz(hz, fMin, fMax))
  const narrowest = Math.min(28, ...xs.slice(1).map((x, i) => x - (xs[i] ?? 0)))
  return {
    keys: bands.map(({ token }) => paramKey(fxId(slot), fxParamPath(token))),
    xs,
    /** How far around a band a finger can hit it without hitting its neighbour. */
    hit: clamp(narrowest / 2, 5, 14),
  }
}

const xOfHz = (hz: number, fMin: number, fMax: number) => LEFT + freqToPos(hz, fMin, fMax) * PLOT_WIDTH
const yOf = (gain: number, range: number) => MIDDLE - (gain / range) * HALF
const gainAt = (y: number, range: number) => ((MIDDLE - y) / HALF) * range

interface FlattenButtonProps {
  model: ParamKey
  /** Of the bands. */
  keys: readonly ParamKey[]
  disabled: boolean
}

const FlattenButton = memo(({ model, keys, disabled }: FlattenButtonProps) => {
  const flatten = async () => {
    const isConfirmed = await confirm({
      title: 'Flatten every band?',
      message: `All ${keys.length} bands of this EQ go back to 0.`,
      confirmLabel: 'Flatten all',
      onDesk: true,
      about: [model, ...keys],
      destructive: true,
    })
    if (isConfirmed) {
      await consoleService.setMany(keys.filter((key) => getParam(key) !== 0).map((key) => ({ key, value: 0 })))
    }
  }
  return (
    <Button size="small" disabled={disabled} onClick={() => void flatten()}>
      Flatten all
    </Button>
  )
})

interface SweepSurfaceProps {
  /** Of the bands, from left to right. */
  keys: readonly ParamKey[]
  xs: readonly number[]
  range: number
}

interface Sweep {
  pressedAt: Point
  /** The bands as they stood then. */
  bands: Pick<SweepSurfaceProps, 'keys' | 'xs'>
  /** The band that the pointer passed last, the one under the press to begin with. */
  last: number
  state: 'pressed' | 'drawing' | 'refused'
}

/** Lies behind the bands: a stroke across it sets each band that it passes. */
const SweepSurface = memo(({ keys, xs, range }: SweepSurfaceProps) => {
  const touched = useRef<readonly ParamKey[]>(undefined)
  const letGo = () => {
    if (touched.current) consoleService.gesture.end(touched.current)
    touched.current = undefined
  }
  // The console would go on regarding the bands of an effect that went meanwhile as held.
  const letGoAtTheEnd = useEffectEvent(letGo)
  useEffect(() => () => letGoAtTheEnd(), [])

  function begin(sweep: Sweep, { x, y }: Point): void {
    if (Math.hypot(x - sweep.pressedAt.x, y - sweep.pressedAt.y) < SWEEP_START) return
    sweep.state = consoleService.gesture.begin(sweep.bands.keys) ? 'drawing' : 'refused'
    if (sweep.state === 'drawing') touched.current = sweep.bands.keys
  }

  const { handlers } = useHeldPointer<Sweep>({
    travel: 'both',
    press(event) {
      const pressedAt = drawingPoint(event)
      return { pressedAt, bands: { keys, xs }, last: nearest(xs, pressedAt.x), state: 'pressed' }
    },
    move(event, sweep) {
      const point = drawingPoint(event)
      if (sweep.state === 'pressed') begin(sweep, point)
      if (sweep.state !== 'drawing') return
      const { last } = sweep
      const now = nearest(sweep.bands.xs, point.x)
      sweep.last = now
      const gain = gainAt(point.y, range)
      const { descriptors } = useConsoleStore.getState()
      for (const param of sweep.bands.keys.slice(Math.min(last, now), Math.max(last, now) + 1)) {
        const allowed = descriptors[param]?.range
        if (allowed) consoleService.gesture.update(param, snapToRange(gain, allowed))
      }
    },
    release: letGo,
  })
  return (
    <rect
      x={LEFT}
      y={TOP}
      width={PLOT_WIDTH}
      height={PLOT_HEIGHT}
      fill="transparent"
      // As a block: browsers ignore touch-action on inline elements, and the page would scroll under the stroke.
      style={{ display: 'block', cursor: 'crosshair', touchAction: 'pan-x pan-y' }}
      {...handlers}
    />
  )
})

const drawingPoint = (event: PointerEvent): Point =>
  svgPoint((event.currentTarget as SVGGraphicsElement).ownerSVGElement, event)

/** Of two that are as near, the one on the left. */
const nearest = (places: readonly number[], x: number): number =>
  places.reduce((best, place, i) => (Math.abs(place - x) < Math.abs((places[best] ?? Infinity) - x) ? i : best), 0)

const Scales = memo(({ fMin, fMax, range }: Pick<GeqCurve, 'fMin' | 'fMax' | 'range'>) => {
  const { grid, text } = useColours()
  const x = (hz: number) => xOfHz(hz, fMin, fMax)
  const marks = [fMin, ...[100, 1000, 10_000].filter((hz) => hz > 2 * fMin && hz < fMax / 2), fMax]
  return (
    <>
      {marks.map((hz, i) => (
        <g key={hz}>
          <line x1={x(hz)} x2={x(hz)} y1={TOP} y2={BASE} stroke={grid} />
          <text x={x(hz)} y={154} textAnchor={anchorAt(i, marks.length)}>
            {fmtHz(hz)}
          </text>
        </g>
      ))}
      {[range, 0, -range].map((gain) => (
        <text key={gain} x={38} y={yOf(gain, range) + 3} textAnchor="end">
          {gain > 0 ? `+${gain}` : gain}
        </text>
      ))}
      <line x1={LEFT} x2={LEFT + PLOT_WIDTH} y1={MIDDLE} y2={MIDDLE} stroke={text} strokeOpacity={0.5} />
    </>
  )
})

interface GeqBandProps extends Pick<GeqCurve, 'range' | 'unit'> {
  param: ParamKey
  hz: number
  gain: number
  x: number
  /** The radius that a finger can hit. */
  hit: number
}

/** A stroke moves one band after the other: the rest is not drawn again. */
const GeqBand = memo(({ param, hz, gain, x, range, unit, hit }: GeqBandProps) => {
  const { line, paper } = useColours()
  const allowed = useConsoleStore(({ descriptors }) => descriptors[param]?.range)
  const canWrite = useCanWrite(param)
  const drag = useParamDrag(param, allowed ?? UNKNOWN)
  const y = yOf(clamp(gain, -range, range), range)
  if (!allowed || !canWrite) return <circle cx={x} cy={y} r={2.5} fill={line} />
  return (
    <DragHandle
      cx={x}
      cy={y}
      origin={{ x, y: yOf(gain, range) }}
      axis="y"
      label={`${fmtHz(hz)} Hz band handle`}
      value={gain}
      min={allowed.min}
      max={allowed.max}
      valueText={unit ? `${gain > 0 ? '+' : ''}${gain.toFixed(1)} ${unit}` : `${gain}`}
      color={line}
      background={paper}
      radius={3.5}
      hitRadius={hit}
      resetValue={0}
      drag={drag}
      onDrag={(point) => drag.set(gainAt(point.y, range))}
    />
  )
})

/** Stands in until the console tells the range: there is no handle before that. */
const UNKNOWN: ParamRange = { min: 0, max: 0, step: 0, scale: 'linear' }
