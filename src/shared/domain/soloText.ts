import { isInputStrip, type StripId } from './entities'
import { P, type ParamKey, type ParamValue, paramKey } from './params'

export const SOLO_MODE: ParamKey = paramKey('sys', P.soloMode)
export const SOLO_IN_PLACE = 'SIP'

/** "SIP" where one press would leave the audience nothing but this strip. */
export const soloText = (strip: StripId, mode: ParamValue | undefined): string =>
  mode === SOLO_IN_PLACE && isInputStrip(strip) ? SOLO_IN_PLACE : 'SOLO'
