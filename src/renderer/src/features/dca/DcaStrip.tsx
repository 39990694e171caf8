import Button from '@mui/material/Button'
import { styled } from '@mui/material/styles'
import { memo } from 'react'
import { useNavigate } from 'react-router'
import { type StripId, stripDefaultLabel, stripIndexOf } from '../../../../shared/domain/entities'
import { P, paramKey } from '../../../../shared/domain/params'
import { OptionalToggle } from '../../components/bound/OptionalToggle'
import { ParamToggle } from '../../components/bound/ParamToggle'
import { IdentityButton } from '../../components/strip/IdentityButton'
import { LevelFader, LevelReadout } from '../../components/strip/LevelFader'
import { useStripAccent } from '../../components/strip/stripIdentity'
import { useGroupableStrips, useGroupMembers } from '../../state/groupSelectors'
import { useUiStore } from '../../state/uiStore'

interface DcaStripProps {
  strip: StripId
  faderHeight: number
  width: number
}

export const DcaStrip = memo(function DcaStrip({ strip, faderHeight, width }: DcaStripProps) {
  const role = stripDefaultLabel(strip)
  const accent = useStripAccent(strip)
  const fader = paramKey(strip, P.fader)
  return (
    <Column style={{ width }}>
      <IdentityButton strip={strip} role={role} />
      <SpillButton strip={strip} />
      <LevelFader param={fader} label={`${role} fader`} height={faderHeight} width={56} accent={accent} />
      <LevelReadout param={fader} />
      <ParamToggle
        param={paramKey(strip, P.mute)}
        activeColor="var(--cv-mute)"
        aria-label={`${role} mute`}
        sx={{ width: width - 20 }}
      >
        MUTE
      </ParamToggle>
      <OptionalToggle
        param={paramKey(strip, P.solo)}
        activeColor="var(--cv-solo)"
        aria-label={`${role} solo`}
        sx={{ width: width - 20 }}
      >
        SOLO
      </OptionalToggle>
    </Column>
  )
})

/** Puts the DCA's members on the mixer's faders. */
function SpillButton({ strip }: { strip: StripId }) {
  const navigate = useNavigate()
  const index = stripIndexOf(strip)
  const members = useGroupMembers('dca', index, useGroupableStrips()).length
  return (
    <Button
      variant="outlined"
      aria-label={`Spill DCA ${index}: ${members} assigned strips`}
      onClick={() => {
        useUiStore.getState().setSpill({ kind: 'dca', index })
        void navigate('/mixer')
      }}
      sx={{ width: '100%', minHeight: 40, px: 0, fontSize: 12 }}
    >
      Spill · {members}
    </Button>
  )
}

const Column = styled('div')(({ theme }) => ({
  flexShrink: 0,
  boxSizing: 'border-box',
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'center',
  gap: 6,
  padding: '5px 5px 0',
  background: 'var(--cv-strip-bg)',
  borderRight: `1px solid ${theme.palette.divider}`,
  scrollSnapAlign: 'start',
}))
