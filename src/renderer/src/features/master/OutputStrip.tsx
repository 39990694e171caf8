/*
 * Draws one output as a column with its identity, fader, meter, level readout, keys and a link to
 * its processing. The controls get the strip or a parameter key made from it, so no level or mute
 * state passes through here. Layout follows from two flags, primary and isLow: some sizes are
 * computed from them in place, others are chosen in the styles below through the data attributes
 * that carry them.
 */
import TuneIcon from '@mui/icons-material/Tune'
import IconButton from '@mui/material/IconButton'
import { styled } from '@mui/material/styles'
import Tooltip from '@mui/material/Tooltip'
import { memo } from 'react'
import { Link } from 'react-router'
import { P, paramKey } from '../../../../shared/domain/params'
import { ParamFader } from '../../components/bound/ParamFader'
import { Meter } from '../../components/meters/Meter'
import { GroupMuteLine } from '../../components/strip/GroupMuteLine'
import { IdentityButton } from '../../components/strip/IdentityButton'
import { LevelReadout } from '../../components/strip/LevelReadout'
import { StripBody, StripKeyColumn } from '../../components/strip/StripBody'
import { MuteKey, SoloKey } from '../../components/strip/StripKeys'
import { StripColumn } from '../../components/strip/StripRow'
import { useStripAccent } from '../../components/strip/stripIdentity'
import { tellNotYours } from '../../components/strip/tellNotYours'
import type { OutputEntry } from './outputEntries'

/** The faders need the height more, as far as fingers can do with less. */
const LOW = { minHeight: 36, '@media (pointer: coarse)': { minHeight: 40 } }

/** One output of the console. The mains that the audience hears are the widest. */
export const OutputStrip = memo(function OutputStrip({
  strip,
  role,
  primary,
  faderHeight,
  isLow,
}: OutputEntry & { faderHeight: number; isLow: boolean }) {
  const accent = useStripAccent(strip)
  // Gives 132 or 104 px, and 164 or 136 px in a low window. The mute key derives its own width
  // from this while the window isn't low: 108 px on the primary strip and 80 px on the others. In
  // a low window it has a fixed 46 px.
  const width = (primary ? 132 : 104) + (isLow ? 32 : 0)
  // The fader, the readout and the pointer handler of the column share this key, so they speak of
  // the same parameter.
  const fader = paramKey(strip, P.fader)
  return (
    <Column
      as="section"
      id={`output-${strip}`}
      aria-label={role}
      data-primary={primary}
      style={{ width }}
      onPointerDown={tellNotYours(fader, role)}
    >
      {!isLow && <Role>{role}</Role>}
      <IdentityButton strip={strip} role={role} />
      <StripBody data-low={isLow}>
        <FaderRow style={{ height: faderHeight }}>
          <ParamFader
            param={fader}
            aria-label={`${role} fader`}
            height={faderHeight}
            width={56}
            besidePx={primary ? 28 : 20}
            accent={accent}
          />
          <Meter strip={strip} stereo width={primary ? 22 : 14} height={faderHeight} aria-label={`${role} level`} />
        </FaderRow>
        <StripKeyColumn>
          <LevelReadout param={fader} />
          <GroupMuteLine strip={strip} label={role} />
          <MuteKey strip={strip} label={role} sx={{ width: isLow ? 46 : width - 24 }} />
          <Buttons>
            <SoloKey strip={strip} label={role} size="small" sx={{ '&&': { px: 0.5, ...LOW } }} />
            <Tooltip title={`Open ${role} processing`} describeChild>
              <IconButton
                component={Link}
                to={`/channel/${strip}`}
                aria-label={`Open ${role} detail`}
                sx={{ width: 44, borderRadius: 1, ...LOW }}
              >
                <TuneIcon fontSize="small" />
              </IconButton>
            </Tooltip>
          </Buttons>
        </StripKeyColumn>
      </StripBody>
    </Column>
  )
})

/**
 * The primary strip differs by an attribute and not by a style of its own, so one set of rules
 * serves all columns.
 */
const Column = styled(StripColumn)({
  alignItems: 'center',
  padding: '4px 5px 0',
  '&[data-primary=true]': { background: 'var(--cv-strip-selected)' },
})

/**
 * The child selector reads data-primary from the direct parent. Wrapped in another element, the
 * text of the primary strip would fall back to the secondary colour.
 */
const Role = styled('div')(({ theme }) => ({
  fontSize: 12,
  fontWeight: 700,
  color: theme.palette.text.secondary,
  '[data-primary=true] > &': { color: theme.palette.primary.main },
}))

/**
 * By the widths given above, fader, gap and meter take 56 + 4 + 22 = 82 px on the primary strip
 * and 56 + 4 + 14 = 74 px on the others, which leaves room at the sides of the column.
 */
const FaderRow = styled('div')({ display: 'flex', gap: 4 })

/**
 * In a low window the solo key and the link stand one above the other. The selector looks for
 * data-low on an ancestor, so it depends on StripBody passing that attribute on to its element.
 */
const Buttons = styled('div')({
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'center',
  gap: 2,
  '[data-low=true] &': { flexDirection: 'column', gap: 6 },
})
