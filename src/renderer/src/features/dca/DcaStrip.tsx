/*
 * Draws one DCA as a column: name, spill button, fader, level and keys. Fader, readout and the
 * check at pointer down share one parameter key, so they concern the same value. The spill button
 * leaves a request in the UI store and then opens the mixer page. In a low window that button is
 * left out and the keys get a fixed width.
 */
import Button from '@mui/material/Button'
import { styled } from '@mui/material/styles'
import { memo } from 'react'
import { useNavigate } from 'react-router'
import { type StripId, stripDefaultLabel, stripIndexOf } from '../../../../shared/domain/entities'
import { P, paramKey } from '../../../../shared/domain/params'
import { ParamFader } from '../../components/bound/ParamFader'
import { GroupMuteLine } from '../../components/strip/GroupMuteLine'
import { IdentityButton } from '../../components/strip/IdentityButton'
import { LevelReadout } from '../../components/strip/LevelReadout'
import { StripBody, StripKeyColumn } from '../../components/strip/StripBody'
import { MuteKey, SoloKey } from '../../components/strip/StripKeys'
import { StripColumn } from '../../components/strip/StripRow'
import { useStripAccent } from '../../components/strip/stripIdentity'
import { tellNotYours } from '../../components/strip/tellNotYours'
import { useGroupableStrips, useGroupMembers } from '../../state/groupSelectors'
import { useUiStore } from '../../state/uiStore'

interface DcaStripProps {
  strip: StripId
  faderHeight: number
  width: number
  /** The keys stand beside the fader. */
  isLow: boolean
}

/**
 * Memoised on plain values, so a strip is drawn again by its parent only when its own size, place
 * or id changes. The page cuts shared widths to whole pixels, which also keeps small changes of
 * the window from reaching each strip.
 */
export const DcaStrip = memo(function DcaStrip({ strip, faderHeight, width, isLow }: DcaStripProps) {
  const role = stripDefaultLabel(strip)
  const accent = useStripAccent(strip)
  // The same key goes to `tellNotYours`, whose result handles a pointer down anywhere in the
  // column, not just on the fader.
  const fader = paramKey(strip, P.fader)
  return (
    <Column style={{ width }} onPointerDown={tellNotYours(fader, role)}>
      <IdentityButton strip={strip} role={role} />
      {!isLow && <SpillButton strip={strip} />}
      <StripBody data-low={isLow}>
        <Center>
          <ParamFader param={fader} aria-label={`${role} fader`} height={faderHeight} width={56} accent={accent} />
        </Center>
        <StripKeyColumn>
          <LevelReadout param={fader} />
          <GroupMuteLine strip={strip} label={role} />
          <MuteKey strip={strip} label={role} sx={{ width: isLow ? 46 : width - 20 }} />
          <SoloKey strip={strip} label={role} sx={{ width: isLow ? 46 : width - 20 }} />
        </StripKeyColumn>
      </StripBody>
    </Column>
  )
})

/** Puts the DCA's members on the mixer's faders. */
function SpillButton({ strip }: { strip: StripId }) {
  const navigate = useNavigate()
  const index = stripIndexOf(strip)
  // Counts the members among the strips that can be grouped at all; the number stands on the
  // button and in its spoken label.
  const members = useGroupMembers('dca', index, useGroupableStrips()).length
  return (
    <Button
      size="medium"
      variant="outlined"
      aria-label={`Spill DCA ${index}: ${members} assigned strips`}
      onClick={() => {
        // The spill is set before the page changes, so that the mixer can read it at its first
        // draw. `getState` is enough here, as the button shows nothing from this store.
        useUiStore.getState().setSpill({ kind: 'dca', index })
        void navigate('/mixer')
      }}
      sx={{ width: '100%', minHeight: 40, px: 0, fontSize: 12 }}
    >
      Spill · {members}
    </Button>
  )
}

const Center = styled('div')({ display: 'flex', justifyContent: 'center' })

/**
 * The side padding takes 10 of the 20 pixels by which the keys are narrower than the strip: at a
 * width of 96 they are 76 wide.
 */
const Column = styled(StripColumn)({ alignItems: 'center', padding: '5px 5px 0' })
