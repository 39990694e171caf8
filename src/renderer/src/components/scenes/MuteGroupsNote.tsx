import Alert from '@mui/material/Alert'
import { mgrpId } from '../../../../shared/domain/entities'
import { hasMembers } from '../../../../shared/domain/muteGroups'
import { isOn, P, type ParamValues, paramKey } from '../../../../shared/domain/params'
import type { SceneSection } from '../../../../shared/domain/scenes'
import { useConsoleStore } from '../../state/consoleStore'
import { someNames } from '../../utils/someNames'
import { itemLabel } from '../pickers/paramItems'

/** For who saves all strips: a scene that was saved in a break silences the band whenever it is recalled. */
export function MuteGroupsNote({ sections }: { sections: readonly SceneSection[] }) {
  const groups = useConsoleStore(({ values }) => savedMutes(values, sections))
  if (!groups) return null
  return (
    <Alert severity="warning" sx={{ my: 1 }}>
      On now, and on again whenever it is recalled: {groups}.
    </Alert>
  )
}

/** The mute groups that such a scene would hold as on, by name. */
export function savedMutes(values: Readonly<ParamValues>, sections: readonly SceneSection[]): string {
  if (!sections.includes('mix')) return ''
  const on = GROUPS.filter(
    (group) => isOn(values[paramKey(mgrpId(group), P.mute)]) && hasMembers(values, 'mgrp', group),
  )
  return someNames(on.map((group) => itemLabel(mgrpId(group), values)))
}

const GROUPS = Array.from({ length: 8 }, (_, at) => at + 1)
