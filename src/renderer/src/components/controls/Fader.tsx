import { styled } from '@mui/material/styles'
import { useForkRef } from '@mui/material/utils'
import type { KeyboardEvent, Ref } from 'react'
import { FADER_MAX_DB, FADER_MIN_DB } from '../../../../shared/domain/params'
import { dbToFaderPos, formatDb } from '../../../../shared/utils/faderLaw'
import { themed } from '../../theme/themed'
import { useTravel } from '../gestures/useTravel'
import { capDb, keyedDb } from './faderMoves'

export interface FaderProps {
  /** In dB; the console's off is -144. */
  value: number
  onChange: (db: number) => void
  /** Comes before it is known whether the press becomes a drag. */
  onPress?: (() => void) | undefined
  /** False refuses the drag. */
  onGestureStart?: (() => unknown) | undefined
  onGestureEnd?: (() => void) | undefined
  disabled?: boolean | undefined
  /** Along the travel: pixels, or any CSS length. */
  height?: number | string | undefined
  /** Across the travel, in pixels. */
  width?: number | undefined
  orientation?: 'vertical' | 'horizontal' | undefined
  /** The colour of the line across the cap. */
  accent?: string | undefined
  /** Vertical faders only. */
  showScale?: boolean | undefined
  /** How far to its right a press still means it: over its meter. A finger would get the next strip's fader there. */
  besidePx?: number | undefined
  /** How much of the pointer's movement the cap makes in fine mode. */
  fineRatio?: number | undefined
  /** Fine mode without Shift. */
  fine?: boolean | undefined
  /** What a double tap sets, in dB. */
  resetValue?: number | undefined
  ref?: Ref<HTMLDivElement> | undefined
  'aria-label': string
}

const SCALE = [10, 5, 0, -5, -10, -20, -30, -40, -60]
const CAP_PX = 44
const MIN_TRAVEL_PX = 24

/** The one fader of the application. It shows the level that it is given and keeps none itself. */
export function Fader(props: FaderProps) {
  const { value, onChange, disabled = false, height = 280, width = 48, orientation = 'vertical' } = props
  const { fineRatio = 0.25, fine = false, resetValue = 0, showScale = true } = props
  const isUpright = orientation === 'vertical'
  const position = dbToFaderPos(value)

  const { held, handlers } = useTravel({
    disabled,
    axis: isUpright ? 'y' : 'x',
    position,
    travelPx(control) {
      const box = control.getBoundingClientRect()
      return Math.max(MIN_TRAVEL_PX, (isUpright ? box.height : box.width) - CAP_PX)
    },
    ratio: (pointer) => (fine || pointer.shiftKey ? fineRatio : 1),
    onMove(next) {
      const db = capDb(next)
      onChange(db)
      return dbToFaderPos(db)
    },
    onPress: props.onPress,
    onGestureStart: props.onGestureStart,
    onGestureEnd: props.onGestureEnd,
    onDoubleTap: () => onChange(resetValue),
  })

  const onKeyDown = (event: KeyboardEvent) => {
    // Ctrl+0 and its like are the window's: it would be a bad surprise if zooming opened a channel.
    if (disabled || event.ctrlKey || event.metaKey || event.altKey) return
    const next = keyedDb(event.key, value, event.shiftKey)
    if (next === undefined) return
    event.preventDefault()
    onChange(next)
  }

  const breadth = Math.min(width - 8, 36)
  const percent = position * 100
  return (
    <Control
      role="slider"
      aria-label={props['aria-label']}
      aria-orientation={orientation}
      aria-valuemin={FADER_MIN_DB}
      aria-valuemax={FADER_MAX_DB}
      aria-valuenow={value}
      aria-valuetext={`${formatDb(value)} dB`}
      aria-disabled={disabled}
      tabIndex={disabled ? -1 : 0}
      style={isUpright ? { height, width } : { height: width, width: height }}
      onKeyDown={onKeyDown}
      {...handlers}
      ref={useForkRef(handlers.ref, props.ref)}
    >
      {props.besidePx && <span className="beside" style={{ right: -props.besidePx }} />}
      <div className="groove" />
      {isUpright && showScale && (
        <div
          className="scale"
          aria-hidden
          data-hidden={typeof height === 'number' ? hiddenMarks(position, height) : undefined}
        >
          {MARKS}
        </div>
      )}
      <div
        className="carriage"
        style={{ transform: isUpright ? `translateY(${100 - percent}%)` : `translateX(${percent}%)` }}
      >
        <div
          className="cap"
          data-held={held}
          style={{ [isUpright ? 'width' : 'height']: breadth, color: props.accent }}
        />
      </div>
    </Control>
  )
}

const MARKS = SCALE.map((db) => (
  <span key={db} data-db={db} style={{ top: `calc(${CAP_PX / 2}px + (100% - ${CAP_PX}px) * ${1 - dbToFaderPos(db)})` }}>
    {db > 0 ? `+${db}` : db}
  </span>
))

/** On a short fader the marks would run into each other. */
const SHORT_PX = { notAll: 190, none: 130 }

/** The cap would leave half of the marks beside it, and half of "+10" reads "0". */
function hiddenMarks(position: number, heightPx: number): string {
  if (heightPx < SHORT_PX.none) return SCALE.join(' ')
  const isUnderCap = (db: number) => Math.abs(dbToFaderPos(db) - position) * (heightPx - CAP_PX) < CAP_PX / 2 + 3
  return SCALE.filter((db) => isUnderCap(db) || (db === -40 && heightPx < SHORT_PX.notAll)).join(' ')
}

const CAP_SHADES = '#5b626b 0%, #41474f 7%, #2f343a 44%, #1d2024 50%, #34393f 56%, #23272b 93%, #15171a 100%'

// One style sheet for all parts, and moves that change nothing but two parts' own style: a scene moves fifty at once.
const Control = styled('div')(
  themed(({ theme: { palette, shape } }) => ({
    position: 'relative',
    flexShrink: 0,
    borderRadius: shape.borderRadius,
    cursor: 'grab',
    // A finger that swipes over it scrolls the page. It never zooms.
    touchAction: 'pan-x pan-y',
    outline: 'none',
    // A moving cap repaints its own fader, not the page.
    contain: 'layout',
    '&:focus-visible': { boxShadow: `0 0 0 2px ${palette.primary.main}` },
    '&[aria-disabled=true]': { cursor: 'not-allowed', opacity: 0.5 },
    '& .beside': { position: 'absolute', inset: 0 },
    '& div': { position: 'absolute', boxSizing: 'border-box', pointerEvents: 'none' },

    '& .groove': { background: palette.background.default, border: `1px solid ${palette.divider}`, borderRadius: 2 },
    '&[aria-orientation=vertical] .groove': { inset: `${CAP_PX / 2}px calc(50% - 2px)` },
    '&[aria-orientation=horizontal] .groove': { inset: `calc(50% - 2px) ${CAP_PX / 2}px` },

    '& .scale': {
      inset: 0,
      // Centres each mark on its place. A transform would make it a layer of its own, sorted anew at every move.
      font: '9px/0 var(--cv-mono)',
      color: palette.text.secondary,
      [SCALE.map((db) => `&[data-hidden~="${db}"] [data-db="${db}"]`).join()]: { visibility: 'hidden' },
      '& span': { position: 'absolute', right: 0 },
      // Asking for the height costs a layout of its own for each fader of a mixer, where the height is known.
      '&:not([data-hidden])': { containerType: 'size' },
      [`@container (height < ${SHORT_PX.notAll}px)`]: { '&:not([data-hidden]) [data-db="-40"]': { display: 'none' } },
      [`@container (height < ${SHORT_PX.none}px)`]: { '&:not([data-hidden]) span': { display: 'none' } },
      '@supports not (container-type: size)': { '&:not([data-hidden]) [data-db="-40"]': { display: 'none' } },
    },

    // As long as the travel, so that moving it by per cent of itself needs no layout.
    '&[aria-orientation=vertical] .carriage': { inset: `0 0 ${CAP_PX}px` },
    '&[aria-orientation=horizontal] .carriage': { inset: `0 ${CAP_PX}px 0 0` },

    '& .cap': {
      border: '1px solid #0b0d0f',
      borderRadius: 4,
      boxShadow: '0 2px 5px rgb(0 0 0 / 45%)',
      // The cap is dark in every theme, so its line is a light colour of each.
      color: palette.mode === 'dark' ? palette.text.primary : palette.background.paper,
      '&[data-held=true]': { borderColor: palette.primary.main, boxShadow: `0 0 10px ${palette.primary.main}` },
      '&::after': { content: '""', position: 'absolute', background: 'currentColor', borderRadius: 1 },
    },
    '&[aria-orientation=vertical] .cap': {
      height: CAP_PX,
      inset: '0 0 auto',
      margin: 'auto',
      background: `linear-gradient(to bottom, ${CAP_SHADES})`,
      '&::after': { inset: 'calc(50% - 1.5px) 3px' },
    },
    '&[aria-orientation=horizontal] .cap': {
      width: 20,
      inset: `0 auto 0 ${(CAP_PX - 20) / 2}px`,
      margin: 'auto',
      background: `linear-gradient(to right, ${CAP_SHADES})`,
      '&::after': { inset: '3px calc(50% - 1.5px)' },
    },
  })),
)
