import Button from '@mui/material/Button'
import { memo, type PointerEvent, useEffect, useEffectEvent, useMemo, useRef } from 'react'
import { fxId } from '../../../../../shared/domain/entities'
import { fxParamPath, type ParamKey, type ParamRange, paramKey } from '../../../../../shared/domain/params'
import type { FxModelSpec } from '../../../../../shared/fx/records'
import { clamp, freqToPos } from '../../../../../shared/utils/faderLaw'
import { consoleService } from '../../../services/consoleService'
import { useConsoleStore } from '../../../state/consoleStore'
import { useCanWrite } from '../../../state/selectors'
import { DragHandle } from '../../bound/DragHandle'
import { useParamDrag } from '../../bound/useParamDrag'
import { confirm } from '../../controls/confirm'
import { snapToRange } from '../../controls/paramRange'
import { type Point, svgPoint } from '../../gestures/svgPoint'
import { useHeldPointer } from '../../gestures/useHeldPointer'
import { type GeqBandPoint, type GeqCurve, geqCurve } from '../shapes/graphicEq'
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
  const keyOf = ({ token }: GeqBandPoint) => paramKey(fxId(slot), fxParamPath(token))
  // The right to one band is the right to all.
  const mayWrite = useCanWrite(paramKey(fxId(slot), fxParamPath(bands[0]?.token ?? '')))
  const isEditable = mayWrite && bands.length > 0

  const x = (hz: number) => LEFT + freqToPos(hz, curve.fMin, curve.fMax) * PLOT_WIDTH
  const y = (gain: number) => MIDDLE - (clamp(gain, -range, range) / range) * HALF
  const xs = bands.map(({ hz }) => x(hz))
  const narrowest = Math.min(28, ...xs.slice(1).map((place, i) => place - (xs[i] ?? 0)))
  const line = bands.map(({ gain }, i) => `${xs[i]?.toFixed(1)},${y(gain).toFixed(1)}`).join(' ')

  const flatten = async () => {
    const isConfirmed = await confirm({
      title: 'Flatten every band?',
      message: `All ${bands.length} bands of this EQ go back to 0.`,
      confirmLabel: 'Flatten all',
      destructive: true,
    })
    if (!isConfirmed) return
    const raised = bands.filter(({ gain }) => gain !== 0)
    await consoleService.setMany(raised.map((band) => ({ key: keyOf(band), value: 0 })))
  }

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
          <Button size="small" disabled={bands.every(({ gain }) => gain === 0)} onClick={() => void flatten()}>
            Flatten all
          </Button>
        )
      }
    >
      <Drawing name={isEditable ? 'EQ response graph' : undefined}>
        {isEditable && <SweepSurface keys={bands.map(keyOf)} xs={xs} range={range} />}
        <g pointerEvents="none">
          <Scales curve={curve} x={x} />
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
            param={keyOf(band)}
            hz={band.hz}
            gain={band.gain}
            x={xs[i] ?? LEFT}
            range={range}
            unit={unit}
            hit={clamp(narrowest / 2, 5, 14)}
          />
        ))}
      </Drawing>
    </GraphicPanel>
  )
}

const gainAt = (y: number, range: number) => ((MIDDLE - y) / HALF) * range

interface Sweep {
  pressedAt: Point
  /** The bands as they stood then, from left to right. */
  keys: readonly ParamKey[]
  xs: readonly number[]
  /** The band that was drawn last; none until the pointer has moved. */
  last?: number
  isRefused?: boolean
}

/** Lies behind the bands: a stroke across it sets each band that it passes. */
function SweepSurface({ keys, xs, range }: { keys: readonly ParamKey[]; xs: readonly number[]; range: number }) {
  const touched = useRef<readonly ParamKey[]>(undefined)
  const letGo = () => {
    if (touched.current) consoleService.gesture.end(touched.current)
    touched.current = undefined
  }
  // The console would go on regarding the bands of an effect that went meanwhile as held.
  const letGoAtTheEnd = useEffectEvent(letGo)
  useEffect(() => () => letGoAtTheEnd(), [])

  function begin(sweep: Sweep, { x, y }: Point): boolean {
    if (sweep.isRefused || Math.hypot(x - sweep.pressedAt.x, y - sweep.pressedAt.y) < SWEEP_START) return false
    sweep.isRefused = !consoleService.gesture.begin(sweep.keys)
    if (!sweep.isRefused) touched.current = sweep.keys
    return !sweep.isRefused
  }

  const { handlers } = useHeldPointer<Sweep>({
    press: (event) => ({ pressedAt: drawingPoint(event), keys, xs }),
    move(event, sweep) {
      const point = drawingPoint(event)
      if (sweep.last === undefined && !begin(sweep, point)) return
      const now = nearest(sweep.xs, point.x)
      const last = sweep.last ?? now
      sweep.last = now
      const gain = gainAt(point.y, range)
      const { descriptors } = useConsoleStore.getState()
      for (const param of sweep.keys.slice(Math.min(last, now), Math.max(last, now) + 1)) {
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
      style={{ cursor: 'crosshair', touchAction: 'none' }}
      {...handlers}
    />
  )
}

const drawingPoint = (event: PointerEvent): Point =>
  svgPoint((event.currentTarget as SVGGraphicsElement).ownerSVGElement, event)

/** Of two that are as near, the one on the left. */
const nearest = (places: readonly number[], x: number): number =>
  places.reduce((best, place, i) => (Math.abs(place - x) < Math.abs((places[best] ?? Infinity) - x) ? i : best), 0)

function Scales({ curve, x }: { curve: GeqCurve; x: (hz: number) => number }) {
  const { grid, text } = useColours()
  const { fMin, fMax, range } = curve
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
        <text key={gain} x={38} y={MIDDLE - (gain / range) * HALF + 3} textAnchor="end">
          {gain > 0 ? `+${gain}` : gain}
        </text>
      ))}
      <line x1={LEFT} x2={LEFT + PLOT_WIDTH} y1={MIDDLE} y2={MIDDLE} stroke={text} strokeOpacity={0.5} />
    </>
  )
}

interface GeqBandProps extends Pick<GeqCurve, 'range' | 'unit'> {
  param: ParamKey
  hz: number
  gain: number
  x: number
  /** How far around it a finger can hit it without hitting its neighbour. */
  hit: number
}

/** A stroke moves one band after the other: the rest is not drawn again. */
const GeqBand = memo(({ param, hz, gain, x, range, unit, hit }: GeqBandProps) => {
  const { line, paper } = useColours()
  const allowed = useConsoleStore(({ descriptors }) => descriptors[param]?.range)
  const canWrite = useCanWrite(param)
  const drag = useParamDrag(param, allowed ?? UNKNOWN)
  const y = MIDDLE - (clamp(gain, -range, range) / range) * HALF
  if (!allowed || !canWrite) return <circle cx={x} cy={y} r={2.5} fill={line} />
  return (
    <DragHandle
      cx={x}
      cy={y}
      origin={{ x, y: MIDDLE - (gain / range) * HALF }}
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
