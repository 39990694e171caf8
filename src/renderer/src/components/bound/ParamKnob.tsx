/*
 * Binds a knob to one parameter, with the key and gesture hooks split between an outer and an
 * inner component as a new key has to remount everything that holds gesture state. The inner part
 * settles the range first, because the value is read with the range's minimum as its second
 * argument.
 */
import type { ParamKey, ParamRange } from '../../../../shared/domain/params'
import { useConsoleStore } from '../../state/consoleStore'
import { useCanWrite, useNumber } from '../../state/selectors'
import { Knob, type KnobProps } from '../controls/Knob'
import { useControlKey } from './useControlKey'
import { useGestureHandlers } from './useGestureHandlers'

export interface ParamKnobProps
  extends Omit<KnobProps, 'value' | 'range' | 'onChange' | 'onGestureStart' | 'onGestureEnd'> {
  param: ParamKey
  /** Comes before the range that the console tells. */
  range?: ParamRange | undefined
}

/**
 * The last resort, when neither the caller nor a descriptor gives a range.
 */
const PER_CENT: ParamRange = { min: 0, max: 100, step: 1, scale: 'linear' }

/** A knob on one parameter. No drag or tap is carried over to another parameter. */
export function ParamKnob(props: ParamKnobProps) {
  const { controlKey, onTouch } = useControlKey(props.param)
  return <BoundKnob key={controlKey} {...props} onTouch={onTouch} />
}

function BoundKnob({ param, range: given, disabled, onTouch, ...look }: ParamKnobProps & { onTouch: () => void }) {
  // A parameter without a descriptor gives undefined here, not an error.
  const told = useConsoleStore(({ descriptors }) => descriptors[param]?.range)
  const range = given ?? told ?? PER_CENT
  const value = useNumber(param, range.min)
  const canWrite = useCanWrite(param)
  return (
    <Knob
      {...look}
      {...useGestureHandlers(param, onTouch)}
      range={range}
      value={value}
      disabled={disabled || !canWrite}
    />
  )
}
