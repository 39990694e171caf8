import { type EntityId, type StripId, stripId, stripKindOf } from '../../../shared/domain/entities'
import { heardDb, INAUDIBLE_DB } from '../../../shared/domain/groupSilence'
import { groupsInTags } from '../../../shared/domain/groupTags'
import {
  HALL,
  isEarly,
  isMain,
  isSent,
  isStripOpen,
  nextTo,
  outletsOf,
  playsNothing,
  sendsOf,
  stripAtOutput,
  stripSilence,
} from '../../../shared/domain/outlets'
import { FADER_MIN_DB, P, type ParamKey, type ParamValues, paramKey } from '../../../shared/domain/params'
import type { ParamLookup } from '../../../shared/domain/strips'

/** What rises opens a microphone, also for who is on the stream already, which may have a main of its own. */
export const REACH = { nowhere: 0, mixes: 1, matrices: 2, mains: 3, hall: 4 } as const

/** How far each strip gets on a console that holds its values as `held` gives them, and how loud its fader makes the hall. */
export function reachWith(held: ParamLookup) {
  // Few of its 17,000 values decide it: a copy of them all would take longer than the answer.
  const values = new Proxy<ParamValues>({}, { get: (_, key) => held(key as ParamKey) })
  const behind = once((mix) => outletsOf(values, mix))
  const mixesOf = once((strip) => nextTo(values, strip).flatMap(behind))
  const ownDb = (strip: StripId) => Number(values[paramKey(strip, P.fader)] ?? 0)
  const faderDb = (strip: StripId) =>
    groupsInTags(`${values[paramKey(strip, P.tags)]}`, 'dca').reduce(
      (db, dca) => db + ownDb(stripId('dca', dca)),
      ownDb(strip),
    )
  const sentBy = (strip: StripId) => {
    const silence = stripSilence(values, strip)
    if (silence === 'muted' || playsNothing(values, strip)) return []
    return sendsOf(strip).filter((send) => isSent(values, send) && (!silence || isEarly(values, send)))
  }
  const reach = (strip: StripId): number => {
    const heard = mixesOf(strip)
    if (heard.includes(HALL)) return REACH.hall
    if (heard.some(isMain)) return REACH.mains
    if (heard.some((mix) => stripKindOf(mix) === 'mtx')) return REACH.matrices
    return heard.length > 0 ? REACH.mixes : REACH.nowhere
  }
  return {
    mixesOf,
    reach,
    stripAt: (output: EntityId) => stripAtOutput(values, output),
    /** How loud a mix is by its own controls and those of its groups. */
    mixDb: (mix: StripId) => (isStripOpen(values, mix) ? heardDb(faderDb(mix)) : INAUDIBLE_DB),

    /**
     * Without the wedges' mixes, which a new console sends to the mains too: they are no mix for an audience. The other
     * mains count for who isn't in the hall.
     */
    hallDb(strip: StripId): number {
      const isInHall = reach(strip) === REACH.hall
      const isHeard = (mix: StripId) => (isInHall ? mix === HALL : isMain(mix))
      // A reverb may come back much quieter than what it belongs to.
      const onwardDb = (mix: StripId) => {
        const levels = sentBy(mix).flatMap((send) => (isHeard(send.mix) ? Number(values[send.level]) : []))
        return faderDb(mix) + (levels.length > 0 ? Math.max(...levels) : 0)
      }
      const ways = sentBy(strip).flatMap((send) => {
        const isPast = isEarly(values, send)
        if (!behind(send.mix).some(isHeard) || (isPast && !isMain(send.mix))) return []
        return Number(values[send.level]) + (isPast ? 0 : faderDb(strip)) + (isMain(send.mix) ? 0 : onwardDb(send.mix))
      })
      return heardDb(Math.max(FADER_MIN_DB, ...ways))
    },
  }
}

function once(find: (strip: StripId) => readonly StripId[]) {
  const found = new Map<StripId, readonly StripId[]>()
  return (strip: StripId) => {
    const known = found.get(strip) ?? find(strip)
    found.set(strip, known)
    return known
  }
}
