import { useMemo } from 'react'
import type { StripId } from '../../../shared/domain/entities'
import { isOn, P, type ParamValues, paramKey, sendPath } from '../../../shared/domain/params'
import { SILENT_DB } from '../../../shared/utils/faderLaw'
import { useConsoleStore } from './consoleStore'
import { groupSilence, isDown, isStripOpen, type StripGroups, useStripGroups } from './groupSelectors'
import { useStripFeatures } from './selectors'

/** The mixes in which a strip is heard though its fader, or its DCA's, is all the way down: they take it before that. */
export function usePastFader(strip: StripId): readonly StripId[] {
  const { sendTargets } = useStripFeatures(strip)
  const groups = useStripGroups(strip)
  const sends = useMemo(() => sendTargets.map((mix) => sendKeys(strip, mix)), [strip, sendTargets])
  // As one text, which stays the same while other values of the console move.
  const mixes = useConsoleStore(({ values }) => pastFader(values, strip, groups, sends).join())
  return useMemo(() => (mixes ? (mixes.split(',') as StripId[]) : []), [mixes])
}

export function pastFader(
  values: Readonly<ParamValues>,
  strip: StripId,
  groups: StripGroups,
  sends: readonly SendKeys[],
): StripId[] {
  const silence = groupSilence(values, groups) ?? (isDown(values, strip) ? 'down' : undefined)
  if (isOn(values[paramKey(strip, P.mute)]) || (silence !== 'down' && silence !== 'dcaDown')) return []
  const isHeard = ({ mix, on, mode, level }: SendKeys) =>
    isOn(values[on]) && values[mode] === 'PRE' && Number(values[level]) > SILENT_DB && isStripOpen(values, mix)
  return sends.filter(isHeard).map(({ mix }) => mix)
}

type SendKeys = ReturnType<typeof sendKeys>

export const sendKeys = (strip: StripId, mix: StripId) => ({
  mix,
  on: paramKey(strip, sendPath(mix, 'on')),
  mode: paramKey(strip, sendPath(mix, 'mode')),
  level: paramKey(strip, sendPath(mix, 'level')),
})
