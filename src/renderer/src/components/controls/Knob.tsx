import { styled } from '@mui/material/styles'
import { useForkRef } from '@mui/material/utils'
import type { ParamRange } from '../../../../shared/domain/params'
import { themed } from '../../theme/themed'
import { LONG_REST_MS } from '../gestures/readMovement'
import { useTravel } from '../gestures/useTravel'
import { ControlColumn, Reading } from './ControlColumn'
import { HardwareKnobFace, hardwareBoxPx } from './HardwareKnobFace'
import { KnobFace } from './KnobFace'
import { normToValue, shownNorm } from './paramRange'
import { useNudges } from './useNudges'

export interface KnobProps {
  /** Stands under the knob. */
  label: string
  value: number
  range: ParamRange
  onChange: (value: number) => void
  /** Comes before it is known whether the press becomes a drag. */
  onPress?: (() => void) | undefined
  /** False refuses the drag. */
  onGestureStart?: (() => unknown) | undefined
  onGestureEnd?: (() => void) | undefined
  /** The value as the engineer reads it. */
  format?: ((value: number) => string) | undefined
  disabled?: boolean | undefined
  /** The knob's diameter in pixels. */
  size?: number | undefined
  /** What a double tap sets. */
  defaultValue?: number | undefined
  /** The arc starts at the top: for values around 0. */
  bipolar?: boolean | undefined
  /** A finger turns it sideways too, and at once: up and down it has to rest first where the page scrolls. */
  sideways?: boolean | undefined
  /** The look of a device's front panel, with texts printed evenly round the travel. */
  hardware?: { cap: string; scale?: readonly string[] } | undefined
}

const FULL_TRAVEL_PX = 200

const oneDecimal = (value: number) => value.toFixed(1)

/** The one knob of the application. It shows the value that it is given and keeps none itself. */
export function Knob(props: KnobProps) {
  const { label, value, range, onChange, format = oneDecimal, disabled = false, size = 56, hardware } = props
  const { defaultValue } = props
  const position = shownNorm(value, range)
  const boxPx = hardware ? hardwareBoxPx(size, hardware.scale) : size

  const { handlers } = useTravel({
    disabled,
    axis: props.sideways ? 'turn' : 'y',
    restMs: LONG_REST_MS,
    position,
    travelPx: () => FULL_TRAVEL_PX,
    ratio: (pointer) => (pointer.shiftKey ? 0.25 : 1),
    onMove(next) {
      const turned = normToValue(next, range)
      onChange(turned)
      return shownNorm(turned, range)
    },
    onPress: props.onPress,
    onGestureStart: props.onGestureStart,
    onGestureEnd: props.onGestureEnd,
    onDoubleTap: defaultValue === undefined ? undefined : () => onChange(defaultValue),
  })

  const { wheelRef, onKeyDown } = useNudges<HTMLDivElement>({ value, range, disabled, onChange })
  const dial = useForkRef(handlers.ref, wheelRef)

  return (
    <ControlColumn style={{ width: hardware ? boxPx : boxPx + 16 }} aria-disabled={disabled}>
      <Dial
        role="slider"
        aria-label={label}
        aria-valuemin={range.min}
        aria-valuemax={range.max}
        aria-valuenow={value}
        aria-valuetext={format(value)}
        aria-disabled={disabled}
        tabIndex={disabled ? -1 : 0}
        // The print leaves room in the middle below the knob, where the reading stands.
        style={{ width: boxPx, height: boxPx, marginBottom: hardware?.scale ? -10 : 0 }}
        onKeyDown={onKeyDown}
        {...handlers}
        ref={dial}
      >
        {hardware ? (
          <HardwareKnobFace size={size} position={position} zeroAt={shownNorm(0, range)} {...hardware} />
        ) : (
          <KnobFace size={size} position={position} bipolar={props.bipolar ?? false} />
        )}
      </Dial>
      <Reading value={format(value)} label={label} />
    </ControlColumn>
  )
}

const Dial = styled('div')(
  themed(({ theme }) => ({
    cursor: 'ns-resize',
    touchAction: 'pan-x pan-y',
    outline: 'none',
    '&[aria-disabled=true]': { cursor: 'default' },
    '&:focus-visible': { filter: `drop-shadow(0 0 5px ${theme.palette.primary.main})` },
    '& svg': { display: 'block' },
  })),
)
