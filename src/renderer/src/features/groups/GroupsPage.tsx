/*
 * Shows a table with a row for each strip and a column for each DCA and mute group, in which
 * presses and drags change membership. The page narrows the strips by the chosen filter, builds
 * the columns from the console's counts and decides for which strips the user may write.
 * Assignments lays this out and spreads the handlers of usePainting on the area around the table,
 * so the cells need none. The columns and the write check go down as props; what a drag has
 * painted reaches the rows through the preview store instead.
 */
import Alert from '@mui/material/Alert'
import Box from '@mui/material/Box'
import { styled } from '@mui/material/styles'
import ToggleButton from '@mui/material/ToggleButton'
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup'
import Typography from '@mui/material/Typography'
import { useDeferredValue, useMemo, useState } from 'react'
import { type StripId, type StripKind, stripKindOf } from '../../../../shared/domain/entities'
import type { GroupKind } from '../../../../shared/domain/groupTags'
import { canWriteParam } from '../../../../shared/permissions/permissions'
import { EmptyPage } from '../../components/frame/EmptyPage'
import { PageHead } from '../../components/frame/PageHead'
import { useGroupableStrips } from '../../state/groupSelectors'
import { useCan, useDcaCount, useMuteGroupCount } from '../../state/selectors'
import { useSessionStore } from '../../state/sessionStore'
import { ColumnHeader, type GroupColumn } from './ColumnHeader'
import { GroupRow } from './GroupRow'
import { tagsKey, usePainting } from './usePainting'

/**
 * The key order is the order of the buttons. Because of "as const" the keys stay literal, so
 * Filter follows from this table, while "satisfies" still checks each kind.
 */
const FILTERS = {
  inputs: { label: 'Inputs', kinds: ['ch', 'aux'] },
  buses: { label: 'Buses', kinds: ['bus'] },
  mains: { label: 'Mains', kinds: ['main'] },
  all: { label: 'All', kinds: ['ch', 'aux', 'bus', 'main'] },
} as const satisfies Record<string, { label: string; kinds: readonly StripKind[] }>

type Filter = keyof typeof FILTERS

/** Strips against DCAs and mute groups, as on a console's assign page. */
export function GroupsPage() {
  // Pressing the chosen button again gives null from an exclusive group. The handler drops that,
  // so one filter stays set.
  const [filter, setFilter] = useState<Filter>('inputs')
  const mayEdit = useCan({ capability: 'dca.edit' })
  // Policy and capabilities are subscribed to rather than read on demand, so a change of rights
  // renders the page again and the rows' disabled state follows.
  const policy = useSessionStore((session) => session.policy)
  const capabilities = useSessionStore((session) => session.capabilities)
  const groupable = useGroupableStrips()
  // Widened on purpose: includes() on the literal tuple would not accept the other kinds. The
  // array comes from a module constant, so it keeps its identity and the memo below holds until
  // the filter changes.
  const kinds: readonly StripKind[] = FILTERS[filter].kinds
  const strips = useMemo(() => groupable.filter((strip) => kinds.includes(stripKindOf(strip))), [groupable, kinds])
  const dcas = useDcaCount()
  const muteGroups = useMuteGroupCount()
  // Memoised because GroupRow is: a new array on each render would make all rows draw again. Two
  // DCAs and one mute group give dca 1, dca 2, mgrp 1.
  const columns = useMemo(() => [...columnsOf('dca', dcas), ...columnsOf('mgrp', muteGroups)], [dcas, muteGroups])
  // Needs both the general capability and the right to write this strip's tags, the one parameter
  // that holds its memberships. A row can therefore be disabled while its neighbours are not.
  const mayTag = (strip: StripId) => mayEdit && canWriteParam(policy, tagsKey(strip), capabilities)

  return (
    <Box data-fits sx={{ height: '100%', display: 'flex', flexDirection: 'column' }}>
      <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 2, minHeight: 60, px: 2 }}>
        <PageHead title="DCA & mute groups" />
        <ToggleButtonGroup
          exclusive
          value={filter}
          onChange={(_, chosen: Filter | null) => chosen && setFilter(chosen)}
          aria-label="Strips to show"
          sx={{ '& .MuiToggleButton-root': { px: 2 } }}
        >
          {Object.entries(FILTERS).map(([key, { label }]) => (
            <ToggleButton key={key} value={key}>
              {label}
            </ToggleButton>
          ))}
        </ToggleButtonGroup>
        <Typography variant="caption" color="textSecondary" sx={{ ml: 'auto' }}>
          Tap to toggle · drag across cells to assign several
        </Typography>
      </Box>
      {!mayEdit && (
        <Alert severity="info" sx={{ mx: 2, mb: 1 }}>
          Your role can view assignments but not change them.
        </Alert>
      )}
      {strips.length === 0 ? (
        <EmptyPage>Connect to a console to assign DCAs and mute groups.</EmptyPage>
      ) : (
        <Assignments strips={strips} columns={columns} mayTag={mayTag} />
      )}
    </Box>
  )
}

interface AssignmentsProps {
  strips: readonly StripId[]
  columns: readonly GroupColumn[]
  /**
   * Asked twice over: for the disabled state of a row, and for the cells that a stroke meets. A
   * stroke finds cells by their place on the screen, disabled ones included, so the attribute
   * alone would not keep it out.
   */
  mayTag: (strip: StripId) => boolean
}

/** As many as a large window shows. They are drawn first: all of a console's would keep the engineer waiting. */
const FIRST_ROWS = 24

function Assignments({ strips, columns, mayTag }: AssignmentsProps) {
  // With 60 strips the first render draws 24 rows and a deferred one follows with 60. Later the
  // count lags in the same way: going from 8 strips to 60 shows 8 rows first. Going from 60 to 8
  // is harmless, as slice stops at the end of the list.
  const rows = useDeferredValue(strips.length, FIRST_ROWS)
  return (
    <Area {...usePainting(mayTag)}>
      <Grid aria-label="Group assignments">
        <thead>
          <tr>
            <td />
            {columns.map((column) => (
              <ColumnHeader key={`${column.kind}${column.index}`} {...column} />
            ))}
          </tr>
        </thead>
        <tbody>
          {strips.slice(0, rows).map((strip) => (
            <GroupRow key={strip} strip={strip} columns={columns} disabled={!mayTag(strip)} />
          ))}
        </tbody>
      </Grid>
    </Area>
  )
}

/**
 * Groups count from 1, as the parameter keys and cell ids expect: a count of 3 gives 1, 2, 3, and
 * a count of 0 gives no columns.
 */
const columnsOf = (kind: GroupKind, count: number): GroupColumn[] =>
  Array.from({ length: count }, (_, at) => ({ kind, index: at + 1 }))

/**
 * The table scrolls in here and not with the page, so the sticky heads and the sticky first column
 * of Grid hold to the edges of this box.
 */
const Area = styled('div')(({ theme }) => ({
  flex: 1,
  minHeight: 0,
  overflow: 'auto',
  borderTop: `1px solid ${theme.palette.divider}`,
}))

/** One style sheet for the whole grid: a thousand styled cells would take as long to open as the rest of the page. */
const Grid = styled('table')(({ theme }) => ({
  borderCollapse: 'separate',
  borderSpacing: 0,
  '& td': { padding: 2, textAlign: 'center' },
  '& thead th, & thead td': { position: 'sticky', top: 0, zIndex: 2, background: theme.palette.background.default },
  '& tbody th, & thead td:first-of-type': {
    position: 'sticky',
    left: 0,
    zIndex: 1,
    background: theme.palette.background.default,
  },
  '& thead td:first-of-type': { zIndex: 3 },
  '& button': {
    display: 'block',
    width: 40,
    height: 36,
    margin: '0 auto',
    border: `1px solid ${theme.palette.divider}`,
    borderRadius: 4,
    background: 'var(--cv-surface-raised)',
    color: '#000',
    fontSize: 14,
    touchAction: 'pan-x pan-y',
    cursor: 'pointer',
    '@media (pointer: coarse)': { height: 40 },
  },
  '& button[aria-pressed=true]': { background: theme.palette.primary.main, borderColor: theme.palette.primary.main },
  // No text of the page's: a press takes it away, and Firefox says no more of a finger whose place on the page has gone.
  '& button[aria-pressed=true]::after': { content: '"●"', pointerEvents: 'none' },
  '& button[data-kind=mgrp][aria-pressed=true]': { background: 'var(--cv-mute)', borderColor: 'var(--cv-mute)' },
  '& button:disabled': { opacity: 0.5, cursor: 'default' },
}))

export default GroupsPage
