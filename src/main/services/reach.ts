import type { StripId } from '../../shared/domain/entities'
import { isEarly, isMain, isSent, outletsOf, sendsOf, stripSilence } from '../../shared/domain/outlets'
import { isOn, P, type ParamKey, type ParamValues, paramKey } from '../../shared/domain/params'
import type { ParamLookup } from '../../shared/domain/strips'

/** What rises opens a microphone. */
const REACH = { nowhere: 0, mixes: 1, hall: 2 } as const

/** How far each input gets on a console that holds its values as `held` gives them. */
export function reachWith(held: ParamLookup): (strip: StripId) => number {
  // Few of its 17,000 values decide it: a copy of them all would take longer than the answer.
  const values = new Proxy<ParamValues>({}, { get: (_, key) => held(key as ParamKey) })
  const outlets = new Map<StripId, readonly StripId[]>()
  const behind = (mix: StripId) => {
    const found = outlets.get(mix) ?? outletsOf(values, mix)
    outlets.set(mix, found)
    return found
  }
  return (strip) => {
    const silence = stripSilence(values, strip)
    if (silence === 'muted' || playsNothing(values, strip)) return REACH.nowhere
    const sent = sendsOf(strip).filter((send) => isSent(values, send) && (!silence || isEarly(values, send)))
    const heard = sent.flatMap(({ mix }) => behind(mix))
    if (heard.some(isMain)) return REACH.hall
    return heard.length > 0 ? REACH.mixes : REACH.nowhere
  }
}

function playsNothing(values: Readonly<ParamValues>, strip: StripId): boolean {
  const isOnAlt = isOn(values[paramKey('sys', P.altSwitch)]) || isOn(values[paramKey(strip, P.inputAltSourceOn)])
  return values[paramKey(strip, isOnAlt ? P.inputAltSourceGroup : P.inputSourceGroup)] === 'OFF'
}
