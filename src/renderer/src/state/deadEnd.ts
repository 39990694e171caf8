import { isInputStrip, type StripId, stripKindOf } from '../../../shared/domain/entities'
import { isMain, isSent, isStripOpen, outletsOf, playsNothing, sendsOf } from '../../../shared/domain/outlets'
import type { ParamValues } from '../../../shared/domain/params'
import { useConsoleStore } from './consoleStore'
import { leadsToMain } from './playsOnlyIn'

/** Before a strip or behind it: nothing comes in, or the mix that would bring it to the audience is closed. */
export type DeadEnd = 'noSource' | StripId

/** Why nobody hears a strip though all of its own controls say that he does. */
export const useDeadEnd = (strip: StripId) => useConsoleStore(({ values }) => deadEnd(values, strip))

export function deadEnd(values: Readonly<ParamValues>, strip: StripId): DeadEnd | undefined {
  if (!isInputStrip(strip) || !isStripOpen(values, strip)) return undefined
  if (playsNothing(values, strip)) return 'noSource'
  const heard = outletsOf(values, strip)
  if (heard.some(isMain)) return undefined
  const closed = [strip, ...heard]
    .flatMap(sendsOf)
    .filter((send) => isSent(values, send) && leadsToMain(values, send.mix) && !isStripOpen(values, send.mix))
    .map(({ mix }) => mix)
  // A stream has a matrix of its own.
  return closed.find(isMain) ?? (heard.some((mix) => stripKindOf(mix) === 'mtx') ? undefined : closed[0])
}
