import { useMemo } from 'react'
import { isInputStrip, type StripId, stripKindOf } from '../../../shared/domain/entities'
import { groupSilence, isDown, type StripGroups } from '../../../shared/domain/groupSilence'
import { isOn, P, type ParamValues, paramKey, sendPath } from '../../../shared/domain/params'
import { SILENT_DB } from '../../../shared/utils/faderLaw'
import { ALL_STRIPS } from '../utils/allStrips'
import { useConsoleStore } from './consoleStore'
import { isStripOpen, useStripGroups } from './groupSelectors'
import { useStripFeatures } from './selectors'

/**
 * The mixes in which a strip plays against what its fader says: it is all the way down and they take it before that, or it
 * is up and no main has it. Where one of them leads to a main, it is the main. Nothing for a strip that plays as its fader
 * says.
 */
export function usePlaysOnlyIn(strip: StripId): readonly StripId[] | undefined {
  const { sendTargets } = useStripFeatures(strip)
  const groups = useStripGroups(strip)
  const sends = useMemo(() => sendTargets.map((mix) => sendKeys(strip, mix)), [strip, sendTargets])
  // As one text, which stays the same while other values of the console move.
  const mixes = useConsoleStore(({ values }) => playsOnlyIn(values, strip, groups, sends)?.join())
  return useMemo(() => (mixes ? (mixes.split(',') as StripId[]) : mixes === '' ? [] : undefined), [mixes])
}

export function playsOnlyIn(
  values: Readonly<ParamValues>,
  strip: StripId,
  groups: StripGroups,
  sends: readonly SendKeys[],
): StripId[] | undefined {
  if (isOn(values[paramKey(strip, P.mute)])) return undefined
  const silence = groupSilence(values, groups) ?? (isDown(values, strip) ? 'down' : undefined)
  const sent = sends.filter((send) => isSent(values, send))
  const heard = (from: readonly SendKeys[]) => from.map(({ mix }) => mix).filter((mix) => isStripOpen(values, mix))
  if (silence === 'down' || silence === 'dcaDown') {
    const past = heard(sent.filter(({ mode }) => values[mode] === 'PRE'))
    const mains = past.flatMap((mix) => mainsBehind(values, mix))
    if (mains.length > 0) return [...new Set(mains)]
    return past.length > 0 ? past : undefined
  }
  if (silence || !isInputStrip(strip) || sent.some(({ mix }) => isMain(mix))) return undefined
  if (sent.some(({ mix }) => leadsToMain(values, mix))) return undefined
  return isRead(values, strip, sends) ? heard(sent) : undefined
}

type SendKeys = ReturnType<typeof sendKeys>

export const sendKeys = (strip: StripId, mix: StripId) => ({
  mix,
  on: paramKey(strip, sendPath(mix, 'on')),
  mode: paramKey(strip, sendPath(mix, 'mode')),
  level: paramKey(strip, sendPath(mix, 'level')),
})

const isSent = (values: Readonly<ParamValues>, { on, level }: SendKeys) =>
  isOn(values[on]) && Number(values[level]) > SILENT_DB

const isMain = (strip: StripId) => stripKindOf(strip) === 'main'

/** While the console is being read, every strip would seem to have lost its main. */
function isRead(values: Readonly<ParamValues>, strip: StripId, sends: readonly SendKeys[]): boolean {
  const mains = sends.filter(({ mix }) => isMain(mix))
  return mains.length > 0 && [paramKey(strip, P.fader), ...mains.map(({ on }) => on)].every((key) => key in values)
}

const OUTPUTS = ALL_STRIPS.filter((strip) => ['main', 'mtx'].includes(stripKindOf(strip)))

/** A group of drums does, by a main or by a matrix that feeds the PA; a monitor mix doesn't. */
const leadsToMain = (values: Readonly<ParamValues>, mix: StripId): boolean =>
  OUTPUT_SENDS.get(mix)?.some((send) => isSent(values, send)) ?? false

/** A new console sends its buses there: who is only in the interpreters' ears is in the hall, too. */
const mainsBehind = (values: Readonly<ParamValues>, mix: StripId): StripId[] =>
  (OUTPUT_SENDS.get(mix) ?? [])
    .filter((send) => isMain(send.mix) && isSent(values, send) && isStripOpen(values, send.mix))
    .map((send) => send.mix)

/** Of each bus, made once: every strip looks at them whenever anything on the console moves. */
const OUTPUT_SENDS = new Map(
  ALL_STRIPS.filter((strip) => stripKindOf(strip) === 'bus').map((bus) => [
    bus,
    OUTPUTS.map((output) => sendKeys(bus, output)),
  ]),
)
