import { styled, useTheme } from '@mui/material/styles'
import { type KeyboardEvent, useMemo, useRef } from 'react'
import { FADER_MAX_DB, FADER_MIN_DB } from '../../../../shared/domain/params'
import { dbToFaderPos, formatDb } from '../../../../shared/utils/faderLaw'
import { themed } from '../../theme/themed'
import { useTravel } from '../gestures/useTravel'
import { DrawnCanvas } from './DrawnCanvas'
import { capDb, keyedDb } from './faderMoves'
import { BLEED_PX, CAP_PX, capLength, faderPicture, type Readout, readoutRoom } from './faderPicture'
import { useTypedNumber } from './useTypedNumber'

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
  /** Another one draws the fader anew: keep it while the level moves. */
  readout?: Readout | undefined
  /** How far to its right a press still takes the fader: over its meter, where fingers would hit the next strip's. */
  besidePx?: number | undefined
  /** How much of the pointer's movement the cap makes in fine mode. */
  fineRatio?: number | undefined
  /** Fine mode without Shift. */
  fine?: boolean | undefined
  /** What a double tap on the cap, or on its own place, sets, in dB. */
  resetValue?: number | undefined
  'aria-label': string
}

/** On a shorter fader the pointer goes farther than the cap: the smallest pull would make an in-ear jump by 14 dB. */
const LEAST_PULL_PX = 150

/** The one fader of the application. It shows the level that it is given and keeps none itself. */
export function Fader(props: FaderProps) {
  const { value, onChange, disabled = false, height = 280, width = 48, orientation = 'vertical' } = props
  const { fineRatio = 0.25, fine = false, resetValue = 0, showScale = true } = props
  const isUpright = orientation === 'vertical'
  const position = dbToFaderPos(value)

  const lengthPx = (control: Element) => control.getBoundingClientRect()[isUpright ? 'height' : 'width']

  const isInHand = useRef(false)
  const { held, handlers } = useTravel({
    disabled,
    axis: isUpright ? 'y' : 'x',
    atOnce: true,
    position,
    travelPx: (control) => Math.max(LEAST_PULL_PX, lengthPx(control) - CAP_PX),
    ratio: (pointer) => (fine || pointer.shiftKey ? fineRatio : 1),
    onMove(next) {
      const db = capDb(next)
      onChange(db)
      return dbToFaderPos(db)
    },
    onPress() {
      isInHand.current = true
      props.onPress?.()
    },
    onGestureStart: props.onGestureStart,
    onGestureEnd: props.onGestureEnd,
    onDoubleTap({ currentTarget, clientX, clientY }) {
      const box = currentTarget.getBoundingClientRect()
      const faderPx = lengthPx(currentTarget)
      const capPx = capLength(faderPx)
      const alongPx = (isUpright ? box.bottom - clientY : clientX - box.left) - capPx / 2
      const isNear = (place: number) => Math.abs(alongPx - place * (faderPx - capPx)) <= CAP_PX / 2
      // Whoever taps on -20 twice would get 0 dB.
      if (isNear(position) || isNear(dbToFaderPos(resetValue))) onChange(resetValue)
    },
  })

  // A key that is held pulls it like a finger: a cue that comes meanwhile is where it goes on from.
  const isKeyed = useRef(false)
  const letGo = () => {
    if (isKeyed.current) props.onGestureEnd?.()
    isKeyed.current = false
  }
  const isTyping = useTypedNumber()
  const onKeyDown = (event: KeyboardEvent) => {
    const { key } = event
    // Ctrl+0 and its like are the window's: it would be a bad surprise if zooming opened a channel.
    if (disabled || event.ctrlKey || event.metaKey || event.altKey) return
    if (isTyping(event)) return
    // Whoever has just pulled it by hand means the page, and would get +10 dB.
    if (isInHand.current && /^(?:Home|End|Page)/.test(key)) return
    const next = keyedDb(key, value, event.shiftKey)
    if (next === undefined) return
    event.preventDefault()
    if (!isKeyed.current && props.onGestureStart?.() === false) return
    isKeyed.current = true
    onChange(next)
  }

  const theme = useTheme()
  const breadthPx = Math.min(width - 8, 36)
  const { accent, readout } = props
  const draw = useMemo(
    () =>
      faderPicture({
        value,
        isUpright,
        showScale,
        isHeld: held,
        isDisabled: disabled,
        accent,
        breadthPx,
        readout,
        theme,
      }),
    [value, isUpright, showScale, held, disabled, accent, breadthPx, readout, theme],
  )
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
      onKeyUp={letGo}
      onBlur={() => {
        letGo()
        isInHand.current = false
      }}
      {...handlers}
    >
      {props.besidePx !== undefined && <span className="beside" style={{ right: -props.besidePx }} />}
      <DrawnCanvas draw={draw} bleedPx={BLEED_PX} belowPx={readoutRoom(readout)} />
    </Control>
  )
}

const Control = styled('div')(
  themed(({ theme: { palette, shape } }) => ({
    position: 'relative',
    flexShrink: 0,
    borderRadius: shape.borderRadius,
    cursor: 'grab',
    // A finger that swipes over it scrolls the page. It never zooms.
    touchAction: 'pan-x pan-y',
    outline: 'none',
    '&:focus-visible': { boxShadow: `0 0 0 2px ${palette.primary.main}` },
    '&[aria-disabled=true]': { cursor: 'not-allowed' },
    '& .beside': { position: 'absolute', inset: 0 },
  })),
)
