/*
 * Draws the head of one column in the assignment table: a short tag such as D3 or M3 above the
 * name stored for that group, with a coloured line on top.
 */
import { styled, useTheme } from '@mui/material/styles'
import { memo } from 'react'
import { mgrpId, stripId } from '../../../../shared/domain/entities'
import type { GroupKind } from '../../../../shared/domain/groupTags'
import { P, paramKey } from '../../../../shared/domain/params'
import { useNumber, useString } from '../../state/selectors'
import { stripColor } from '../../theme/createAppTheme'

export interface GroupColumn {
  kind: GroupKind
  index: number
}

export const ColumnHeader = memo(function ColumnHeader({ kind, index }: GroupColumn) {
  const { wing } = useTheme()
  const entity = kind === 'dca' ? stripId('dca', index) : mgrpId(index)
  const name = useString(paramKey(entity, P.name))
  // Read for mute groups too, since a hook may not be skipped between renders; only a DCA's border
  // uses it.
  const color = useNumber(paramKey(entity, P.color), 1)
  const short = `${kind === 'dca' ? 'D' : 'M'}${index}`
  return (
    <Head
      scope="col"
      title={name || short}
      style={{ borderTopColor: kind === 'dca' ? stripColor(wing, color) : wing.colors.mute }}
    >
      <b>{short}</b>
      <small>{name || '\u00a0'}</small>
    </Head>
  )
})

/**
 * The fixed width makes a long name end in an ellipsis instead of widening its column, and a
 * nameless group's non-breaking space keeps the second line's height.
 */
const Head = styled('th')(({ theme }) => ({
  minWidth: 44,
  padding: '2px 0 4px',
  borderTop: '3px solid',
  '& b': { display: 'block', font: '700 13px var(--cv-mono)' },
  '& small': {
    display: 'block',
    width: 44,
    overflow: 'hidden',
    textOverflow: 'ellipsis',
    whiteSpace: 'nowrap',
    fontSize: 10,
    fontWeight: 400,
    color: theme.palette.text.secondary,
  },
}))
