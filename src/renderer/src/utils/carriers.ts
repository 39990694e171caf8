import { isOnAlt } from '../../../shared/domain/altSources'
import { ALL_STRIPS } from '../../../shared/domain/console'
import type { StripId } from '../../../shared/domain/entities'
import { P, type ParamValues, paramKey } from '../../../shared/domain/params'

/** The oscillator that a strip hears right now, by its own switch or by that of the whole console. */
export function carrierOscillator(values: Readonly<ParamValues>, carrier: StripId): number | undefined {
  if (values[paramKey(carrier, P.inputAltSourceGroup)] !== 'OSC' || !isOnAlt(values, carrier)) return undefined
  const index = values[paramKey(carrier, P.inputAltSourceIndex)]
  return typeof index === 'number' && index >= 1 ? index : 1
}

/** Whoever put them on an oscillator: this window, a scene or a hand at the desk. */
export const liveCarriers = (values: Readonly<ParamValues>): StripId[] =>
  CARRIERS.filter((strip) => carrierOscillator(values, strip) !== undefined)

const CARRIERS = ALL_STRIPS.filter((strip) => /^(aux|ch)\./.test(strip))

/** Outputs that play an oscillator without any strip. Walks everything: for a question, not for what is drawn. */
export const playsStraight = (values: Readonly<ParamValues>): boolean =>
  Object.entries(values).some(([key, value]) => value === 'OSC' && key.startsWith('out.'))
