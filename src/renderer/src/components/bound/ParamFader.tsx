import { FADER_MIN_DB, type ParamKey } from '../../../../shared/domain/params'
import { useCanWrite, useNumber } from '../../state/selectors'
import { Fader, type FaderProps } from '../controls/Fader'
import { useGestureHandlers } from './useGestureHandlers'

export interface ParamFaderProps extends Omit<FaderProps, 'value' | 'onChange' | 'onGestureStart' | 'onGestureEnd'> {
  param: ParamKey
}

/** A fader on one parameter. Another parameter makes it another fader: no drag or tap is carried over. */
export const ParamFader = (props: ParamFaderProps) => <BoundFader key={props.param} {...props} />

function BoundFader({ param, disabled, ...look }: ParamFaderProps) {
  const value = useNumber(param, FADER_MIN_DB)
  const canWrite = useCanWrite(param)
  return <Fader {...look} {...useGestureHandlers(param)} value={value} disabled={disabled || !canWrite} />
}
