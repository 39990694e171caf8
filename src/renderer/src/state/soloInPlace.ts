import { ALL_STRIPS } from '../../../shared/domain/console'
import { isInputStrip, type StripId } from '../../../shared/domain/entities'
import { isOn, P, type ParamValues, paramKey } from '../../../shared/domain/params'
import { useParam } from './selectors'

export const SOLO_IN_PLACE = 'SIP'

const MODE = paramKey('sys', P.soloMode)
const INPUT_SOLOS = ALL_STRIPS.filter(isInputStrip).map((strip) => paramKey(strip, P.solo))

/** "SIP" where one press would leave the audience nothing but this strip. */
export const useSoloText = (strip: StripId): string => {
  const isInPlace = useParam(MODE) === SOLO_IN_PLACE
  return isInPlace && isInputStrip(strip) ? SOLO_IN_PLACE : 'SOLO'
}

export const soloedInputs = (values: Readonly<ParamValues>) => INPUT_SOLOS.filter((solo) => isOn(values[solo]))

/** In place, one solo takes every other input out of the mains: their own keys and faders look live. */
export const isSoloedOut = (values: Readonly<ParamValues>, strip: StripId): boolean =>
  isInputStrip(strip) &&
  !isOn(values[paramKey(strip, P.solo)]) &&
  !isOn(values[paramKey(strip, P.soloSafe)]) &&
  hasSoloInPlace(values)

export const hasSoloInPlace = (values: Readonly<ParamValues>): boolean =>
  values[MODE] === SOLO_IN_PLACE && INPUT_SOLOS.some((solo) => isOn(values[solo]))
