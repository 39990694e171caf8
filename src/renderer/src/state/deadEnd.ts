import { ALL_STRIPS } from '../../../shared/domain/console'
import { isInputStrip, type StripId, stripKindOf } from '../../../shared/domain/entities'
import {
  feeds,
  HALL,
  isMain,
  isSent,
  isStripOpen,
  nextTo,
  outletsOf,
  playsNothing,
  sendsOf,
} from '../../../shared/domain/outlets'
import type { ParamValues } from '../../../shared/domain/params'
import { leadsToMain } from './playsOnlyIn'

/** Before a strip or behind it: nothing comes in, or the mix that would bring it to the audience is closed. */
export type DeadEnd = 'noSource' | StripId

/**
 * The mixes that have a strip though the hall has lost it: whoever talks in the break is on the stream. Groups and reverbs
 * would say nothing: they go to the hall as well.
 */
export const leftIn = (values: Readonly<ParamValues>, strip: StripId): StripId[] =>
  outletsOf(values, strip).filter((mix) => mix !== strip && (stripKindOf(mix) !== 'bus' || !leadsToMain(values, mix)))

/** Why nobody hears a strip though all of its own controls say that he does. */
export function deadEnd(values: Readonly<ParamValues>, strip: StripId): DeadEnd | undefined {
  if (!isStripOpen(values, strip)) return undefined
  if (stripKindOf(strip) === 'mtx') return closedFeed(values, strip)
  if (!isInputStrip(strip)) return undefined
  if (playsNothing(values, strip)) return 'noSource'
  const heard = outletsOf(values, strip)
  if (heard.includes(HALL)) return undefined
  const closed = [strip, ...heard]
    .flatMap(sendsOf)
    .filter((send) => isSent(values, send) && leadsToMain(values, send.mix) && !isStripOpen(values, send.mix))
    .map(({ mix }) => mix)
  // A stream goes on in the break, by a main or a matrix of its own.
  if (heard.some(isMain)) return closed.find((mix) => mix === HALL)
  return closed.find(isMain) ?? (heard.some((mix) => stripKindOf(mix) === 'mtx') ? undefined : closed[0])
}

/** A stream or a foyer that gets the whole main, and nothing else, falls silent with it. */
function closedFeed(values: Readonly<ParamValues>, matrix: StripId): StripId | undefined {
  const feeding = ALL_STRIPS.filter((strip) => feeds(values, strip, matrix))
  return feeding.some((strip) => nextTo(values, strip).includes(matrix)) ? undefined : feeding.find(isMain)
}
