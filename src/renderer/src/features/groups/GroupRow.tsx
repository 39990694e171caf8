import { styled } from '@mui/material/styles'
import { memo } from 'react'
import type { StripId } from '../../../../shared/domain/entities'
import type { GroupKind } from '../../../../shared/domain/groupTags'
import { stripShortLabel } from '../../components/strip/faderBanks'
import { useStripAccent } from '../../components/strip/stripIdentity'
import { MUTED_BY, onlyIn } from '../../components/strip/stripMark'
import { useGroupSilence, useStripGroups } from '../../state/groupSelectors'
import { useShownName } from '../../state/identitySelectors'
import { useHeardPast } from '../../state/playsOnlyIn'
import type { GroupColumn } from './ColumnHeader'
import { cellId, usePaintPreview } from './usePainting'

interface GroupRowProps {
  strip: StripId
  columns: readonly GroupColumn[]
  disabled: boolean
}

/** Reads the strip's groups once for all its cells. */
export const GroupRow = memo(function GroupRow({ strip, columns, disabled }: GroupRowProps) {
  const groups = useStripGroups(strip)
  const painted = usePaintPreview((preview) => preview[strip])
  return (
    <tr>
      <RowHeader strip={strip} />
      {columns.map(({ kind, index }) => (
        <Cell
          key={`${kind}${index}`}
          strip={strip}
          kind={kind}
          index={index}
          member={painted?.[cellId(strip, kind, index)] ?? groups[kind].includes(index)}
          disabled={disabled}
        />
      ))}
    </tr>
  )
})

const RowHeader = memo(function RowHeader({ strip }: { strip: StripId }) {
  const name = useShownName(strip)
  const accent = useStripAccent(strip)
  const silence = useGroupSilence(strip)
  const heardIn = useHeardPast(strip, silence)
  return (
    <Head scope="row" style={{ boxShadow: `inset 4px 0 ${accent}` }}>
      <small>{stripShortLabel(strip)}</small>
      {name || '—'}
      {/* Put into a group that is muted or down, it falls silent in the middle of a song. */}
      {silence && <em data-heard={heardIn && true}>{heardIn ? onlyIn(heardIn, silence) : MUTED_BY[silence].text}</em>}
    </Head>
  )
})

interface CellProps {
  strip: StripId
  kind: GroupKind
  index: number
  member: boolean
  disabled: boolean
}

/** Has no click of its own: the grid's pointer decides, so that a tap changes it exactly once. */
const Cell = memo(function Cell({ strip, kind, index, member, disabled }: CellProps) {
  return (
    <td>
      <button
        type="button"
        data-cell={cellId(strip, kind, index)}
        data-kind={kind}
        aria-label={`${stripShortLabel(strip)} in ${kind === 'dca' ? 'DCA' : 'mute group'} ${index}`}
        aria-pressed={member}
        disabled={disabled}
      />
    </td>
  )
})

/** Room for the console's longest names, and no more for any: with the next cue's the cells would slip under the finger. */
const HEAD_WIDTH = 'clamp(150px, 40vw, 236px)'

const Head = styled('th')(({ theme }) => ({
  minWidth: HEAD_WIDTH,
  maxWidth: HEAD_WIDTH,
  padding: theme.spacing(0, 1.5),
  textAlign: 'left',
  whiteSpace: 'nowrap',
  overflow: 'hidden',
  textOverflow: 'ellipsis',
  lineHeight: 1.2,
  '& em': {
    display: 'block',
    color: 'var(--cv-mute)',
    fontSize: 10,
    fontStyle: 'normal',
    fontWeight: 800,
    lineHeight: 1,
  },
  '& em[data-heard]': { color: 'var(--cv-sof)' },
  '& small': {
    display: 'inline-block',
    minWidth: '4ch',
    font: '12px var(--cv-mono)',
    color: theme.palette.text.secondary,
  },
}))
