/*
 * Finds the group behind a strip's silence and gives its name. The hook passes the console's
 * current values to `silencerOf`, which looks through the strip's groups by the kind of silence.
 */
import { type MgrpId, mgrpId, type StripId, stripId } from '../../../shared/domain/entities'
import { groupsOf, isDown } from '../../../shared/domain/groupSilence'
import { isOn, P, type ParamValues, paramKey } from '../../../shared/domain/params'
import { useConsoleStore } from './consoleStore'
import type { GroupSilence } from './groupSelectors'

/** The name of the group that silences a strip: whoever has never seen the desk looks for the key that bears it. */
export const useSilencerName = (strip: StripId, silence: GroupSilence | undefined): string | undefined =>
  useConsoleStore(({ values }) => {
    const silencer = silence && silencerOf(values, strip, silence)
    const name = silencer && values[paramKey(silencer, P.name)]
    // A silencer without a name counts as none, so callers never get an empty text.
    return typeof name === 'string' && name !== '' ? name : undefined
  })

export function silencerOf(values: Readonly<ParamValues>, strip: StripId, silence: GroupSilence) {
  const { dca, mgrp } = groupsOf(values, strip)
  const isMuted = (group: StripId | MgrpId) => isOn(values[paramKey(group, P.mute)])
  const dcas = dca.map((index) => stripId('dca', index))
  // The first match wins: with DCAs 2 and 5 listed in that order and both muted, 2 is given.
  const by = {
    mgrp: () => mgrp.map(mgrpId).find(isMuted),
    dca: () => dcas.find(isMuted),
    dcaDown: () => dcas.find((group) => isDown(values, group)),
    solo: () => undefined,
  }
  return by[silence]()
}
