import { type EntityId, ioId, type StripId } from './entities'
import { isOn, P, type ParamValues, paramKey } from './params'
import type { ParamLookup } from './strips'

/** Puts the whole console on its alternative sources. */
export const ALT_SWITCH = paramKey('sys', P.altSwitch)

/** The strip's main input isn't heard, whatever is done to its preamp and name. */
export const isOnAlt = (values: Readonly<ParamValues>, strip: StripId): boolean => playsAlt(strip, (key) => values[key])

export function playsAlt(strip: StripId, get: ParamLookup): boolean {
  const own = get(paramKey(strip, P.inputAltSourceOn))
  // Buses have none.
  return own !== undefined && (isOn(own) || isOn(get(ALT_SWITCH)))
}

/** The input that a strip plays in place of its main one, or would. */
export function altInputOf(strip: StripId, get: ParamLookup): EntityId | undefined {
  const group = get(paramKey(strip, P.inputAltSourceGroup))
  const isChosen = group !== undefined && group !== '' && group !== 'OFF'
  return isChosen ? ioId('in', `${group}`, Number(get(paramKey(strip, P.inputAltSourceIndex)))) : undefined
}
