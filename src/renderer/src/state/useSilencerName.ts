import { mgrpId, type StripId, stripId } from '../../../shared/domain/entities'
import { isDown } from '../../../shared/domain/groupSilence'
import { isOn, P, paramKey } from '../../../shared/domain/params'
import { useConsoleStore } from './consoleStore'
import { type GroupSilence, useStripGroups } from './groupSelectors'

/** The name of the group that silences a strip: whoever has never seen the desk looks for the key that bears it. */
export function useSilencerName(strip: StripId, silence: GroupSilence | undefined): string | undefined {
  const { dca, mgrp } = useStripGroups(strip)
  return useConsoleStore(({ values }) => {
    const isMuted = (group: StripId | ReturnType<typeof mgrpId>) => isOn(values[paramKey(group, P.mute)])
    const dcas = dca.map((index) => stripId('dca', index))
    const by = {
      mgrp: () => mgrp.map(mgrpId).find(isMuted),
      dca: () => dcas.find(isMuted),
      dcaDown: () => dcas.find((group) => isDown(values, group)),
      solo: () => undefined,
    }
    const silencer = silence && by[silence]()
    const name = silencer && values[paramKey(silencer, P.name)]
    return typeof name === 'string' && name !== '' ? name : undefined
  })
}
