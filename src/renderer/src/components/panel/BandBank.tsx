/*
 * Shows the bands of a graphic EQ as a row of vertical faders, bound to the parameters of an
 * effect slot. `isBandParam` picks the bands by unit and token, and `isBandBank` uses it to tell
 * whether a model has enough of them. `BandBank` measures its room and hands the least width of a
 * fader down as a CSS variable. In each fader, drags, wheel, keys and double taps all end in the
 * same `onChange`, and the position drawn comes from the parameter's value.
 */
import { styled } from '@mui/material/styles'
import { useForkRef } from '@mui/material/utils'
import { fxId } from '../../../../shared/domain/entities'
import { fxParamPath, type ParamKey, type ParamRange, paramKey } from '../../../../shared/domain/params'
import type { FxParamSpec } from '../../../../shared/fx/records'
import { useCanWrite, useNumber } from '../../state/selectors'
import { fmt } from '../bound/fmt'
import { useGestureHandlers } from '../bound/useGestureHandlers'
import { ControlColumn } from '../controls/ControlColumn'
import { normToValue, shownNorm } from '../controls/paramRange'
import { useNudges } from '../controls/useNudges'
import { useElementSize } from '../gestures/useElementSize'
import { useTravel } from '../gestures/useTravel'

/** "20", "400", "1k6": the token of a band names its frequency. */
export const isBandParam = ({ kind, unit, token }: FxParamSpec): boolean =>
  kind === 'linear' && unit === 'dB' && /^\d+(k\d*)?$/.test(token)

/** Whether a model is a graphic EQ, whose bands stand side by side instead of on its front panel. */
export const isBandBank = (params: readonly FxParamSpec[]): boolean => params.filter(isBandParam).length >= 6

interface BandBankProps {
  slot: number
  params: readonly FxParamSpec[]
}

/** The faders of a graphic EQ in an effect slot. */
export function BandBank({ slot, params }: BandBankProps) {
  const [ref, { width }] = useElementSize<HTMLDivElement>()
  const bands = params.filter(isBandParam)
  return (
    <Bank
      ref={ref}
      role="group"
      aria-label="EQ bands"
      style={{ ['--band' as string]: `${bandPx(width - 8, bands.length)}px` }}
    >
      {bands.map((spec) => {
        // The key holds the slot as well as the band, so another slot gets new sliders and no drag
        // carries over.
        const param = paramKey(fxId(slot), fxParamPath(spec.token))
        return <BandSlider key={param} param={param} spec={spec} />
      })}
    </Bank>
  )
}

/** As narrow as a finger can do with. Where not all fit, half of one at the edge says that there are more. */
function bandPx(roomPx: number, count: number): number {
  // 300 pixels hold 8.8 bands of 34. Eight bands fit and keep 34 as their least width; for 31 the
  // room is divided by 8.5, which gives 35.3 and leaves the ninth cut in half.
  const fitting = roomPx / NARROWEST_PX
  return fitting >= count ? NARROWEST_PX : roomPx / (Math.floor(fitting - 0.5) + 0.5)
}

const NARROWEST_PX = 34

/**
 * The way of the thumb's upper edge. The groove is longer by the thumb's height, so that the thumb
 * stays inside at both ends.
 */
const TRAVEL_PX = 172
const THUMB_PX = 8

function BandSlider({
  param,
  spec: { token, min = -15, max = 15, steps = 0 },
}: {
  param: ParamKey
  spec: FxParamSpec
}) {
  // `steps` counts positions, not the gaps between them: 121 positions from -15 to 15 are 0.25 dB
  // apart. With one or none given, 0.25 is used.
  const range: ParamRange = { min, max, step: steps > 1 ? (max - min) / (steps - 1) : 0.25, scale: 'linear' }
  const gain = useNumber(param)
  const disabled = !useCanWrite(param)
  // `onChange` is kept out of the handlers for `useTravel`, because `onMove` has to convert a
  // position into dB first.
  const { onChange, ...gesture } = useGestureHandlers(param)
  // From 0 at the bottom to 1 at the top. For -15 to 15, 0 dB is 0.5: the thumb is moved down by
  // 86 pixels, and its middle lies at 90 of 180, on the line across the groove.
  const position = shownNorm(gain, range)
  const { handlers } = useTravel({
    ...gesture,
    disabled,
    axis: 'y',
    position,
    travelPx: () => TRAVEL_PX,
    // With Shift held, a quarter of the pointer's way counts, for fine setting.
    ratio: (pointer) => (pointer.shiftKey ? 0.25 : 1),
    // Returns the position of the value that was sent, which the range may have changed, and not
    // that of the pointer.
    onMove(next) {
      const pulled = normToValue(next, range)
      onChange(pulled)
      return shownNorm(pulled, range)
    },
    // Back to flat.
    onDoubleTap: () => onChange(0),
  })
  const { wheelRef, onKeyDown } = useNudges<HTMLDivElement>({ value: gain, range, disabled, onChange })

  return (
    <ControlColumn aria-disabled={disabled} sx={{ '& > .value': { fontSize: 10 } }}>
      <span className="value">{fmt.dbShort(gain)}</span>
      <Travel
        role="slider"
        aria-label={`${token} Hz band`}
        aria-orientation="vertical"
        aria-valuemin={min}
        aria-valuemax={max}
        aria-valuenow={gain}
        aria-valuetext={fmt.db(gain)}
        aria-disabled={disabled}
        tabIndex={disabled ? -1 : 0}
        onKeyDown={onKeyDown}
        {...handlers}
        ref={useForkRef(handlers.ref, wheelRef)}
      >
        <div style={{ transform: `translateY(${(1 - position) * TRAVEL_PX}px)` }} />
      </Travel>
      <span className="label">{token}</span>
    </ControlColumn>
  )
}

/**
 * Faders start at 38 pixels and shrink as far as `--band`; beyond that the row scrolls.
 */
const Bank = styled('div')({
  display: 'flex',
  overflowX: 'auto',
  padding: 4,
  // Closer together where that spares the engineer the scrolling.
  '& > div': { flex: '0 1 38px', minWidth: 'var(--band)' },
})

const Travel = styled('div')(({ theme: { palette } }) => ({
  width: '100%',
  height: TRAVEL_PX + THUMB_PX,
  cursor: 'ns-resize',
  touchAction: 'pan-x pan-y',
  outline: 'none',
  // The groove, and the line of 0 dB across it.
  background: `linear-gradient(${palette.divider} 0 0) center / 3px 100% no-repeat,
    linear-gradient(${palette.divider} 0 0) center / 18px 1px no-repeat`,
  '& div': {
    height: THUMB_PX,
    margin: '0 4px',
    borderRadius: 2,
    background: palette.text.primary,
  },
  '&:focus-visible div': { background: palette.primary.main },
  '&[aria-disabled=true]': { cursor: 'default' },
}))
