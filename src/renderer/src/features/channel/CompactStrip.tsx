/*
 * Keeps a strip's fader, meter, readout, mute and solo in a narrow column. The column measures its
 * own height and picks one of two layouts from it; a low column is wider and has narrower keys.
 * Fader and meter are given the same height, so their ends stay level.
 */
import { styled } from '@mui/material/styles'
import { type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { P, paramKey } from '../../../../shared/domain/params'
import { clamp } from '../../../../shared/utils/faderLaw'
import { ParamFader } from '../../components/bound/ParamFader'
import { useElementSize } from '../../components/gestures/useElementSize'
import { Meter } from '../../components/meters/Meter'
import { GroupMuteLine } from '../../components/strip/GroupMuteLine'
import { LevelReadout } from '../../components/strip/LevelReadout'
import { StripBody, StripKeyColumn } from '../../components/strip/StripBody'
import { MuteKey, SoloKey } from '../../components/strip/StripKeys'
import { useStripAccent } from '../../components/strip/stripIdentity'

/** What stands under the fader, in pixels. */
const KEYS_PX = 150
/**
 * Below least the normal layout is given up; low and most are the limits of the fader's height in
 * either layout.
 */
const FADER_PX = { least: 160, low: 100, most: 560 }

/** The strip's level, always at hand beside whatever is edited. */
export function CompactStrip({ strip }: { strip: StripId }) {
  const label = stripDefaultLabel(strip)
  const accent = useStripAccent(strip)
  const [ref, { height }] = useElementSize<HTMLDivElement>()
  // The limit is 150 + 160 = 310 px.
  const isLow = height < KEYS_PX + FADER_PX.least
  // At 600 px the fader gets 600 - 150 = 450. At 300 the layout is low and it gets 300 - 16 = 284.
  // At 900 the 750 left over is cut to 560.
  const faderHeight = clamp(height - (isLow ? 16 : KEYS_PX), FADER_PX.low, FADER_PX.most)
  const fader = paramKey(strip, P.fader)
  const keyLook = { width: isLow ? 46 : 76 }
  // At a height of 0 the body is left out; it would otherwise be drawn in the low layout before
  // the column has a size.
  return (
    <Column ref={ref} style={{ width: isLow ? 128 : 96 }}>
      {height > 0 && (
        <StripBody data-low={isLow}>
          <Level>
            <ParamFader param={fader} aria-label={`${label} fader`} accent={accent} width={52} height={faderHeight} />
            <Meter strip={strip} stereo width={12} height={faderHeight} aria-label={`${label} level`} />
          </Level>
          <StripKeyColumn>
            <LevelReadout param={fader} />
            <GroupMuteLine strip={strip} label={label} />
            <MuteKey strip={strip} label={label} sx={keyLook} />
            <SoloKey strip={strip} label={label} sx={keyLook} />
          </StripKeyColumn>
        </StripBody>
      )}
    </Column>
  )
}

/**
 * No least height and hidden overflow let the column get shorter than its contents; otherwise a
 * tall fader could hold up the very height it is sized from.
 */
const Column = styled('div')(({ theme }) => ({
  flexShrink: 0,
  boxSizing: 'border-box',
  minHeight: 0,
  paddingTop: 8,
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'center',
  overflow: 'hidden',
  background: 'var(--cv-strip-bg)',
  borderRight: `1px solid ${theme.palette.divider}`,
}))

const Level = styled('div')({ display: 'flex', justifyContent: 'center', gap: 4 })
