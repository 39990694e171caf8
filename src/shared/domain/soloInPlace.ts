import { ALL_STRIPS } from './console'
import { isInputStrip, type StripId } from './entities'
import { isOn, P, type ParamKey, type ParamValue, type ParamValues, paramKey } from './params'

export const SOLO_MODE: ParamKey = paramKey('sys', P.soloMode)
export const SOLO_IN_PLACE = 'SIP'

export const INPUT_SOLOS: readonly ParamKey[] = ALL_STRIPS.filter(isInputStrip).map((strip) => paramKey(strip, P.solo))

/** "SIP" where one press would leave the audience nothing but this strip. */
export const soloText = (strip: StripId, mode: ParamValue | undefined): string =>
  mode === SOLO_IN_PLACE && isInputStrip(strip) ? SOLO_IN_PLACE : 'SOLO'

export const soloedInputs = (values: Readonly<ParamValues>) => INPUT_SOLOS.filter((solo) => isOn(values[solo]))

export const inPlaceText = (soloed: number): string =>
  `The mains will play only ${soloed === 1 ? 'the strip that is soloed' : `the ${soloed} strips that are soloed`}, at once.`

/** In place, one solo takes every other input out of the mains: their own keys and faders look live. */
export const isSoloedOut = (values: Readonly<ParamValues>, strip: StripId): boolean =>
  isInputStrip(strip) &&
  !isOn(values[paramKey(strip, P.solo)]) &&
  !isOn(values[paramKey(strip, P.soloSafe)]) &&
  hasSoloInPlace(values)

export const hasSoloInPlace = (values: Readonly<ParamValues>): boolean =>
  values[SOLO_MODE] === SOLO_IN_PLACE && INPUT_SOLOS.some((solo) => isOn(values[solo]))

/** For who follows single parameters: all that `isSoloedOut` asks for. */
export const soloKeysOf = (strip: StripId): ParamKey[] => [paramKey(strip, P.soloSafe), SOLO_MODE, ...INPUT_SOLOS]
