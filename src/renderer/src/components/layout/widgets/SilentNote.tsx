import { styled } from '@mui/material/styles'
import { isStripId, type StripId } from '../../../../../shared/domain/entities'
import { P, type ParamKey, paramKey, splitParamKey } from '../../../../../shared/domain/params'
import { useGroupSilence } from '../../../state/groupSelectors'
import { useBool } from '../../../state/selectors'
import { MUTED_BY } from '../../strip/GroupMuteLine'

interface SilentNoteProps {
  binding: ParamKey
  /** In pixels, as the size of the caption. */
  width: number
  font: number
}

/** Says why the strip of a fader is silent: an open fader alone would look live. */
export function SilentNote({ binding, ...look }: SilentNoteProps) {
  const { entity, path } = splitParamKey(binding)
  return path === P.fader && isStripId(entity) ? <Reason strip={entity} {...look} /> : null
}

function Reason({ strip, width, font }: { strip: StripId } & Omit<SilentNoteProps, 'binding'>) {
  const isMuted = useBool(paramKey(strip, P.mute))
  const group = useGroupSilence(strip)
  if (!isMuted && !group) return null
  return (
    <Note style={{ width, fontSize: Math.min(Math.max(9, 0.75 * font), width / 5.5) }}>
      {group ? MUTED_BY[group].text : 'MUTED'}
    </Note>
  )
}

/** Over the end of the travel where a fader seldom stands, so that nothing moves when it appears. */
const Note = styled('span')({
  position: 'absolute',
  top: 0,
  left: 0,
  '[data-orientation=horizontal] > &': { textAlign: 'right', background: 'none' },
  background: 'var(--cv-strip-bg)',
  color: 'var(--cv-mute)',
  fontWeight: 800,
  lineHeight: 1.2,
  textAlign: 'center',
  pointerEvents: 'none',
})
