import type { StripId } from '../../../shared/domain/entities'
import { isOn, P, type ParamValues, paramKey } from '../../../shared/domain/params'

/** Puts the whole console on its alternative sources. */
export const ALT_SWITCH = paramKey('sys', P.altSwitch)

/** The strip's main input isn't heard, whatever is done to its preamp and name. */
export const isOnAlt = (values: Readonly<ParamValues>, strip: StripId): boolean =>
  isOn(values[ALT_SWITCH]) || isOn(values[paramKey(strip, P.inputAltSourceOn)])
