import { styled } from '@mui/material/styles'
import { type CSSProperties, type KeyboardEvent, memo } from 'react'
import { FADER_MAX_DB, FADER_MIN_DB } from '../../../shared/domain/params'
import { dbToFaderPos, formatDb } from '../../../shared/utils/faderLaw'
import { capDb, keyedDb } from './faderMoves'
import { useTravel } from './useTravel'

export interface FaderProps {
  /** In dB; the console's off is -144. */
  value: number
  onChange: (db: number) => void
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
  /** How much of the pointer's movement the cap makes in fine mode. */
  fineRatio?: number | undefined
  /** Fine mode without Shift. */
  fine?: boolean | undefined
  /** What a double tap sets, in dB. */
  resetValue?: number | undefined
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
    position,
    alongPx: (pointer) => (isUpright ? -pointer.clientY : pointer.clientX),
    travelPx(control) {
      const box = control.getBoundingClientRect()
      return Math.max(MIN_TRAVEL_PX, (isUpright ? box.height : box.width) - CAP_PX)
    },
    ratio: (pointer) => (fine || pointer.shiftKey ? fineRatio : 1),
    onMove: (next) => onChange(capDb(next)),
    onGestureStart: props.onGestureStart,
    onGestureEnd: props.onGestureEnd,
    onDoubleTap: () => onChange(resetValue),
    refusedPressIsTap: true,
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
      style={{ ...(isUpright ? { height, width } : { height: width, width: height }), ...shift(isUpright, position) }}
      onKeyDown={onKeyDown}
      {...handlers}
    >
      <Groove data-orientation={orientation} />
      {isUpright && showScale && <Scale />}
      <Carriage data-orientation={orientation}>
        <Cap
          data-orientation={orientation}
          data-held={held}
          style={{ [isUpright ? 'width' : 'height']: breadth, color: props.accent }}
        />
      </Carriage>
    </Control>
  )
}

/** Where along the travel the cap stands, for the style sheets of the parts: nothing else changes in a move. */
const shift = (isUpright: boolean, position: number) =>
  ({ '--cap': isUpright ? 1 - position : position }) as CSSProperties

/** From the control's edge to the middle of a cap at this part of the travel. */
const alongTravel = (part: number | string) => `calc(${CAP_PX / 2}px + (100% - ${CAP_PX}px) * ${part})`

const Scale = memo(() => (
  <Marks aria-hidden>
    {SCALE.map((db) => (
      <span key={db} data-db={db} style={{ top: alongTravel(1 - dbToFaderPos(db)) }}>
        {db > 0 ? `+${db}` : db}
      </span>
    ))}
  </Marks>
))

const Control = styled('div')(({ theme }) => ({
  position: 'relative',
  flexShrink: 0,
  borderRadius: theme.shape.borderRadius,
  cursor: 'grab',
  // The page neither scrolls nor zooms under a finger that moves a level.
  touchAction: 'none',
  outline: 'none',
  '&:focus-visible': { boxShadow: `0 0 0 2px ${theme.palette.primary.main}` },
  '&[aria-disabled=true]': { cursor: 'not-allowed', opacity: 0.5 },
}))

const Groove = styled('div')(({ theme }) => ({
  position: 'absolute',
  boxSizing: 'border-box',
  background: theme.palette.background.default,
  border: `1px solid ${theme.palette.divider}`,
  borderRadius: 2,
  '&[data-orientation=vertical]': { top: CAP_PX / 2, bottom: CAP_PX / 2, left: 'calc(50% - 2px)', width: 4 },
  '&[data-orientation=horizontal]': { left: CAP_PX / 2, right: CAP_PX / 2, top: 'calc(50% - 2px)', height: 4 },
}))

const fromCap = (px: number) => `calc(${alongTravel('var(--cap)')} + ${px}px)`

const Marks = styled('div')(({ theme }) => ({
  position: 'absolute',
  inset: 0,
  font: '9px/1 var(--cv-mono)',
  color: theme.palette.text.secondary,
  pointerEvents: 'none',
  '& span': { position: 'absolute', right: 0, transform: 'translateY(-50%)' },
  // The cap would leave half of the marks beside it, and half of "+10" reads "0".
  maskImage: `linear-gradient(#000 ${fromCap(-25)}, #0000 ${fromCap(-22)}, #0000 ${fromCap(22)}, #000 ${fromCap(25)})`,
  // On a short fader the marks would run into each other.
  containerType: 'size',
  '@container (height < 190px)': { '& [data-db="-40"]': { display: 'none' } },
  '@container (height < 130px)': { '& span': { display: 'none' } },
}))

/** As long as the travel, so that moving it by per cent of itself needs no layout. */
const Carriage = styled('div')({
  position: 'absolute',
  inset: 0,
  pointerEvents: 'none',
  '&[data-orientation=vertical]': { bottom: CAP_PX, transform: 'translateY(calc(100% * var(--cap)))' },
  '&[data-orientation=horizontal]': { right: CAP_PX, transform: 'translateX(calc(100% * var(--cap)))' },
})

const CAP_SHADES = '#5b626b 0%, #41474f 7%, #2f343a 44%, #1d2024 50%, #34393f 56%, #23272b 93%, #15171a 100%'

const Cap = styled('div')(({ theme }) => ({
  position: 'absolute',
  boxSizing: 'border-box',
  border: '1px solid #0b0d0f',
  borderRadius: 4,
  boxShadow: '0 2px 5px rgb(0 0 0 / 45%)',
  // The cap is dark in every theme, so its line is a light colour of each.
  color: theme.palette.mode === 'dark' ? theme.palette.text.primary : theme.palette.background.paper,
  '&[data-held=true]': {
    borderColor: theme.palette.primary.main,
    boxShadow: `0 0 10px ${theme.palette.primary.main}`,
  },
  '&::after': { content: '""', position: 'absolute', background: 'currentColor', borderRadius: 1 },
  '&[data-orientation=vertical]': {
    height: CAP_PX,
    left: '50%',
    transform: 'translateX(-50%)',
    background: `linear-gradient(to bottom, ${CAP_SHADES})`,
    '&::after': { left: 3, right: 3, top: 'calc(50% - 1.5px)', height: 3 },
  },
  '&[data-orientation=horizontal]': {
    width: 20,
    left: (CAP_PX - 20) / 2,
    top: '50%',
    transform: 'translateY(-50%)',
    background: `linear-gradient(to right, ${CAP_SHADES})`,
    '&::after': { top: 3, bottom: 3, left: 'calc(50% - 1.5px)', width: 3 },
  },
}))
