/*
 * Previews what a patch list would do to one desk, with each line's current name and 48V beside
 * the listed ones. It changes nothing itself: the rows arrive with their problem and flags already
 * worked out, and the code here turns them into words, weight and colour. The 48V column has a
 * component of its own, because its text depends both on the row and on whether 48V will be set at
 * all, and the last column takes a single note per row.
 */
import { styled } from '@mui/material/styles'
import Table from '@mui/material/Table'
import TableBody from '@mui/material/TableBody'
import TableCell from '@mui/material/TableCell'
import TableContainer from '@mui/material/TableContainer'
import TableHead from '@mui/material/TableHead'
import TableRow from '@mui/material/TableRow'
import Typography from '@mui/material/Typography'
import { ink } from '../../theme/ink'
import { listsPhantom, namesInput, type PatchProblem, type PatchRow } from './patchPlan'

/**
 * The record is keyed by the problem type, so a new kind of problem without a text here fails the
 * type check.
 */
const PROBLEM: Record<PatchProblem, string> = {
  'no channel': 'The console has fewer channels',
  'no source': 'Channel has no input: skipped',
  'internal source': 'Internal source: can’t be named',
}

interface PatchTableProps {
  rows: readonly PatchRow[]
  label: string
  /** 48 V will be set too. */
  setsPhantom: boolean
}

/** What a list would change on one desk, line by line. */
export function PatchTable({ rows, label, setsPhantom }: PatchTableProps) {
  // Lines without a listed name or with a problem don't count. Of three strips with names of their
  // own, one of them with 'no source', this gives 2 and so the plural sentence.
  const ownNames = rows.filter(({ hasOwnName, name, problem }) => hasOwnName && name && !problem).length
  return (
    <Frame>
      {ownNames > 0 && (
        <Typography variant="body2" color="textSecondary" sx={{ p: 1 }}>
          {ownNames === 1
            ? '1 strip isn’t linked to its source and keeps its'
            : `${ownNames} strips aren’t linked to their source and keep their`}{' '}
          own name.
          {rows.some(({ isShown }) => isShown) && ' An input whose strip has the listed name already isn’t renamed.'}
        </Typography>
      )}
      <Table size="small" stickyHeader aria-label={label}>
        <TableHead>
          <TableRow>
            <TableCell align="right">Ch</TableCell>
            <TableCell>Input</TableCell>
            <TableCell>Now</TableCell>
            <TableCell>New</TableCell>
            <TableCell>48V</TableCell>
            <TableCell />
          </TableRow>
        </TableHead>
        <TableBody>
          {rows.map((row) => (
            <TableRow key={row.line} sx={row.problem && { opacity: 0.55 }}>
              <TableCell align="right">{row.line}</TableCell>
              <TableCell sx={{ whiteSpace: 'nowrap' }}>{row.source ?? '—'}</TableCell>
              <TableCell sx={{ color: 'text.secondary' }}>{row.currentName}</TableCell>
              <TableCell sx={{ fontWeight: namesInput(row) && row.name !== row.currentName ? 700 : 400 }}>
                {row.name}
              </TableCell>
              <PhantomCell row={row} isSet={setsPhantom} />
              <TableCell sx={{ color: ink('warning.main') }}>{noteOf(row)}</TableCell>
            </TableRow>
          ))}
        </TableBody>
      </Table>
    </Frame>
  )
}

function PhantomCell({ row, isSet }: { row: PatchRow; isSet: boolean }) {
  // The default steps in only when the current state is undefined. An unknown state then equals
  // the listed one, and the cell shows plain "On" or "Off" without claiming a change.
  const { phantom, currentPhantom = phantom } = row
  // Nobody would look for the last band's 48V behind a dash.
  if (!listsPhantom(row)) return <TableCell>{row.currentPhantom ? 'On, stays' : '—'}</TableCell>
  const changes = currentPhantom !== phantom
  // From off to a listed on, this reads "Off → On" in bold if 48V will be set, and "Off, listed:
  // On" in normal weight if not. Switching off also takes the warning colour.
  return (
    <TableCell
      sx={{
        whiteSpace: 'nowrap',
        ...(changes && isSet && { fontWeight: 700, color: phantom ? undefined : ink('warning.main') }),
      }}
    >
      {changes ? `${onOrOff(currentPhantom)}${isSet ? ' → ' : ', listed: '}${onOrOff(phantom)}` : onOrOff(phantom)}
    </TableCell>
  )
}

const onOrOff = (on: boolean) => (on ? 'On' : 'Off')

function noteOf({ problem, shared, overruled, stereo, remoteHeld }: PatchRow): string | undefined {
  // The first match wins, so the order is the priority: a problem hides the other notes, and a
  // stereo input that is also shared shows only that it is shared.
  if (problem) return PROBLEM[problem]
  if (overruled) return 'Another line names this input'
  if (shared) return 'Same input as an earlier line'
  if (stereo) return 'Stereo input'
  return remoteHeld ? 'Head amp set from the other desk' : undefined
}

const Frame = styled(TableContainer)(({ theme }) => ({
  maxHeight: 360,
  marginTop: theme.spacing(1),
  border: `1px solid ${theme.palette.divider}`,
  borderRadius: theme.shape.borderRadius,
}))
