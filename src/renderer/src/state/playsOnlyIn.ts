import { useMemo } from 'react'
import { isInputStrip, type StripId, stripKindOf } from '../../../shared/domain/entities'
import { groupSilence, isDown, type StripGroups } from '../../../shared/domain/groupSilence'
import { openElsewhere } from '../../../shared/domain/openElsewhere'
import {
  isEarly,
  isMain,
  isSent,
  isStripOpen,
  outletsOf,
  type SendKeys,
  sendKeys,
  sendsOf,
} from '../../../shared/domain/outlets'
import { isOn, P, type ParamValues, paramKey } from '../../../shared/domain/params'
import { useConsoleStore } from './consoleStore'
import { type GroupSilence, useStripGroups } from './groupSelectors'
import { useStripFeatures } from './selectors'

/**
 * The mixes in which a strip plays against what its fader says: it is all the way down and they take it before that, or it
 * is up and no main has it. Where one of them leads to a main, it is the main. For a closed strip whose input is open on
 * another one, it is that strip. Nothing for a strip that plays as its fader says.
 */
export function usePlaysOnlyIn(strip: StripId): readonly StripId[] | undefined {
  const { sendTargets } = useStripFeatures(strip)
  const groups = useStripGroups(strip)
  const sends = useMemo(() => sendTargets.map((mix) => sendKeys(strip, mix)), [strip, sendTargets])
  // As one text, which stays the same while other values of the console move.
  const mixes = useConsoleStore(({ values }) => playsOnlyIn(values, strip, groups, sends)?.join())
  return useMemo(() => (mixes ? (mixes.split(',') as StripId[]) : mixes === '' ? [] : undefined), [mixes])
}

/** The mixes in which a strip is still heard while its DCA is down: they take it before its fader. */
export function useHeardPast(strip: StripId, silence: GroupSilence | undefined): readonly StripId[] | undefined {
  const mixes = usePlaysOnlyIn(strip)
  return silence === 'dcaDown' && mixes?.length ? mixes : undefined
}

export function playsOnlyIn(
  values: Readonly<ParamValues>,
  strip: StripId,
  groups: StripGroups,
  sends: readonly SendKeys[],
): StripId[] | undefined {
  const group = groupSilence(values, groups)
  const silence = group ?? (isDown(values, strip) ? 'down' : undefined)
  const elsewhere = () => {
    const open = openElsewhere(values, strip)
    return open && [open]
  }
  // Also while a group mutes it: with everything off, one looks for the microphone that is still open.
  if (isOn(values[paramKey(strip, P.mute)]) || group === 'mgrp' || group === 'dca') return elsewhere()
  const sent = sends.filter((send) => isSent(values, send)).map((send) => ({ ...send, isEarly: isEarly(values, send) }))
  if (silence === 'down' || silence === 'dcaDown') {
    const past = sent.filter((send) => send.isEarly)
    const outlets = [...new Set(past.flatMap(({ mix }) => outletsOf(values, mix)))]
    const mains = outlets.filter(isMain)
    if (mains.length > 0) return mains
    return elsewhere() ?? (outlets.length > 0 ? outlets : undefined)
  }
  if (silence || !isInputStrip(strip) || sent.some(({ mix }) => isMain(mix))) return undefined
  if (sent.some(({ mix }) => leadsToMain(values, mix) || outletsOf(values, mix).some(isMain))) return undefined
  return isRead(values, strip, sends) ? sent.map(({ mix }) => mix).filter((mix) => isStripOpen(values, mix)) : undefined
}

/** A new console sends its buses there: who fills a wedge would fill the hall, too. */
export const mainsBehind = (values: Readonly<ParamValues>, mix: StripId): readonly StripId[] =>
  isMain(mix) ? [] : [...new Set(outletsOf(values, mix).filter(isMain))]

/** While the console is being read, every strip would seem to have lost its main. */
function isRead(values: Readonly<ParamValues>, strip: StripId, sends: readonly SendKeys[]): boolean {
  const mains = sends.filter(({ mix }) => isMain(mix))
  return mains.length > 0 && [paramKey(strip, P.fader), ...mains.map(({ on }) => on)].every((key) => key in values)
}

/** A group of drums does, by a main, a matrix that feeds the PA or another group; a monitor mix doesn't. */
function leadsToMain(values: Readonly<ParamValues>, mix: StripId, seen = new Set<StripId>()): boolean {
  if (stripKindOf(mix) !== 'bus') return true
  if (seen.has(mix)) return false
  seen.add(mix)
  return sendsOf(mix).some((send) => isSent(values, send) && leadsToMain(values, send.mix, seen))
}
