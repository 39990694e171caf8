import Alert from '@mui/material/Alert'
import { ALL_STRIPS } from '../../../../shared/domain/console'
import { type EntityId, mgrpId, stripKindOf } from '../../../../shared/domain/entities'
import { groupOfMute, hasMembers } from '../../../../shared/domain/muteGroups'
import { feeds } from '../../../../shared/domain/outlets'
import { isOn, P, type ParamValues, paramKey } from '../../../../shared/domain/params'
import type { SceneSection } from '../../../../shared/domain/scenes'
import { useConsoleStore } from '../../state/consoleStore'
import { someNames } from '../../utils/someNames'
import { itemLabel } from '../pickers/paramItems'

/** For who saves all strips: a scene that was saved in a break silences the band whenever it is recalled. */
export function SavedMutesNote({ sections }: { sections: readonly SceneSection[] }) {
  const mutes = useConsoleStore(({ values }) => savedMutes(values, sections))
  if (!mutes) return null
  return (
    <Alert severity="warning" sx={{ my: 1 }}>
      Muted now, and muted again whenever it is recalled: {mutes}.
    </Alert>
  )
}

/** What such a scene would hold as muted and silences many at once, by name. */
export function savedMutes(values: Readonly<ParamValues>, sections: readonly SceneSection[]): string {
  if (!sections.includes('mix')) return ''
  const muted = SILENCERS.filter((item) => isOn(values[paramKey(item, P.mute)]) && isInUse(values, item))
  return someNames(muted.map((item) => itemLabel(item, values)))
}

function isInUse(values: Readonly<ParamValues>, item: EntityId): boolean {
  const group = groupOfMute(paramKey(item, P.mute))
  return group ? hasMembers(values, group.kind, group.index) : ALL_STRIPS.some((strip) => feeds(values, strip, item))
}

/** The PA first: of many only the first are named. */
const SILENCERS: readonly EntityId[] = [
  ...(['main', 'mtx', 'dca'] as const).flatMap((kind) => ALL_STRIPS.filter((strip) => stripKindOf(strip) === kind)),
  ...Array.from({ length: 8 }, (_, at) => mgrpId(at + 1)),
]
