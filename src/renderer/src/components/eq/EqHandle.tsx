import { styled, useTheme } from '@mui/material/styles'
import { useForkRef } from '@mui/material/utils'
import { type KeyboardEvent, useEffect, useEffectEvent } from 'react'
import { formatDb, formatFreq } from '../../../../shared/utils/faderLaw'
import { useTypedNumber } from '../controls/useTypedNumber'
import type { Point } from '../gestures/svgPoint'
import { useHeldPointer } from '../gestures/useHeldPointer'
import { type Press, pressOf, useTaps } from '../gestures/useTaps'
import { useWheel } from '../gestures/useWheel'
import { beganElsewhere } from '../gestures/wheelTurns'
import type { EqGraphActions, EqGraphBand } from './eqBand'
import {
  type BandPull,
  beginBandPull,
  continueBandPull,
  dragRatios,
  type EqLimits,
  hasGain,
  keyedEdit,
  pointOf,
  wheeledEdit,
} from './eqEdits'
import { type EqHand, letGo, takeHold } from './eqHand'
import type { EqPlot } from './eqPlot'
import { HANDLE_PX, type HandlePlace } from './handlePlaces'

interface EqHandleProps {
  band: EqGraphBand
  plot: EqPlot
  place: HandlePlace
  limits: EqLimits
  selected: boolean
  disabled: boolean
  /** All pointers that are on a band of this graph, by the band's id. */
  hands: Map<string, EqHand>
  actions: EqGraphActions
}

interface Grip extends EqHand {
  press: Press
  /** Where the pointer is on the screen. */
  point: Point
  pull?: BandPull
}

/** One band on the EQ graph, to be dragged, pinched, turned with the wheel and moved with keys. */
export function EqHandle({ band, plot, place, limits, selected, disabled, hands, actions }: EqHandleProps) {
  const { background } = useTheme().wing.meter
  const taps = useTaps('both')
  const { id, color } = band

  const { held, handlers } = useHeldPointer<Grip>({
    travel: 'both',
    press(event) {
      // A third finger must not move what two others pinch.
      if (disabled || hands.has(id)) return undefined
      if (event.altKey) keepMenuClosed()
      const hand = { id, pointerId: event.pointerId, isPulling: false, point: pointOf(event), press: pressOf(event) }
      hands.set(id, hand)
      return hand
    },

    pull: (_, hand) => takeHold(hand, actions),

    move(event, hand) {
      const point = pointOf(event)
      if (disabled || (point.x === hand.point.x && point.y === hand.point.y)) return
      if (event.altKey) keepMenuClosed()
      const from = hand.point
      hand.point = point
      const ratios = dragRatios(band, event)
      const at = event.timeStamp
      hand.pull ??= beginBandPull(band, from, ratios, limits, at)
      actions.onGestureChange(id, continueBandPull(hand.pull, band, point, ratios, limits, plot, at))
    },

    release(event, { press, isPulling }) {
      letGo(hands, id, actions)
      if (taps.isSecond(event, press, isPulling) && hasGain(band)) actions.onCommit(id, { gain: 0 })
    },
  })

  // A band that goes while it is held would stay held for the console.
  const letGoAtTheEnd = useEffectEvent(() => letGo(hands, id, actions))
  useEffect(() => () => letGoAtTheEnd(), [])

  const wheel = useWheel<HTMLDivElement>((event) => {
    const patch = disabled || beganElsewhere(event) ? undefined : wheeledEdit(band, event.deltaY, limits)
    if (!patch) return
    event.preventDefault()
    actions.onCommit(id, patch)
  })

  const isTyping = useTypedNumber()
  const onKeyDown = (event: KeyboardEvent) => {
    if (disabled || event.ctrlKey || event.metaKey || event.altKey || isTyping(event)) return
    const patch = keyedEdit(band, event.key, event.shiftKey, limits)
    if (!patch) return
    event.preventDefault()
    actions.onCommit(id, patch)
  }

  const x = place.x - HANDLE_PX / 2
  const y = place.y - HANDLE_PX / 2
  return (
    <Handle
      role="button"
      aria-roledescription="EQ band handle"
      aria-label={spokenBand(band)}
      aria-pressed={selected}
      aria-disabled={disabled}
      tabIndex={disabled ? undefined : 0}
      // By depth and not by order: moving the element would drop the pointer that holds it, and the focus.
      style={{ transform: `translate(${x}px, ${y}px)`, zIndex: selected ? 2 : Number(hasGain(band)) }}
      onFocus={() => actions.onSelect?.(id)}
      onKeyDown={onKeyDown}
      {...handlers}
      ref={useForkRef(handlers.ref, wheel)}
      onPointerDown={(event) => {
        actions.onSelect?.(id)
        handlers.onPointerDown(event)
      }}
    >
      <svg viewBox="-22 -22 44 44" aria-hidden fill="none" strokeWidth={2}>
        {place.asidePx !== 0 && <line y2={-place.asidePx} stroke={color} />}
        {(selected || held) && <circle r={16} stroke={color} strokeOpacity={0.6} />}
        {/* No curve runs through the label of a handle that is translucent. */}
        <circle r={11} fill={background} />
        <circle
          r={11}
          stroke={color}
          fill={band.active ? color : 'none'}
          fillOpacity={0.95}
          opacity={nodeOpacity(band, disabled)}
        />
        <text fill={band.active ? '#000' : color} textAnchor="middle" dominantBaseline="central">
          {band.label}
        </text>
      </svg>
    </Handle>
  )
}

/** On a PC, Alt opens the window's hidden menu when it is let go, and the menu takes the keys: not after a drag. */
function keepMenuClosed(): void {
  addEventListener('keyup', refuseAlt)
}

function refuseAlt(event: globalThis.KeyboardEvent): void {
  if (event.key !== 'Alt') return
  event.preventDefault()
  removeEventListener('keyup', refuseAlt)
}

function nodeOpacity({ active }: EqGraphBand, disabled: boolean): number {
  if (disabled) return 0.5
  return active ? 1 : 0.7
}

function spokenBand(band: EqGraphBand): string {
  const gain = hasGain(band) ? `, ${formatDb(band.gain)} dB` : ''
  const q = band.fixedQ ? '' : `, Q ${band.q.toFixed(2)}`
  return `${band.name}: ${formatFreq(band.freq)} Hz${gain}${q}`
}

const Handle = styled('div')(({ theme }) => ({
  position: 'absolute',
  top: 0,
  left: 0,
  width: HANDLE_PX,
  height: HANDLE_PX,
  // Round for the pointer too, so that neighbours stay within reach.
  borderRadius: '50%',
  cursor: 'grab',
  touchAction: 'pan-x pan-y',
  outline: 'none',
  '&[aria-disabled=true]': { cursor: 'default' },
  '&:focus-visible': { filter: `drop-shadow(0 0 5px ${theme.palette.primary.main})` },
  '& svg': { display: 'block', overflow: 'visible' },
  '& text': { font: `700 10px ${theme.typography.fontFamily}` },
}))
