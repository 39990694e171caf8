/*
 * Tells from the console's values which inputs are soloed, and whether a solo in place takes a
 * strip out of the mains.
 */
import { ALL_STRIPS } from '../../../shared/domain/console'
import { isInputStrip, type StripId } from '../../../shared/domain/entities'
import { isOn, P, type ParamValues, paramKey } from '../../../shared/domain/params'
import { SOLO_IN_PLACE, SOLO_MODE, soloText } from '../../../shared/domain/soloText'
import { useParam } from './selectors'

/**
 * Built once at load, so that a check only looks values up.
 */
const INPUT_SOLOS = ALL_STRIPS.filter(isInputStrip).map((strip) => paramKey(strip, P.solo))

export const useSoloText = (strip: StripId): string => soloText(strip, useParam(SOLO_MODE))

/**
 * Ignores the solo mode. It gives keys such as `ch.2/solo`, not strip ids, in a new array at each
 * call.
 */
export const soloedInputs = (values: Readonly<ParamValues>) => INPUT_SOLOS.filter((solo) => isOn(values[solo]))

/** In place, one solo takes every other input out of the mains: their own keys and faders look live. */
export const isSoloedOut = (values: Readonly<ParamValues>, strip: StripId): boolean =>
  isInputStrip(strip) &&
  !isOn(values[paramKey(strip, P.solo)]) &&
  !isOn(values[paramKey(strip, P.soloSafe)]) &&
  hasSoloInPlace(values)

/**
 * The mode is compared first: outside solo in place no input is looked at.
 */
export const hasSoloInPlace = (values: Readonly<ParamValues>): boolean =>
  values[SOLO_MODE] === SOLO_IN_PLACE && INPUT_SOLOS.some((solo) => isOn(values[solo]))
