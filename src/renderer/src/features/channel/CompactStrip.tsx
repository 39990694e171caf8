import { styled } from '@mui/material/styles'
import { type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { P, paramKey } from '../../../../shared/domain/params'
import { ParamFader } from '../../components/bound/ParamFader'
import { Meter } from '../../components/meters/Meter'
import { GroupMuteLine } from '../../components/strip/GroupMuteLine'
import { LevelReadout } from '../../components/strip/LevelReadout'
import { MuteKey, SoloKey } from '../../components/strip/StripKeys'
import { useStripAccent } from '../../components/strip/stripIdentity'
import { useFaderHeight } from './useFaderHeight'

/** The strip's level, always at hand beside whatever is edited. */
export function CompactStrip({ strip }: { strip: StripId }) {
  const label = stripDefaultLabel(strip)
  const accent = useStripAccent(strip)
  const [ref, faderHeight] = useFaderHeight<HTMLDivElement>({ besides: 150, atFirst: 280 })
  const fader = paramKey(strip, P.fader)
  return (
    <Column ref={ref}>
      <div className="level">
        <ParamFader param={fader} aria-label={`${label} fader`} accent={accent} width={52} height={faderHeight} />
        <Meter strip={strip} stereo width={12} height={faderHeight} aria-label={`${label} level`} />
      </div>
      <LevelReadout param={fader} />
      <GroupMuteLine strip={strip} label={label} />
      <MuteKey strip={strip} label={label} sx={{ width: 76 }} />
      <SoloKey strip={strip} label={label} sx={{ width: 76 }} />
    </Column>
  )
}

const Column = styled('div')(({ theme }) => ({
  flexShrink: 0,
  boxSizing: 'border-box',
  width: 96,
  minHeight: 0,
  paddingTop: 8,
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'center',
  gap: 6,
  overflow: 'hidden',
  background: 'var(--cv-strip-bg)',
  borderRight: `1px solid ${theme.palette.divider}`,
  '& .level': { display: 'flex', gap: 4 },
}))
