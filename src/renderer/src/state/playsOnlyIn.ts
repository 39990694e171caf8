import { useMemo } from 'react'
import { ALL_STRIPS } from '../../../shared/domain/console'
import {
  isInputStrip,
  type StripId,
  stripDefaultLabel,
  stripIndexOf,
  stripKindOf,
} from '../../../shared/domain/entities'
import { groupsOf } from '../../../shared/domain/groupSilence'
import { openElsewhere } from '../../../shared/domain/openElsewhere'
import {
  isMain,
  isSent,
  isStripOpen,
  nextTo,
  outletsOf,
  playsNothing,
  type SendKeys,
  sendKeys,
  sendsOf,
  stripSilence,
} from '../../../shared/domain/outlets'
import { P, type ParamValues, paramKey } from '../../../shared/domain/params'
import { useConsoleStore } from './consoleStore'
import type { GroupSilence } from './groupSelectors'
import { useStripFeatures } from './selectors'

/**
 * The mixes in which a strip plays against what its fader says: it is all the way down and they take it before that, or it
 * is up and no main has it. Where one of them leads to a main, it is the main. For a closed strip whose input is open on
 * another one, it is that strip. Nothing for a strip that plays as its fader says.
 */
export function usePlaysOnlyIn(strip: StripId): readonly StripId[] | undefined {
  const sends = useSends(strip)
  // As one text, which stays the same while other values of the console move.
  const mixes = useConsoleStore(({ values }) => playsOnlyIn(values, strip, sends)?.join())
  return useMemo(() => (mixes ? (mixes.split(',') as StripId[]) : mixes === '' ? [] : undefined), [mixes])
}

/** The mixes in which a strip is still heard while its DCA is down: they take it before its fader. */
export function useHeardPast(strip: StripId, silence: GroupSilence | undefined): readonly StripId[] | undefined {
  const mixes = usePlaysOnlyIn(strip)
  return silence === 'dcaDown' && mixes?.length ? mixes : undefined
}

export function useSends(strip: StripId): readonly SendKeys[] {
  const { sendTargets } = useStripFeatures(strip)
  return useMemo(() => sendTargets.map((mix) => sendKeys(strip, mix)), [strip, sendTargets])
}

export function playsOnlyIn(
  values: Readonly<ParamValues>,
  strip: StripId,
  sends: readonly SendKeys[],
): StripId[] | undefined {
  const silence = stripSilence(values, strip)
  const elsewhere = () => {
    const open = openElsewhere(values, strip)
    return open && [open]
  }
  // Also while a group mutes it: with everything off, one looks for the microphone that is still open.
  if (silence === 'muted') return elsewhere()
  if (silence === 'down') {
    const outlets = outletsOf(values, strip)
    const mains = outlets.filter(isMain)
    if (mains.length > 0) return mains
    const open = openElsewhere(values, strip)
    // Two that are both down would send whoever looks for the microphone from one to the other.
    return outlets.length > 0 && !(open && isStripOpen(values, open)) ? outlets : open && [open]
  }
  if (!isInputStrip(strip) || playsNothing(values, strip)) return undefined
  if (sends.some((send) => isSent(values, send) && leadsToMain(values, send.mix))) return undefined
  const outlets = outletsOf(values, strip)
  if (outlets.some(isMain) || !isRead(values, strip, sends)) return undefined
  return outlets.length > 0 ? outlets : (elsewhere() ?? [])
}

/** The members that a main still plays, by a mix or another strip, though their DCA is muted or down. */
export function heardMembers(values: Readonly<ParamValues>, dca: StripId): StripId[] {
  if (stripKindOf(dca) !== 'dca' || isStripOpen(values, dca)) return []
  const index = stripIndexOf(dca)
  const members = ALL_STRIPS.filter((strip) => groupsOf(values, strip).dca.includes(index))
  // A whole band plays in the same few wedges.
  const known = new Map<StripId, boolean>()
  const isInMain = (place: StripId) => {
    const isThere = known.get(place) ?? outletsOf(values, place).some(isMain)
    known.set(place, isThere)
    return isThere
  }
  return members.filter((strip) => nextTo(values, strip).some(isInMain) || openElsewhere(values, strip, isInMain))
}

/**
 * Where the audience hears a mix: the mains, or the matrices where a hall hangs on those. A new console sends its buses to
 * a main: who fills a wedge would fill the hall, too, also once he raises one that is down.
 */
export function hallsBehind(values: Readonly<ParamValues>, mix: StripId): readonly StripId[] {
  if (isMain(mix)) return []
  const beyond = sendsOf(mix).flatMap((send) => (isSent(values, send) ? outletsOf(values, send.mix) : []))
  const heard = [...new Set([...outletsOf(values, mix), ...beyond])].filter((outlet) => outlet !== mix)
  const mains = heard.filter(isMain)
  return mains.length > 0 ? mains : heard.filter((outlet) => stripKindOf(outlet) === 'mtx')
}

/**
 * Words or a test tone for a wedge reach the audience too where its bus plays in a main, as a new console's buses do.
 * Nothing on the halls that are among the chosen mixes.
 */
export function alsoHeardIn(values: Readonly<ParamValues>, chosen: readonly StripId[]): string {
  const through = new Map<StripId, StripId[]>()
  for (const mix of chosen.filter((each) => isStripOpen(values, each))) {
    for (const hall of hallsBehind(values, mix)) through.set(hall, [...(through.get(hall) ?? []), mix])
  }
  return [...through]
    .filter(([hall]) => !chosen.includes(hall))
    .map(([hall, mixes]) => `${stripDefaultLabel(hall)}, through ${mixes.map(stripDefaultLabel).join(', ')}`)
    .join('; ')
}

/** The mains that a matrix gets as a whole: whoever mutes a send to the foyer still has him there. */
export const mainsInto = (values: Readonly<ParamValues>, mix: StripId): readonly StripId[] =>
  ALL_STRIPS.filter((strip) => isMain(strip) && nextTo(values, strip).includes(mix))

/** While the console is being read, every strip would seem to have lost its main. */
function isRead(values: Readonly<ParamValues>, strip: StripId, sends: readonly SendKeys[]): boolean {
  const mains = sends.filter(({ mix }) => isMain(mix))
  return mains.length > 0 && [paramKey(strip, P.fader), ...mains.map(({ on }) => on)].every((key) => key in values)
}

/** A group of drums does, by a main, a matrix that feeds the PA or another group; a monitor mix doesn't. */
export const leadsToMain = (values: Readonly<ParamValues>, mix: StripId): boolean =>
  leadsTo(values, mix, (each) => stripKindOf(each) !== 'bus')

/** Two wedges that play in each other howl, also by way of a third, and as soon as one of them is no longer muted. */
export const wouldHowl = (values: Readonly<ParamValues>, strip: StripId, mix: StripId): boolean =>
  stripKindOf(strip) === 'bus' && leadsTo(values, mix, (each) => each === strip)

function leadsTo(
  values: Readonly<ParamValues>,
  mix: StripId,
  isThere: (mix: StripId) => boolean,
  seen = new Set<StripId>(),
): boolean {
  if (isThere(mix)) return true
  if (seen.has(mix)) return false
  seen.add(mix)
  return sendsOf(mix).some((send) => isSent(values, send) && leadsTo(values, send.mix, isThere, seen))
}
