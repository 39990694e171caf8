/*
 * Binds a fader to one parameter: the outer component picks the React key, and the inner one reads
 * the level, the write permission and the fine mode settings. A changed key remounts the inner
 * part, which discards the state of a gesture under way.
 */
import { FADER_MIN_DB, type ParamKey } from '../../../../shared/domain/params'
import { useCanWrite, useNumber } from '../../state/selectors'
import { useSessionStore } from '../../state/sessionStore'
import { useUiStore } from '../../state/uiStore'
import { Fader, type FaderProps } from '../controls/Fader'
import { useControlKey } from './useControlKey'
import { useGestureHandlers } from './useGestureHandlers'

/**
 * The omitted props are the ones bound here, so a caller can't pass a competing value or handler.
 */
interface ParamFaderProps extends Omit<FaderProps, 'value' | 'onChange' | 'onGestureStart' | 'onGestureEnd'> {
  param: ParamKey
}

/** A fader on one parameter. No drag or tap is carried over to another parameter. */
export function ParamFader(props: ParamFaderProps) {
  const { controlKey, onTouch } = useControlKey(props.param)
  return <BoundFader key={controlKey} {...props} onTouch={onTouch} />
}

function BoundFader({ param, disabled, onTouch, ...look }: ParamFaderProps & { onTouch: () => void }) {
  const value = useNumber(param, FADER_MIN_DB)
  const canWrite = useCanWrite(param)
  const fine = useUiStore(({ fineMode }) => fineMode)
  // Undefined while no profile is there.
  const fineRatio = useSessionStore(({ profile }) => profile?.preferences.faderFineRatio)
  return (
    <Fader
      {...look}
      {...useGestureHandlers(param, onTouch)}
      value={value}
      disabled={disabled || !canWrite}
      fine={fine}
      fineRatio={fineRatio}
    />
  )
}
