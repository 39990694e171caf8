import { useShallow } from 'zustand/react/shallow'
import { isOnAlt } from '../../../../shared/domain/altSources'
import { isInputStrip, type StripId, stripDefaultLabel, stripKindOf } from '../../../../shared/domain/entities'
import { groupInMix, openInMix } from '../../../../shared/domain/openElsewhere'
import { playsNothing, type SendKeys, stripSilence } from '../../../../shared/domain/outlets'
import { P, type ParamValues, paramKey } from '../../../../shared/domain/params'
import { useConsoleStore } from '../../state/consoleStore'
import { deadEnd, leftIn } from '../../state/deadEnd'
import {
  type GroupSilence,
  useGroupSilence,
  useMixSilence,
  useMutesNobody,
  useSendSilence,
} from '../../state/groupSelectors'
import { numberedName } from '../../state/identitySelectors'
import { heardMembers, playsOnlyIn, useSends, wouldHowl } from '../../state/playsOnlyIn'
import { someNames } from '../../utils/someNames'

/** `short` stands before the group's own name. */
export const MUTED_BY = {
  dca: { text: 'DCA MUTE', short: 'DCA', name: 'DCA' },
  mgrp: { text: 'MUTE GROUP', short: 'MG', name: 'mute group' },
  dcaDown: { text: 'DCA DOWN', short: 'DCA DOWN', name: 'a DCA that is down' },
  solo: { text: 'OTHER SOLO', short: 'OTHER SOLO', name: 'another strip’s solo in place' },
} satisfies Record<GroupSilence, { text: string; short: string; name: string }>

/** What a strip's MUTE key and fader don't tell. */
export interface StripMark {
  text: string
  spoken: string
  /** Something is heard, against what they say. */
  isHeard?: boolean
  /** What silences the strip, where that is the reason. */
  group?: GroupSilence
}

export function useStripMark(strip: StripId): StripMark | undefined {
  const group = useGroupSilence(strip)
  const sends = useSends(strip)
  const isEmpty = useMutesNobody(paramKey(strip, P.mute))
  const mark = useConsoleStore(
    useShallow(({ values }) => pastDca(values, strip) ?? stripMark(values, strip, sends, group)),
  )
  return isEmpty ? { text: 'EMPTY', spoken: 'mutes nobody: it has no members', isHeard: true } : mark
}

/** Who has closed a DCA would take all of its strips for gone. */
function pastDca(values: Readonly<ParamValues>, dca: StripId): StripMark | undefined {
  const heard = heardMembers(values, dca)
  if (heard.length === 0) return undefined
  const names = someNames(heard.map((strip) => numberedName(values, strip)))
  const who = heard.length === 1 ? placeOf(heard[0]) : heard.length
  return { text: `${who} HEARD`, spoken: `doesn’t silence ${names}`, isHeard: true }
}

/** Also for settings that are still to come. `group` is what silences the strip apart from its own controls. */
export function stripMark(
  values: Readonly<ParamValues>,
  strip: StripId,
  sends: readonly SendKeys[],
  group: GroupSilence | undefined,
): StripMark | undefined {
  const mixes = playsOnlyIn(values, strip, sends)
  if (mixes?.length === 0) return silenced(NO_MAIN)
  if (mixes) return { text: onlyIn(mixes, group), spoken: playsIn(mixes, group), isHeard: true }
  if (group) return { ...silenced(MUTED_BY[group]), group }
  const alt = altSource(values, strip)
  if (alt) return alt
  const end = deadEnd(values, strip)
  if (end === 'noSource') return silenced(NO_SOURCE)
  const closed = end && stripSilence(values, end)
  if (!closed) return undefined
  const mark = silenced(ownControl(end, closed))
  const left = leftIn(values, strip)
  if (left.length === 0) return mark
  const spoken = `${mark.spoken}, but plays in ${left.map(stripDefaultLabel).join(', ')}`
  const mains = left.filter(isMain)
  // The narrowest strips have no room for two: beside the subs, nobody would read that the stream has him, too.
  const inMains = mains.length > 1 ? 'IN MAINS' : onlyIn(mains)
  return { text: mains.length > 0 ? inMains : pastClosed(end, left), spoken, isHeard: true }
}

export const silenced = ({ text, name }: MutedBy): StripMark => ({ text, spoken: `muted by ${name}` })

export const useAltSource = (strip: StripId): StripMark | undefined =>
  useConsoleStore(useShallow(({ values }) => altSource(values, strip)))

/** A hand at the desk is enough, and the microphone is dead though all looks live. */
function altSource(values: Readonly<ParamValues>, strip: StripId): StripMark | undefined {
  if (!isOnAlt(values, strip)) return undefined
  const mark = { text: 'ALT SOURCE', spoken: 'plays its alt source' }
  return playsNothing(values, strip) ? { ...mark, spoken: `${mark.spoken}, which is off` } : { ...mark, isHeard: true }
}

/** What a send's own level doesn't tell: that it makes a loop, or where the mix still gets the microphone from. */
export function useSendMark(strip: StripId, mix: StripId): StripMark | undefined {
  const howls = useConsoleStore(({ values }) => wouldHowl(values, strip, mix))
  const open = useConsoleStore(({ values }) => openInMix(values, strip, mix))
  const group = useConsoleStore(({ values }) => groupInMix(values, strip, mix))
  if (howls) {
    const spoken = `gets ${stripDefaultLabel(mix)}: if each plays in the other, both can howl`
    return { text: 'CAN HOWL', spoken, isHeard: true }
  }
  if (open) return { text: onlyIn([open]), spoken: playsIn([open]), isHeard: true }
  return (
    group && { text: `VIA\u00a0${placeOf(group)}`, spoken: `plays through ${stripDefaultLabel(group)}`, isHeard: true }
  )
}

/** What silences a send apart from its own controls. */
export function useSendMutedBy(strip: StripId, mix: StripId): MutedBy | undefined {
  const ofSend = useSendSilence(strip, mix)
  const ofMix = useMixSilence(mix)
  // Who is on alt would patch the main input anew, in vain: that has a mark of its own.
  const isUnpatched = useConsoleStore(({ values }) => playsNothing(values, strip) && !isOnAlt(values, strip))
  if (ofSend === 'muted' || ofSend === 'down') return ownControl(strip, ofSend)
  if (ofSend) return MUTED_BY[ofSend]
  if (ofMix) return ownControl(mix, ofMix)
  return isUnpatched ? NO_SOURCE : undefined
}

interface MutedBy {
  text: string
  name: string
}

/** A strip that was a click track for the last band: its fader is up, and no mix has it. */
const NO_MAIN = { text: 'NO MAIN', name: 'its sends to the mains, which are off' }

const NO_SOURCE = { text: 'NO SOURCE', name: 'its source, which is off' }

/**
 * Where there is no room for a line, the mix keeps its number. With the fader down it may still be in the hall, or its
 * input on another strip. A singer who has gone from the hall but for his reverb is looked for at the DCA that is down.
 */
export function onlyIn(mixes: readonly StripId[], group?: GroupSilence): string {
  if (group === 'dcaDown') return pastClosed('dca.1', mixes)
  const [mix, ...others] = mixes
  const place = placeOf(mix)
  if (mix && isInputStrip(mix)) return `ON\u00a0${place}`
  if (isMain(mix)) return `IN\u00a0${place}`
  // Many a hall, foyer or stream has its loudspeakers on one.
  const matrix = others.find((other) => stripKindOf(other) === 'mtx')
  if (matrix) return `IN\u00a0${placeOf(matrix)}`
  return `ONLY ${others.length === 0 ? place : 'MIXES'}`
}

/** Past a group or a main that is down or muted. */
const pastClosed = (group: StripId, [mix, ...others]: readonly StripId[]): string =>
  `${stripKindOf(group).toUpperCase()}↓ ${others.length === 0 || isMain(mix) ? placeOf(mix) : 'MIXES'}`

const placeOf = (mix: StripId | undefined) => (mix ? stripDefaultLabel(mix).replace(' ', '\u00a0') : '')

const isMain = (mix: StripId | undefined) => mix !== undefined && stripKindOf(mix) === 'main'

function playsIn(mixes: readonly StripId[], group?: GroupSilence): string {
  const places = mixes.map(stripDefaultLabel).join(', ')
  if (group === 'dcaDown') return `plays in ${places} though a DCA is down`
  return `plays ${onlyIn(mixes).startsWith('ONLY') ? 'only ' : ''}in ${places}`
}

const ownControl = (strip: StripId, silence: 'muted' | 'down'): MutedBy => ({
  text: `${stripKindOf(strip).toUpperCase()} ${silence === 'muted' ? 'MUTE' : 'DOWN'}`,
  name: `${stripDefaultLabel(strip)}, which is ${silence}`,
})
