import { styled } from '@mui/material/styles'
import { useContext } from 'react'
import { isStripId, type StripId, stripDefaultLabel } from '../../../../../shared/domain/entities'
import { P, type ParamKey, paramKey, splitParamKey } from '../../../../../shared/domain/params'
import { useGroupSilence } from '../../../state/groupSelectors'
import { usePlaysOnlyIn } from '../../../state/playsOnlyIn'
import { useBool } from '../../../state/selectors'
import { MUTED_BY, NO_MAIN, onlyIn } from '../../strip/GroupMuteLine'
import { ShownMutesContext } from '../layoutRuntime'

interface SilentNoteProps {
  binding: ParamKey
  /** In pixels, as the size of the caption. */
  width: number
  font: number
}

/** Says why the strip of an open fader is silent, or where alone one is heard. */
export function SilentNote({ binding, ...look }: SilentNoteProps) {
  const { entity, path } = splitParamKey(binding)
  return path === P.fader && isStripId(entity) ? <Reason strip={entity} {...look} /> : null
}

function Reason({ strip, width, font }: { strip: StripId } & Omit<SilentNoteProps, 'binding'>) {
  const isMuted = useBool(paramKey(strip, P.mute))
  const group = useGroupSilence(strip)
  const mixes = usePlaysOnlyIn(strip)
  const isToldByMute = useContext(ShownMutesContext).has(strip)
  const look = { width, fontSize: Math.min(Math.max(9, 0.75 * font), width / 5.5) }
  if (mixes?.length === 0) return <Note style={look}>{NO_MAIN.text}</Note>
  if (mixes) return <Note style={{ ...look, color: 'var(--cv-sof)' }}>{onlyIn(mixes.map(stripDefaultLabel))}</Note>
  if (isToldByMute || (!isMuted && !group)) return null
  return <Note style={look}>{group ? MUTED_BY[group].text : 'MUTED'}</Note>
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
