import { isOnAlt } from './altSources'
import { ioId, type StripId, stripKindOf } from './entities'
import { feeds, isMain, isSent, isStripHeard, isStripOpen, nextTo, outletsOf, playedIn, sendsOf } from './outlets'
import { P, type ParamValues, paramKey } from './params'

type Values = Readonly<ParamValues>

/**
 * Who mutes a microphone that plays on two strips would take it for closed. It is looked for by the strip that it is patched
 * to, also while that one plays its alt source.
 */
export function openElsewhere(
  values: Values,
  strip: StripId,
  isHeard = (other: StripId) => isStripHeard(values, other) && !isSentNowhere(values, other),
): StripId | undefined {
  const player = (groupPath: string, indexPath: string) => otherPlayer(values, strip, groupPath, indexPath, isHeard)
  return (
    player(P.inputSourceGroup, P.inputSourceIndex) ??
    (isOnAlt(values, strip) ? player(P.inputAltSourceGroup, P.inputAltSourceIndex) : undefined)
  )
}

/** The same for a strip that this one mix doesn't hear, whatever the others do. */
export function openInMix(values: Values, strip: StripId, mix: StripId): StripId | undefined {
  const isHeard = (each: StripId) => outletsOf(values, each).includes(mix)
  const open = openElsewhere(values, strip, isHeard)
  return open && !isHeard(strip) ? open : undefined
}

const isBus = (strip: StripId) => stripKindOf(strip) === 'bus'

/** The group that brings a strip to a mix though its own send there is off. */
export function groupInMix(values: Values, strip: StripId, mix: StripId): StripId | undefined {
  if (feeds(values, strip, mix) || !isStripOpen(values, mix)) return undefined
  // Few get as far as the second line, which takes longer.
  const groups = sendsOf(strip).filter(
    (send) => isSent(values, send) && isBus(send.mix) && feeds(values, send.mix, mix),
  )
  return groups.find((to) => nextTo(values, strip).includes(to.mix) && nextTo(values, to.mix).includes(mix))?.mix
}

/** Another strip on which the input is heard that this one has there. */
function otherPlayer(
  values: Values,
  strip: StripId,
  groupPath: string,
  indexPath: string,
  isHeard: (other: StripId) => boolean,
): StripId | undefined {
  const group = values[paramKey(strip, groupPath)]
  const input = Number(values[paramKey(strip, indexPath)])
  if (typeof group !== 'string' || group === 'OFF') return undefined
  const isMono = (values[paramKey(ioId('in', group, input), P.ioMode)] ?? 'M') === 'M'
  const pairOf = (index: number) => Math.ceil(index / 2)
  const isInput = (index: number) => (isMono ? index === input : pairOf(index) === pairOf(input))
  return playedIn(values).find(
    (other) => other.group === group && isInput(other.index) && other.strip !== strip && isHeard(other.strip),
  )?.strip
}

/** Neither one whose main is muted until the doors open, nor one whose sends haven't been read. */
function isSentNowhere(values: Values, strip: StripId): boolean {
  const mains = sendsOf(strip).filter(({ mix }) => isMain(mix))
  if (mains.some((send) => isSent(values, send)) || !mains.some(({ on }) => values[on] !== undefined)) return false
  return outletsOf(values, strip).length === 0
}
