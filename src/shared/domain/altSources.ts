import type { StripId } from './entities'
import { isOn, P, type ParamValues, paramKey } from './params'

/** Puts the whole console on its alternative sources. */
export const ALT_SWITCH = paramKey('sys', P.altSwitch)

/** The strip's main input isn't heard, whatever is done to its preamp and name. */
export function isOnAlt(values: Readonly<ParamValues>, strip: StripId): boolean {
  const own = values[paramKey(strip, P.inputAltSourceOn)]
  // Buses have none.
  return own !== undefined && (isOn(own) || isOn(values[ALT_SWITCH]))
}
