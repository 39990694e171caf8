import Typography from '@mui/material/Typography'
import { mgrpId } from '../../../../shared/domain/entities'
import { isOn, P, paramKey } from '../../../../shared/domain/params'
import type { SceneSection } from '../../../../shared/domain/scenes'
import { useParams } from '../../state/selectors'

const MUTES = Array.from({ length: 8 }, (_, at) => paramKey(mgrpId(at + 1), P.mute))

/** For who saves all strips: a scene that was saved in a break silences the band whenever it is recalled. */
export function MuteGroupsNote({ sections }: { sections: readonly SceneSection[] }) {
  const isOneOn = useParams(MUTES).some(isOn)
  if (!isOneOn || !sections.includes('mix')) return null
  return (
    <Typography variant="body2" sx={{ mt: 1 }}>
      Mute groups that are on now will be on again.
    </Typography>
  )
}
